import { expect, test } from 'vitest';

import { createConnectionDialedSettingsForm, createConnectionDialedSettingsStore } from './dialedSettings';

function dial(text: string) {
  const store = createConnectionDialedSettingsStore();
  store.setDialedValue(text);
  return store;
}

test.each([
  ['(12) 34', '1234', undefined, undefined],
  ['＋（１２）３４＃７', '1234', undefined, '7'],
  ['123.45', '123.45', undefined, undefined],
  ['pelora://sip:1234@10.1.2.3#007', '1234', '10.1.2.3', '007'],
  ['meet.example', undefined, 'meet.example', undefined],
  ['localhost:8443#1', undefined, 'localhost:8443', '1'],
  ['pelora://https://10.1.2.3:8443/client?conference=1234&pin=0042', '1234', '10.1.2.3:8443', '42'],
  [`https://meet.example/?conference=1234&pin=000#${btoa('4711')}`, '1234', 'meet.example', '4711'],
  ['https://meet.example/?conference=1234@Meet.example', '1234', 'Meet.example', undefined],
  [' 12\u00A034\r\n', '1234', undefined, undefined],
  ['\u202A1234@meet.example#42\u202C\n', '1234', 'meet.example', '42'],
  ['\u200Ehttps://meet.example/?conference=1234\u200B', '1234', 'meet.example', undefined],
])('%s names a conference, a server and a PIN', (text, conference, sipServerUrl, pin) => {
  expect(dial(text)).toMatchObject({ conference, sipServerUrl, pin, error: undefined });
});

test.each([
  ['()', 'fieldIsRequired'],
  ['https://', 'fieldIsRequired'],
  ['12 34 56', 'invalidConferenceNumber'],
  ['SIP:1234@10.1.2.3', 'invalidConferenceNumber'],
  ['1234@', 'serverURLInvalid'],
  ['1234@10.1.2.3:99999', 'serverURLInvalid'],
  ['meet.example:99999', 'serverURLInvalid'],
  ['https://meet.example:99999/client?conference=1234', 'serverURLInvalid'],
  ['https://meet.example/?conference=1234@evil.example', 'serverURLInvalid'],
  [`1@${'a'.repeat(256)}`, 'domainNameTooLong'],
  ['1234#', 'pinIsNotValid'],
  [`1234#${'1'.repeat(16)}`, 'pinIsNotValid'],
])('%s is refused with %s', (text, error) => {
  expect(dial(text).error).toBe(error);
});

test('a form hands over only valid and empty values, and follows the store until it is ended', () => {
  const store = dial('1');
  const made = createConnectionDialedSettingsForm({ connectionDialedSettingsStore: store });
  const form = made.connectionDialedSettingsFormStore;
  const type = (text: string) => {
    form.setDialedValue(text);
    return [form.dialedValue, store.dialedValue];
  };
  expect(type('12@')).toEqual(['12@', '1']);
  expect(type('sip:12')).toEqual(['sip:12', '12']);
  expect(type('')).toEqual(['', '']);
  store.setDialedValue('3001');
  expect(form.dialedValue).toBe('3001');
  made.disposeReactionsConnectionDialedSettingsForm();
  expect(() => store.setDialedValue('3002')).not.toThrow();
});
