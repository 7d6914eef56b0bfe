/*
 * Checks where log lines end up and that secrets are masked on the way. A stubbed `shellApi`
 * records what would go to the log file, and spies watch the console. The console switch is module
 * state shared by all loggers, so it is turned off after each test, along with the stubs.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { createDebugLogger, createUserLogger, setConsoleLogging } from './debugLogger';

function connectShell() {
  const sendLogToFile = vi.fn();
  vi.stubGlobal('shellApi', { sendLogToFile });
  return sendLogToFile;
}

afterEach(() => {
  setConsoleLogging(false);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a line goes to the log file with its secrets masked, whatever its values are', () => {
  const sendLogToFile = connectShell();
  const circular: Record<string, unknown> = {};
  circular['self'] = circular;
  // Values are joined without a separator, and one that JSON cannot hold becomes a fixed text, so
  // the values after it are still logged.
  createDebugLogger('auth').resolveDebugByMessage('failed')(undefined, circular, { password: 'abc' });
  expect(sendLogToFile.mock.calls).toEqual([
    [{ moduleName: 'auth', scope: '', appData: '"failed"undefinedFailed to parse{"password":"***"}' }],
  ]);
});

test('an error is logged with its message and cause', () => {
  const sendLogToFile = connectShell();
  createDebugLogger('auth')('error', new TypeError('no answer', { cause: 'timeout' }));
  const [{ appData }] = sendLogToFile.mock.calls[0] as [{ appData: string }];
  // The line opens with the message as JSON text; once that is cut off, the error's own JSON
  // remains.
  expect(JSON.parse(appData.slice('"error"'.length))).toMatchObject({
    name: 'TypeError',
    message: 'no answer',
    stack: expect.stringContaining('debugLogger.test'),
    cause: 'timeout',
  });
});

test('the user logger marks its lines and stays off the console', () => {
  const sendLogToFile = connectShell();
  const debug = vi.spyOn(console, 'debug');
  // With the switch on, silence on the console can only come from the user logger itself.
  setConsoleLogging(true);
  createUserLogger('BlurBackgroundMode')('on', { token: 'abc' });
  expect(sendLogToFile).toHaveBeenCalledWith({
    moduleName: 'BlurBackgroundMode',
    scope: 'user',
    appData: '"on"{"token":"***"}',
  });
  expect(debug).not.toHaveBeenCalled();
});

test('without a shell, or with one that fails, logging fails nobody', () => {
  const log = createDebugLogger('auth');
  // No shell is stubbed yet; the second call meets one that throws. An exception from either would
  // fail the test.
  log('run');
  connectShell().mockImplementation(() => {
    throw new Error('The bridge is closed');
  });
  log('run');
});

test('the console shows lines only while switched on, and no secret either', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const log = createDebugLogger('unhandled', { method: 'warn' });
  // Written while the switch is off, so the single call counted below is the login. The same
  // logger obeys the switch later, as it is read at each line.
  log('before');
  setConsoleLogging(true);
  log('login', { password: 'abc' });
  expect(warn).toHaveBeenCalledTimes(1);
  expect(warn.mock.calls[0]).toEqual(expect.arrayContaining(['unhandled', '"login"{"password":"***"}']));
});
