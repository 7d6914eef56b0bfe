/*
 * Runs the device lister against a fake browser and checks both the list it returns and how it
 * calls `getUserMedia`. A granted question swaps the fake's device list for one with ids, so the
 * second enumeration inside the same request already sees them; a refusal leaves the list hidden.
 * The lister remembers which kinds it has asked for, so the order of the requests within a test
 * matters, and a new browser starts with nothing asked.
 */
import { expect, test, vi } from 'vitest';

import { createSystemDevicesRequest } from './index';

const device = (kind: MediaDeviceKind, deviceId: string, label: string) =>
  ({ kind, deviceId, label, groupId: 'group' }) as MediaDeviceInfo;

/**
 * The microphone and the speaker share the id `default`, so only the kind keeps their list ids
 * apart.
 */
const ALLOWED = [device('audioinput', 'default', 'Default'), device('audiooutput', 'default', 'Default')];
const HIDDEN = [device('audioinput', '', ''), device('audiooutput', '', '')];

type Options = { isRefusing?: boolean; permissions?: Partial<Record<PermissionName, PermissionState>> };

/** Without `permissions` it is one that doesn't tell them. */
function createBrowser(listed: MediaDeviceInfo[], { isRefusing = false, permissions }: Options = {}) {
  const stop = vi.fn();
  const getUserMedia = vi.fn(async () => {
    if (isRefusing) throw new DOMException('Permission denied', 'NotAllowedError');
    // Reassigns the parameter that `enumerateDevices` reads at each call; that is how an answer,
    // or `forget`, changes what the next enumeration gives.
    listed = ALLOWED;
    return { getTracks: () => [{ stop }] } as unknown as MediaStream;
  });
  const request = createSystemDevicesRequest(
    () => ({ enumerateDevices: async () => listed, getUserMedia }),
    async (name) => {
      // Becomes a rejection, which the lister takes as leave to ask.
      if (!permissions) throw new TypeError(name);
      // Read at the time of the query, so a test can change its `permissions` object between two
      // requests.
      return { state: permissions[name] } as PermissionStatus;
    },
  );
  const forget = () => {
    listed = HIDDEN;
  };
  return { request, getUserMedia, stop, forget };
}

test('devices that the page may use are listed once each, and none is opened', async () => {
  const { request, getUserMedia } = createBrowser([...ALLOWED, ALLOWED[0]!]);
  // An id is deviceId, label and kind joined: `default` + `Default` + `audioinput`. The third
  // device repeats the first one's id and is dropped.
  expect((await request()).map(({ id }) => id)).toEqual(['defaultDefaultaudioinput', 'defaultDefaultaudiooutput']);
  expect(getUserMedia).not.toHaveBeenCalled();
});

test('hidden ids make one question, for the kinds that are there, and the devices are closed again', async () => {
  const { request, getUserMedia, stop } = createBrowser(HIDDEN);
  // Both calls find hidden ids before the question is answered, so the second waits for the first
  // one's question. Two lists of two devices make the four ids below.
  const lists = await Promise.all([request(), request()]);
  expect(lists.flat().map(({ deviceId }) => deviceId)).toEqual(Array(4).fill('default'));
  expect(getUserMedia.mock.calls).toEqual([[{ audio: true, video: false }]]);
  expect(stop).toHaveBeenCalledOnce();
});

test('who has refused gets the list without ids, and is not asked again', async () => {
  const { request, getUserMedia } = createBrowser(HIDDEN, { isRefusing: true });
  await request();
  // The kind was marked as asked before the refusal, so the second request has no kind left to ask
  // for and just lists again.
  expect((await request()).map(({ deviceId }) => deviceId)).toEqual(['', '']);
  expect(getUserMedia).toHaveBeenCalledOnce();
});

test('devices that were allowed for a while are asked for again', async () => {
  const { request, getUserMedia, forget } = createBrowser(HIDDEN);
  for (let round = 0; round < 2; round += 1) {
    expect((await request()).map(({ deviceId }) => deviceId)).toEqual(['default', 'default']);
    // Seeing an id in round one cleared the mark for audio. Without that, the second round would
    // ask nothing and return empty ids.
    forget();
  }
  expect(getUserMedia).toHaveBeenCalledTimes(2);
});

test('who has closed the question is asked again for the kind that they look for, and for no other', async () => {
  const { request, getUserMedia } = createBrowser([...HIDDEN, device('videoinput', '', '')], { isRefusing: true });
  // Asks for both kinds and marks them. Naming a kind bypasses its mark, while the third request
  // names none and stays silent: four requests, three questions.
  await request();
  await request([], 'audio');
  await request();
  await request([], 'video');
  expect(getUserMedia.mock.calls).toEqual([
    [{ audio: true, video: true }],
    [{ audio: true, video: false }],
    [{ audio: false, video: true }],
  ]);
});

test('a forbidden kind keeps nobody from being asked for the other, and has its own question once it is allowed', async () => {
  const permissions: Options['permissions'] = { camera: 'denied', microphone: 'denied' };
  const { request, getUserMedia } = createBrowser([...HIDDEN, device('videoinput', '', '')], {
    isRefusing: true,
    permissions,
  });
  await request();
  // A denied kind is left out before it is marked as asked, which is why each can still have its
  // question later.
  expect(getUserMedia).not.toHaveBeenCalled();
  permissions.microphone = 'prompt';
  await request();
  permissions.camera = 'prompt';
  await request();
  // Both kinds are marked by now, so this one adds no call.
  await request();
  expect(getUserMedia.mock.calls).toEqual([[{ audio: true, video: false }], [{ audio: false, video: true }]]);
});

test('a label that the browser no longer tells comes from the last list', async () => {
  const cached = await createBrowser(ALLOWED).request();
  const unlabelled = ALLOWED.map(({ kind, deviceId }) => device(kind, deviceId, ''));
  // The label is looked up by kind and deviceId. It is part of the id too, so equality also shows
  // that the ids survive the loss of the label.
  expect(await createBrowser(unlabelled).request(cached)).toEqual(cached);
});
