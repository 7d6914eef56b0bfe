import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import { answered, createRig, pass, pending, refused } from '../testing/createRig';
import type {
  AudioChannelsPort,
  ChannelChoice,
  ChannelRecord,
  ChannelSelection,
  ProfileChannels,
} from './audioChannelsPort';
import { formatChannels, parseChannels } from './channelLists';

const channel = (number: number, enabled = true) => ({ number, title: '', tag: ' en ', floor: number === 1, enabled });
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
  const own = observable<Pick<ChannelSelection, 'privateAudioChannel' | 'isUsingPrivateChannel'>>({
    privateAudioChannel: undefined,
    isUsingPrivateChannel: false,
  });
  const set = (change: Partial<typeof profile>) => void runInAction(() => Object.assign(profile, change));
  const setOwn = (change: Partial<typeof own>) => void runInAction(() => Object.assign(own, change));
  const announced = (choices: ChannelChoice[]) =>
    choices
      .filter(({ id }) => profile.channels.some((known) => known.id === id))
      .map((choice) => ({ ...choice, channel: { id: choice.id } }));
  const members = {
    getSelection: () => ({
      ...own,
      inputChannels: announced(profile.inputs),
      outputChannels: announced(profile.outputs),
      isInterpreter,
    }),
    getChannels: () => profile.channels,
    getFloorChannelId: () => '1',
    updateChannels: (channels: ChannelRecord[]) => set({ channels }),
    updatePrivateChannels() {},
    setAudioChannels: (pair: ProfileChannels) =>
      set({ inputs: pair.inputChannelsConfigurable, outputs: pair.outputChannelsConfigurable }),
    setPrivateAudioChannel: (privateAudioChannel: string | undefined) => setOwn({ privateAudioChannel }),
    setIsUsingPrivateChannel: (isUsingPrivateChannel: boolean) => setOwn({ isUsingPrivateChannel }),
    setAvailable: () => set({ status: 'available' }),
    setRequested: () => set({ status: 'requested' }),
    setNotAvailable: () => set({ status: 'none' }),
  };
  const requestAudioChannels = vi.fn<AudioChannelsPort['serverApi']['requestAudioChannels']>(() => answered(CHANNELS));
  const rig = createRig({
    parameters: { isRegisteredUser: true, user: '1003', password: 'secret' },
    ports: (port) => ({
      audioChannels: {
        profile: port('profile', members),
        serverApi: { requestAudioChannels, requestPrivateChannel: () => answered(privateChannel) },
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
    shown: () => `${profile.status} ${formatChannels(profile.inputs)}/${formatChannels(profile.outputs)}`,
    notify: (inputChannels: string, outputChannels: string) =>
      rig.connector.apiManager.events.trigger('channels:notify', { inputChannels, outputChannels }),
    sent: () =>
      rig
        .lastCall()
        .infos.filter(({ contentType }) => contentType.endsWith('channels'))
        .map(({ headers }) => headers.map((line) => line.split(': ')[1]).join('/')),
  };
}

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
  notify('7', '7');
  await pass(1000);
  expect([shown(), sent()]).toEqual(['available 2/2', []]);
  set({ outputs: parseChannels('3') });
  await pass(199);
  set({ outputs: parseChannels('103,1') });
  await pass(1000);
  expect(sent()).toEqual(['2/1,103']);
});

test('an interpreter takes the notice that follows her entry, and speaks into her own channel', async () => {
  const { call, notify, shown, set, setOwn, sent, take } = createSync({ isInterpreter: true, privateChannel: 10 });
  await call('700', selected('1', '1'));
  notify('2', '3,10');
  await pass();
  expect([shown(), take('profile')]).toEqual([
    'available 2/3,10',
    ['setPrimaryTranslationDirection 3', 'setSecondaryTranslationDirection undefined'],
  ]);
  set({ outputs: [] });
  setOwn({ isUsingPrivateChannel: true });
  await pass(200);
  expect(sent()).toEqual(['10,2/99']);
});

test('an interpreter without a notice goes on after five seconds, and is told of outputs that make no direction', async () => {
  const { call, shown, take } = createSync({ isInterpreter: true });
  await call('700', selected('1', '2,3'));
  expect(shown()).toBe('requested /');
  await pass(5000);
  expect([shown(), take('effect')]).toEqual(['available 1/2,3', ['onIncorrectConfiguration']]);
});

test('the late answer for a room that was left changes nothing', async () => {
  const { call, enterRoom, requestAudioChannels, shown, profile } = createSync();
  const late = pending<typeof CHANNELS>();
  requestAudioChannels.mockReturnValueOnce(late);
  const session = await call('700', selected('1', '1'));
  enterRoom('701', selected('2', '2'));
  await pass();
  late.resolve({ public: [channel(1)], private: [] });
  await pass();
  expect([late.isAborted, shown(), profile.channels.length]).toEqual([true, 'available 2/2', 3]);
  session.endRemotely();
  expect(profile.status).toBe('none');
});

test('a room without channels, or a refused request, is a failure; waiting rooms and two people have none', async () => {
  const { call, enterRoom, requestAudioChannels, profile, take } = createSync();
  requestAudioChannels
    .mockReturnValueOnce(answered({ public: [], private: [] }))
    .mockImplementationOnce(() => refused('403'));
  const session = await call('700', selected('1', '1'));
  enterRoom('701', selected('1', '1'));
  await pass();
  expect([profile.status, take('effect')]).toEqual(['none', ['onError {}', 'onError 403']]);
  session.endRemotely();
  for (const room of ['p2p1003to1002', 'purgatory']) {
    const other = await call(room, {});
    expect([profile.status, requestAudioChannels.mock.calls.length]).toEqual(['none', 2]);
    other.endRemotely();
  }
});
