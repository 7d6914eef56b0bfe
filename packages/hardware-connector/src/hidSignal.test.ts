/*
 * Checks how input bytes become signals and how the lights are found in a device's description.
 * The helpers build a small description, run it through the real parser and read one byte with the
 * result, so the input tests cover parser and reader together.
 */
import { expect, test } from 'vitest';

import {
  getOutputSignalsConfiguration,
  getTypeHidSignal,
  parseSignalsConfiguration,
  type HidCollection,
} from './index';
import { HeadsetInputUsage, HeadsetOutputUsage } from './usages';

const { HOOK_SWITCH, MUTE, LINE_IS_BUSY, FLASH, REJECT, REDIAL, HEADSET_MUTE } = HeadsetInputUsage;

/**
 * Each usage is one bit wide, so its place in the list gives its mask: the third one has 4.
 */
const item = (usage: number, logicalMaximum = 1) => ({
  reportSize: 1,
  logicalMinimum: 0,
  logicalMaximum,
  usages: [usage],
});
/**
 * Needed in each description, because parsing throws without a report that has lights.
 */
const outputReports = [{ reportId: 5, items: [item(HeadsetOutputUsage.CALL), item(HeadsetOutputUsage.MUTE)] }];

function readSignal(inputReports: HidCollection['inputReports'], reportId: number, byte: number) {
  const { inputConfiguration } = parseSignalsConfiguration({ collections: [{ inputReports, outputReports }] });
  return getTypeHidSignal({ reportId, data: new DataView(Uint8Array.of(byte).buffer) }, inputConfiguration);
}

/**
 * The order fixes the masks: HOOK_SWITCH 1, MUTE 2, LINE_IS_BUSY 4, FLASH 8, REJECT 16, REDIAL 32.
 * So 0b100011 is 1 + 2 + 32, which reads as REJECT.
 */
const telephony = {
  reportId: 1,
  items: [HOOK_SWITCH, MUTE, LINE_IS_BUSY, FLASH, REJECT, REDIAL].map((usage) => item(usage)),
};

test.each([
  { byte: 0b000000, signal: 'HOOK_OFF' },
  { byte: 0b000001, signal: 'HOOK_SWITCH' },
  { byte: 0b000101, signal: 'HOOK_SWITCH' },
  { byte: 0b000010, signal: 'MUTE' },
  { byte: 0b000011, signal: 'MUTE' },
  { byte: 0b000111, signal: 'MUTE' },
  { byte: 0b000100, signal: 'HOOK_OFF' },
  { byte: 0b001001, signal: 'ANSWER' },
  { byte: 0b010001, signal: 'REJECT' },
  { byte: 0b100011, signal: 'REJECT' },
  { byte: 0b100000, signal: 'UNKNOWN' },
])('the telephony byte $byte is $signal', ({ byte, signal }) => {
  expect(readSignal([telephony], 1, byte)).toBe(signal);
  // The same byte under another report id has no meaning.
  expect(readSignal([telephony], 2, byte)).toBe('UNKNOWN');
});

test('a mute of the maker’s own has its own range', () => {
  const reports = [telephony, { reportId: 2, items: [item(HEADSET_MUTE, 3)] }];
  // The range from 0 to 3 decides, not the mask, so even 0 is a mute signal.
  expect([0, 3, 4].map((byte) => readSignal(reports, 2, byte))).toEqual(['HEADSET_MUTE', 'HEADSET_MUTE', 'UNKNOWN']);
});

test('on a device without report ids a missing button is never pressed', () => {
  const reports = [{ reportId: 0, items: [item(HOOK_SWITCH)] }];
  expect([0, 1].map((byte) => readSignal(reports, 0, byte))).toEqual(['HOOK_OFF', 'HOOK_SWITCH']);
  // The absent hook switch has report id 0, just like this report. Its zero mask alone keeps the
  // byte 0 from reading as HOOK_OFF.
  expect(readSignal([{ reportId: 0, items: [item(0x0c_00e9)] }], 0, 0)).toBe('UNKNOWN');
});

test('lights have their place behind what else the report tells', () => {
  const speaker = { reportSize: 2, usages: [0x08_001e] };
  const items = [item(HeadsetOutputUsage.RING), speaker, item(HeadsetOutputUsage.MUTE)];
  const collections = [
    { outputReports: [{ reportId: 4, items: [speaker] }] },
    { outputReports: [{ reportId: 7, items }] },
  ];
  // RING takes bit 0 and the speaker bits 1 and 2, which leaves bit 3 for MUTE, so its mask is 8.
  // Report 4 has no lights and is passed over.
  expect(getOutputSignalsConfiguration(collections)).toEqual({ reportId: 7, ring: 1, mute: 8, call: 0 });
  expect(() => getOutputSignalsConfiguration([])).toThrow('output report is not found');
});
