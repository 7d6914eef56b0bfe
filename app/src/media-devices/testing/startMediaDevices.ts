/*
 * Builds a complete media-devices store for one test and returns the handles to drive it.
 * `startMediaDevices` joins the store to a fake notificator, storages in memory and a lifecycle
 * that the test can change, then waits until there is a track to send. `call` and `hangUp` share
 * one owner symbol, so they act on the same connection. Cleanup is registered through
 * `onTestFinished`, so the helpers have to be called while a test runs.
 */
import { when } from 'mobx';
import { onTestFinished, vi } from 'vitest';

import { createFakeNotificator } from '@pelora/notifications';
import type { MediaDevicesPreferences } from '@pelora/sdk';

import { executeAction } from '../../shared';
import type { CallStreamRequest, StoredImage } from '../contracts';
import type { LifecycleState } from '../core/coreApi';
import { createMediaDevicesFromCore, type MediaDevicesInputs } from '../core/createMediaDevicesFromCore';
import type { ImageStorage } from '../images/BackgroundImageStorage';
import { DesktopCaptureRequester } from '../share/DesktopCaptureRequester';
import { colorOf } from './senses';

const NO_CALL = { audio: false, video: false, animateAvatar: false, preventSuspension: false };
const IN_CALL = { audio: true, video: true, animateAvatar: true, preventSuspension: true };

/** Two stores that are given the same one remember each other's choices. */
export function createPreferencesStorage(record?: MediaDevicesPreferences) {
  // The clone keeps later changes of the caller's object out of the record. `read` hands out the
  // stored object itself.
  return { read: () => record, write: (next: MediaDevicesPreferences) => void (record = structuredClone(next)) };
}

function createImageStorage(): ImageStorage {
  const files = new Map<string, StoredImage>();
  return {
    // An unknown name rejects with an error whose `name` is "NotFoundError"; the image's name
    // becomes its message.
    getImage: async (name) => files.get(name) ?? Promise.reject(new DOMException(name, 'NotFoundError')),
    saveImage: async (name, image) => void files.set(name, image),
    removeImage: async (name) => void files.delete(name),
  };
}

/** From now on `vi.advanceTimersByTime` can skip a wait. In between, time passes as usual. */
export function takeClock(): void {
  // Only timeouts are faked, so dates and intervals stay real. `shouldAdvanceTime` moves the fake
  // clock along with the real one; without it, code that awaits a timeout would hang until the
  // test advances the clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
}

/** The whole store with one connection that has no call, as soon as it could place one. It ends with the test. */
export async function startMediaDevices({
  isVisible = true,
  ...inputs
}: Partial<MediaDevicesInputs> & { isVisible?: boolean } = {}) {
  // `notifications` and `takeMessages` share this one array. Taking the messages empties it,
  // commands of other kinds included. A call ['a.b.show', { c: 'd' }] comes out as "b d".
  const { notificator, calls } = createFakeNotificator();
  const listeners = new Set<(state: LifecycleState) => void>();
  let lifecycle = { isSuspended: false, isVisible };
  // `inputs` is spread last, so a test can replace any of these defaults, even with an explicit
  // undefined.
  const store = createMediaDevicesFromCore({
    notificator,
    shouldNotifyDeviceChanges: true,
    screenShare: new DesktopCaptureRequester(),
    systemDevicesPreferences: createPreferencesStorage(),
    avatarStorage: createImageStorage(),
    videoBackgroundStorage: createImageStorage(),
    applicationLifecycle: {
      getState: () => lifecycle,
      subscribe(listener) {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
    },
    ...inputs,
  });
  // Registered before the wait below, so the store is destroyed even if that wait never ends.
  onTestFinished(() => store.destroy());
  const { state, executableActions: actions } = store;
  const owner = Symbol('connection');
  // A function, because the source and its track can change; calling it inside `when` also makes
  // the wait follow them.
  const sentTrack = () => state.mainStream.getSource().videoTrack;

  actions.updateMediaActivity.execute({ owner, demand: NO_CALL });
  // Any status but "requested" will do, so this alone doesn't prove that devices were found.
  await when(() => state.systemDevices.getStatus() !== 'requested' && sentTrack() !== undefined);

  return {
    store,
    state,
    actions,
    /** Every command that the notificator got. */
    notifications: calls,
    /** Takes the messages shown since the last time, each as its name and its values. */
    takeMessages: () =>
      calls
        .splice(0)
        .filter(([path]) => path.endsWith('.show'))
        .map(([path, values]) => [path.split('.').at(-2), ...Object.values(values ?? {})].join(' ')),
    setLifecycle(change: Partial<LifecycleState>) {
      // The new state is in place before the listeners run, so `getState` agrees with what they
      // are passed.
      lifecycle = { ...lifecycle, ...change };
      for (const listener of listeners) listener(lifecycle);
    },
    /** What a running call would send now. */
    sentTrack,
    sentColor: () => colorOf(sentTrack()),
    async call(request?: CallStreamRequest) {
      actions.updateMediaActivity.execute({ owner, demand: IN_CALL });
      // `owner` comes after the spread, so a request can't replace it and `hangUp` cancels the
      // right one.
      const stream = await executeAction(actions.requestMediaStreamForCall, { ...request, owner });
      return { stream, video: stream.getVideoTracks()[0]!, audio: stream.getAudioTracks()[0]! };
    },
    hangUp(): Promise<void> {
      actions.updateMediaActivity.execute({ owner, demand: NO_CALL });
      // Resolves when the cancelled request reports its end through `onFinally`, not as soon as
      // the demand is dropped.
      return new Promise((onFinally) => actions.requestMediaStreamForCall.cancel({ owner, onFinally }));
    },
  };
}
