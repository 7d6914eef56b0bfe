import { describe, expect, test, vi } from 'vitest';

import { tellOnce } from '../../../shared';
import type { ConnectionStateServerApi, ServerAddress } from '../../ports';
import { answered, createRig, pass, pending, refused } from '../../testing/createRig';

const account = { isRegisteredUser: true, user: 'ann', password: 'entered' };
/**
 * Reads the connector's own configuration, so it shows what was really used and not what the
 * profile holds.
 */
const credentialsOf = ({ connector }: ReturnType<typeof createRig>) => {
  const { user, password } = connector.getConnectionConfiguration() ?? {};
  return [user, password];
};

test('a newer connect aborts the request of the older one, and alone opens a socket', async () => {
  const slow = pending<ServerAddress>();
  const requestSipServerIp = vi.fn<ConnectionStateServerApi['requestSipServerIp']>(() => answered({ ip: '10.0.0.1' }));
  // Only the first request gets the pending answer. The second falls back to the mock's default
  // and is answered.
  requestSipServerIp.mockReturnValueOnce(slow);
  const { start, commands, server } = createRig({ serverApi: { requestSipServerIp } });
  const first = start(commands.connectToServer, undefined);
  await pass();
  const second = start(commands.connectToServer, undefined);
  await pass();
  // The single socket is the point: the first connect must not open one of its own after its
  // abort.
  expect([first.outcome, slow.isAborted, second.outcome, server.sockets.length]).toEqual([
    'canceled',
    true,
    'succeeded',
    1,
  ]);
});

test('of two changes in quick succession, the later one is what the server gets', async () => {
  const parameters = { displayName: 'Ann' };
  const { connect, commands, state, server } = createRig({ parameters });
  await connect();
  for (const name of ['Bo', 'Cy']) {
    // Changes the very object the rig was given, so the new name is seen only if the profile is
    // read again.
    parameters.displayName = name;
    commands.restartAutoConnect.execute();
    // Short enough for the second restart to follow closely on the first, where the connector may
    // drop it and a full start has to step in.
    await pass(100);
  }
  await pass(5000);
  expect([state.getDisplayName(), state.hasConnected(), server.openSockets.length]).toEqual(['Cy', true, 1]);
});

test('an account without its password fails before the server is asked', async () => {
  const requestSipServerIp = vi.fn<ConnectionStateServerApi['requestSipServerIp']>();
  const { start, commands } = createRig({
    parameters: { ...account, password: '' },
    serverApi: { requestSipServerIp },
  });
  const run = start(commands.connectToServer, undefined);
  await pass();
  // isRegisteredUser is true and the password is empty, so the check throws ahead of the address
  // request; the next line proves that order.
  expect(run.value).toEqual(new Error('Not enough data to connect: telephony credentials'));
  expect(requestSipServerIp).not.toHaveBeenCalled();
});

test.each([
  [{ cause: 'Forbidden' }, ['onWrongUserOrPassword']],
  [{ cause: 'Not Found' }, ['onNotFoundError']],
  [{ cause: 'Bad Media Description' }, ['onBadMediaError']],
  [{ socket: { isConnected: () => false } }, ['onWsConnectionFailed']],
  [{ url: 'https://server.test' }, ['onConnectServerFailedByLink']],
  [{ cause: 'Request Timeout' }, []],
  ['a text', ['onConnectServerFailed']],
])('a connect for a call that fails with %j shows %j', async (failure, notices) => {
  // The failure comes from the address request, the first step of the connect, and travels through
  // the whole chain of connecting and calling.
  const { commands, take } = createRig({ isSession: true, serverApi: { requestSipServerIp: () => refused(failure) } });
  commands.connectAndCallToServer.execute({ conference: '700' });
  await pass();
  // A note starts with the notice's name, and the rest is cut off. The row with an empty list
  // expects silence, not just some other notice.
  expect(take('error').map((note) => note.split(' ')[0])).toEqual(notices);
});

describe('a screencast', () => {
  const ports = () => ({ getCallContext: () => ({ isScreencast: true }) });

  test('registers with what the directory gives, and with what was entered where it gives nothing', async () => {
    // The directory gives a name but an empty password, so one value comes from each source.
    const rig = createRig({
      parameters: account,
      ports,
      serverApi: { checkAuth: () => answered({ name: '1001', password: '' }) },
    });
    await rig.connect();
    expect(credentialsOf(rig)).toEqual(['1001', 'entered']);
  });

  test('whose login the directory refuses fails as forbidden', async () => {
    const forbidden = new Error('forbidden');
    // The server refuses with '401', yet the command has to fail with the error made by
    // createLdapForbiddenError.
    const serverApi = { checkAuth: () => refused('401'), createLdapForbiddenError: () => forbidden };
    const { start, commands, server } = createRig({ parameters: account, ports, serverApi });
    const run = start(commands.connectToServer, undefined);
    await pass();
    expect([run.value, server.sockets]).toEqual([forbidden, []]);
  });
});

describe('a connect with the credentials of a conference', () => {
  function fetchInfo(answer: ConnectionStateServerApi['fetchInfo'], isRequiredPin = false) {
    // The conference comes from the profile; the command itself is given only the PIN form.
    const rig = createRig({
      parameters: { conference: '700' },
      ports: (port) => ({ fetchInfoEffects: port('info') }),
      serverApi: {
        fetchInfo: answer,
        hasUnauthorizedError: (error) => error === 401,
        // Object() turns null and undefined into an empty object, on which hasOwn doesn't throw.
        hasForbiddenError: (error) => Object.hasOwn(Object(error) as object, 'values'),
      },
    });
    // Collects the form's changes in order, so a test can check the sequence as well as the
    // values.
    const form: string[] = [];
    const run = rig.start(rig.commands.fetchInfoAndConnectToServer, {
      isRequiredPin,
      setIsRequiredPin: (value) => form.push(`required ${value}`),
      setIsInvalidPin: (value) => form.push(`invalid ${value}`),
    });
    return { ...rig, run, form };
  }
  const info = () => answered({ number: '900', password: 'given', sessionId: 'S' });
  // The offset is in milliseconds from the current time; a negative one puts the server behind.
  const serverTime = (offset: number) => ({
    response: { headers: { date: new Date(Date.now() + offset).toISOString() } },
  });

  test('publishes its session and clears the PIN form', async () => {
    const rig = fetchInfo(info);
    // Exactly the pause between the answer and the use of its credentials. A longer pause in the
    // code would leave the run unfinished here.
    await pass(1000);
    expect([rig.run.value, rig.take('info'), rig.form]).toEqual([
      true,
      ['onSessionId S'],
      ['required false', 'invalid false'],
    ]);
    // The profile holds no user, so these can only come from the server's answer.
    expect(credentialsOf(rig)).toEqual(['900', 'given']);
  });

  test('that is cancelled in its pause never connects', async () => {
    const { commands, run, server, take } = fetchInfo(info);
    // Halfway through the pause of 1000 ms: the credentials are there, but no connection has
    // begun. The long wait after the cancel would bring a late one to light.
    await pass(500);
    commands.fetchInfoAndConnectToServer.cancel();
    await pass(5000);
    expect([run.outcome, server.sockets, take('info')]).toEqual(['canceled', [], []]);
  });

  // The same 401 asks for a PIN or marks it as wrong, depending on whether one was required
  // already. For the clock, 5001 ms behind is too much, while 5000 ms ahead still passes and leads
  // to the ordinary failure notice.
  test.each<[string, () => unknown, boolean, RegExp]>([
    ['asks for a PIN', () => 401, false, /^required true$/],
    ['marks the PIN as wrong', () => 401, true, /^invalid true$/],
    ['tells of refused credentials', () => ({ cause: 'Rejected' }), true, /^required false,onConnectServerFailed /],
    ['tells of a wrong clock', () => serverTime(-5001), false, /^onWrongServerDateTime$/],
    ['lets a clock pass that is five seconds off', () => serverTime(5000), false, /^onConnectServerFailed /],
    ['tells why it is forbidden', () => ({ values: { code: 403 } }), false, /^onForbidden .*"code":"403"/],
  ])('%s', async (_, createFailure, isRequiredPin, told) => {
    const { run, form, take } = fetchInfo(() => refused(createFailure()), isRequiredPin);
    await pass();
    // Each failure first resets the session to undefined, and the command resolves to false
    // instead of rejecting.
    const [session, ...effects] = take('info');
    expect([run.value, session]).toEqual([false, 'onSessionId undefined']);
    // Form, effects and errors are joined in this fixed order, not by time. Patterns closed with $
    // also rule out any further notice.
    expect([...form, ...effects, ...take('error')].join()).toMatch(told);
  });
});

// Both rows add up to one message: either the error notice was shown and tellOnce returns
// undefined, or nothing was shown and the caller's own text comes back.
test.each([
  [{ cause: 'Connection Error' }, 1, undefined],
  // Silent as the end of a call, but here there was none.
  [{ cause: 'Request Timeout' }, 0, 'Call is not available'],
])('a guest whose connection fails with %j is told once', async (failure, errorCount, toldByCaller) => {
  const { start, commands, take } = createRig({
    isSession: true,
    serverApi: { requestSipServerIp: () => refused(failure) },
  });
  const call = start(commands.connectAndCallToServer, { conference: '700' });
  await pass();
  expect([call.outcome, take('error').length]).toEqual(['failed', errorCount]);
  expect(tellOnce(call.value, () => 'Call is not available')).toBe(toldByCaller);
});
