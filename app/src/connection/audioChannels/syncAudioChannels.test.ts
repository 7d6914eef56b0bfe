/*
 * Drives the synchronising of audio channels through a simulated connection, with an observable
 * object as the profile and mocks as the server. A test places a call with channel headers, then
 * changes the profile or lets the server send a notice, and moves time on with `pass`. Most
 * results are read as two texts: `shown` is what the profile holds, and `sent` is what went out in
 * the latest call. Profile changes go through `set` and `setOwn`, whose MobX action makes
 * reactions run once per change.
 */
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import { answered, createRig, pass, pending, refused } from '../testing/createRig';
import type { AudioChannelsPort, ChannelChoice, ChannelRecord, ProfileChannels } from './audioChannelsPort';
import { formatChannels, parseChannels } from './channelLists';

/**
 * The blanks and small letters of the tag are there to be cleaned up to 'EN'. Channel 1 is the
 * floor, in line with getFloorChannelId below.
 */
const channel = (number: number, enabled = true) => ({ number, title: '', tag: ' en ', floor: number === 1, enabled });
const inTrouble = () => refused('503');
/**
 * Channel 4 is disabled, so the room offers 1, 2 and 3.
 */
const CHANNELS = { public: [channel(4, false), channel(1), channel(2), channel(3)], private: [channel(10)] };

const selected = (input: string, output: string) => ({
  'x-bearer-token': 'T',
  'x-webrtc-input-channels': input,
  'x-webrtc-output-channels': output,
});

function createSync({ isInterpreter = false, privateChannel = undefined as number | undefined } = {}) {
  const profile = observable({
    status: '',
    channels: [] as ChannelRecord[],
    inputs: [] as ChannelChoice[],
    outputs: [] as ChannelChoice[],
  });
  const own = observable({ isUsingPrivateChannel: false, isInterpreter });
  const set = (change: Partial<typeof profile>) => void runInAction(() => Object.assign(profile, change));
  const setOwn = (change: Partial<typeof own>) => void runInAction(() => Object.assign(own, change));
  // A choice outside the known channels vanishes here. So the own channel 10 can be among the
  // outputs in `shown` and still be missing from the selection.
  const announced = (choices: ChannelChoice[]) =>
    choices
      .filter(({ id }) => profile.channels.some((known) => known.id === id))
      .map((choice) => ({ ...choice, channel: { id: choice.id } }));
  const members = {
    getSelection: () => ({
      ...own,
      inputChannels: announced(profile.inputs),
      outputChannels: announced(profile.outputs),
    }),
    getChannels: () => profile.channels,
    getFloorChannelId: () => '1',
    updateChannels: (channels: ChannelRecord[]) => set({ channels }),
    updatePrivateChannels() {},
    setAudioChannels: (pair: ProfileChannels) =>
      set({ inputs: pair.inputChannelsConfigurable, outputs: pair.outputChannelsConfigurable }),
    setPrivateAudioChannel() {},
    setIsUsingPrivateChannel: (isUsingPrivateChannel: boolean) => setOwn({ isUsingPrivateChannel }),
    setAvailable: () => set({ status: 'available' }),
    setRequested: () => set({ status: 'requested' }),
    setNotAvailable: () => set({ status: 'none' }),
  };
  const requestPrivateChannel = vi.fn<AudioChannelsPort['serverApi']['requestPrivateChannel']>(() =>
    answered(privateChannel),
  );
  const requestAudioChannels = vi.fn<AudioChannelsPort['serverApi']['requestAudioChannels']>(() => answered(CHANNELS));
  const rig = createRig({
    parameters: { isRegisteredUser: true, user: '1003', password: 'secret' },
    ports: (port) => ({
      audioChannels: {
        profile: port('profile', members),
        serverApi: { requestAudioChannels, requestPrivateChannel },
        effects: port('effect', {
          temporaryHideChannelSettings: () => () => {},
          onSyncedChannels() {},
          onSendingChannels() {},
        }),
        options: { waitDebounceSyncChannels: 200 },
      },
    }),
  });
  return {
    ...rig,
    profile,
    set,
    setOwn,
    requestAudioChannels,
    requestPrivateChannel,
    shown: () => `${profile.status} ${formatChannels(profile.inputs)}/${formatChannels(profile.outputs)}`,
    notify: (inputChannels: string, outputChannels: string) =>
      rig.connector.apiManager.events.trigger('channels:notify', { inputChannels, outputChannels }),
    // Reads the latest call alone, so a redial starts an empty list. Messages whose sending failed
    // are included.
    sent: () =>
      rig
        .lastCall()
        .infos.filter(({ contentType }) => contentType.endsWith('channels'))
        .map(({ headers }) => headers.map((line) => line.split(': ')[1]).join('/')),
    /** The network breaks the call, and it is placed again. */
    async redial() {
      rig.lastCall().fail('RTP Timeout', 'system');
      // Gives the connection time to place the new call; without it, lastCall() would still be the
      // broken one.
      await pass(1000);
      rig.lastCall().confirm();
      await pass();
    },
  };
}

// In the second row the reserved output 99 is shown as no output. In the third, channel 4 is
// disabled, so the whole pair is refused and the floor channel 1 serves both sides, although
// output 2 exists.
test.each([
  ['2', '1,103', 'available 2/1,103'],
  ['2', '99', 'available 2/'],
  ['4', '2', 'available 1/1'],
])('the choice of the server %s/%s is shown as %s', async (input, output, expected) => {
  const { call, shown, profile } = createSync();
  await call('700', selected(input, output));
  expect([shown(), profile.channels.map(({ id, tag }) => id + tag)]).toEqual([expected, ['1EN', '2EN', '3EN']]);
});

test('what the user chooses is sent once he has finished; what the server chooses is not sent back', async () => {
  const { call, set, notify, shown, sent } = createSync();
  await call('700', selected('1', '1'));
  notify('2', '2');
  // The room has no channel 7, so this notice is ignored.
  notify('7', '7');
  await pass(1000);
  expect([shown(), sent()]).toEqual(['available 2/2', []]);
  set({ outputs: parseChannels('3') });
  // One millisecond short of the wait of 200, so the next change restarts it and output 3 never
  // goes out.
  await pass(199);
  set({ outputs: parseChannels('103,1') });
  await pass(1000);
  expect(sent()).toEqual(['2/1,103']);
});

test('an interpreter takes the notice that follows her entry, and speaks into her own channel', async () => {
  const { call, notify, shown, set, setOwn, sent, take } = createSync({ isInterpreter: true, privateChannel: 10 });
  await call('700', selected('1', '1'));
  // With her own channel 10 among the outputs, 3 remains as the primary direction and there is no
  // secondary one.
  notify('2', '3,10');
  await pass();
  expect([shown(), take('profile')]).toEqual([
    'available 2/3,10',
    ['setPrimaryTranslationDirection 3', 'setSecondaryTranslationDirection undefined'],
  ]);
  // No output is sent as 99, and the private channel now in use joins input 2 as '10,2'.
  set({ outputs: [] });
  setOwn({ isUsingPrivateChannel: true });
  await pass(200);
  expect(sent()).toEqual(['10,2/99']);
});

test('an interpreter without a notice goes on after five seconds, and is told of outputs that make no direction', async () => {
  const { call, shown, take } = createSync({ isInterpreter: true });
  await call('700', selected('1', '2,3'));
  expect(shown()).toBe('requested /');
  // When no notice has come by now, the pair from the headers is taken. Outputs 2 and 3 don't
  // include an own channel, hence the warning.
  await pass(5000);
  expect([shown(), take('effect')]).toEqual(['available 1/2,3', ['onIncorrectConfiguration']]);
});

test.each(['connected', 'signaling-restored'])(
  'a choice that an outage has swallowed goes out again: %s',
  async (name) => {
    const { call, connector, notify, set, sent, shown } = createSync();
    const restore = () => {
      if (name === 'connected') connector.connectionManager.events.trigger(name, { socket: {} as never });
      else connector.autoConnectorManager.events.trigger('signaling-restored', {});
    };
    const session = await call('700', selected('1', '1'));
    // The sending fails but is recorded, so '1/2' appears once for the swallowed message and once
    // for its repeat. The second restoring adds nothing, as the choice has arrived by then.
    session.infoError = new Error('Request timeout');
    set({ outputs: parseChannels('2') });
    await pass(200);
    session.infoError = undefined;
    restore();
    await pass();
    restore();
    expect(sent()).toEqual(['1/2', '1/2']);

    session.infoError = new Error('Request timeout');
    set({ outputs: parseChannels('3') });
    await pass(200);
    // The notice replaces the choice that was waiting to be repeated. '1/3' in the result is the
    // failed attempt alone.
    notify('2', '2');
    restore();
    expect([shown(), sent()]).toEqual(['available 2/2', ['1/2', '1/2', '1/3']]);
  },
);

test('what the server says before it has taken a choice is older than that choice', async () => {
  const { call, notify, set, shown } = createSync();
  const session = await call('700', selected('1', '1'));
  const answer = pending();
  session.sendInfo = () => answer.promise;
  set({ outputs: parseChannels('2') });
  // Comes before the server has accepted output 2, so it is passed over. The same notice after the
  // answer is taken.
  notify('3', '3');
  answer.resolve();
  await pass(1000);
  expect(shown()).toBe('available 1/2');
  notify('3', '3');
  expect(shown()).toBe('available 3/3');
});

test('an interpreter who rests does so after a break too, from the first moment, and until her next call', async () => {
  const { call, enterRoom, lastCall, notify, redial, requestAudioChannels, set, shown, sent, take } = createSync({
    isInterpreter: true,
    privateChannel: 10,
  });
  await call('700', selected('1', '1'));
  notify('1', '1,10');
  await pass();
  set({ outputs: [] });
  await pass(200);
  notify('1', '99');
  // The call breaks in the moment after her last choice.
  set({ inputs: parseChannels('2') });
  requestAudioChannels.mockImplementation(inTrouble);
  take('profile');

  await redial();
  enterRoom('purgatory', {});
  enterRoom('700', selected('1', '1'));
  // Goes out on entering the room, before any time passes: input 2 from the unsent choice and 99
  // for her rest, in spite of the 1/1 in the headers.
  expect(sent()).toEqual(['2/99']);
  // Would give her an output again. Her own pair is sent a second time instead, and no translation
  // direction is set.
  notify('1', '1,10');
  await pass();
  expect([shown(), sent(), take('profile')]).toEqual(['available 2/', ['2/99', '2/99'], []]);

  requestAudioChannels.mockImplementation(() => answered(CHANNELS));
  // An end by the other side finishes the call, unlike the failure in `redial`, so the next one
  // starts from the server's choice.
  lastCall().endRemotely();
  await call('700', selected('1', '1'));
  await pass(5000);
  expect([shown(), sent()]).toEqual(['available 1/1', []]);
});

test("a role that is gone for a moment moves no channel, and one that comes late brings the interpreter's own", async () => {
  const { call, notify, requestPrivateChannel, set, setOwn, sent } = createSync({ privateChannel: 10 });
  await call('700', selected('1', '1'));
  expect(requestPrivateChannel).not.toHaveBeenCalled();
  notify('1', '1');
  setOwn({ isInterpreter: true });
  await pass();
  set({ outputs: [] });
  await pass(200);
  // Losing the role and getting it back sends nothing. The private channel is remembered too: it
  // is requested once, and output 3 still goes out as '10,3'.
  setOwn({ isInterpreter: false });
  await pass(1000);
  setOwn({ isInterpreter: true });
  await pass(1000);
  set({ outputs: parseChannels('3') });
  await pass(200);
  expect([sent(), requestPrivateChannel.mock.calls.length]).toEqual([['1/99', '1/10,3'], 1]);
});

// After three failures the fourth request brings channel 10, which joins the output. After ten the
// requests have been given up, and the choice goes out without it.
test.each([
  { failures: 3, expected: '1/10,3' },
  { failures: 10, expected: '1/3' },
])(
  "while the server is in trouble it is asked again, $failures times for an interpreter's own channel",
  async (row) => {
    const { call, requestAudioChannels, requestPrivateChannel, profile, set, sent } = createSync({
      isInterpreter: true,
      privateChannel: 10,
    });
    // The channel list is asked for more patiently: after twelve failures in a row the status
    // still becomes available.
    for (let count = 0; count < 12; count += 1) requestAudioChannels.mockImplementationOnce(inTrouble);
    for (let count = 0; count < row.failures; count += 1) requestPrivateChannel.mockImplementationOnce(inTrouble);
    await call('700', selected('1', '1'));
    await pass(20 * 60_000);
    expect(profile.status).toBe('available');
    set({ outputs: parseChannels('3') });
    await pass(200);
    expect(sent()).toEqual([row.expected]);
  },
);

test('the late answer for a room that was left changes nothing', async () => {
  const { call, enterRoom, requestAudioChannels, shown, profile } = createSync();
  const late = pending<typeof CHANNELS>();
  requestAudioChannels.mockReturnValueOnce(late);
  const session = await call('700', selected('1', '1'));
  // Leaves the first room while its list is still awaited. That request must be aborted, and its
  // single channel must not replace the three of room 701.
  enterRoom('701', selected('2', '2'));
  await pass();
  late.resolve({ public: [channel(1)], private: [] });
  await pass();
  expect([late.isAborted, shown(), profile.channels.length]).toEqual([true, 'available 2/2', 3]);
  session.endRemotely();
  expect(profile.status).toBe('none');
});

test('a room without channels has none, and neither have waiting rooms and two people', async () => {
  const { call, requestAudioChannels, profile, take } = createSync();
  // An empty list is an answer and not trouble, so in ten minutes it isn't asked for again.
  requestAudioChannels.mockReturnValueOnce(answered({ public: [], private: [] }));
  const session = await call('700', selected('1', '1'));
  await pass(600_000);
  expect([profile.status, take('effect')]).toEqual(['none', ['onError {}']]);
  session.endRemotely();
  // Neither room leads to a request, so the count stays at 1 from the first call.
  for (const room of ['p2p1003to1002', 'purgatory']) {
    const other = await call(room, {});
    expect([profile.status, requestAudioChannels.mock.calls.length]).toEqual(['none', 1]);
    other.endRemotely();
  }
});
