/*
 * Keeps the two streams of a call, each in an observable slot with its own hidden flag, and one
 * flag for the announcement of the shared stream. Commands write them inside MobX actions, and the
 * getters of the frozen state read them live. Stream and announcement may come in either order,
 * since the shared stream shows only when both are there. The end of a call and `destroy` use the
 * same reset.
 */
import { observable, runInAction } from 'mobx';

import type { Observer } from '../../application/facade/kernelModules';
import { createChangeWatch } from '../createChangeWatch';

type RemoteStream = { mediaStream?: MediaStream; isHidden: boolean };
type RemoteStreams = { mainStream?: MediaStream; contentedStream?: MediaStream };

/**
 * Shallow, so a stream is held by reference and only its replacement is observed.
 */
const createStream = () => observable<RemoteStream>({ mediaStream: undefined, isHidden: false }, {}, { deep: false });

/** What the other side of the present call sends: its picture, and what it shares beside that. */
export function createRemoteMedia() {
  const main = createStream();
  const contented = createStream();
  /** The server says first that something will be shared, and takes it back before the stream ends. */
  const isContentedAvailable = observable.box(false);

  const setStream = (slot: RemoteStream, mediaStream: MediaStream | undefined) => {
    // The same stream again must not restart its picture.
    if (mediaStream?.id !== slot.mediaStream?.id) slot.mediaStream = mediaStream;
  };
  const toggle = (slot: RemoteStream) => () => runInAction(() => (slot.isHidden = !slot.isHidden));
  const setAvailable = (isAvailable: boolean) => () => runInAction(() => isContentedAvailable.set(isAvailable));
  const restoreState = () =>
    runInAction(() => {
      isContentedAvailable.set(false);
      // One action covers both slots and the announcement, so observers never see a half-cleared
      // call.
      for (const slot of [main, contented]) Object.assign(slot, { mediaStream: undefined, isHidden: false });
    });

  const commands = {
    // A stream left out clears its slot: `{ mainStream }` alone also takes the shared stream away.
    setMediaStreams: ({ mainStream, contentedStream }: RemoteStreams) =>
      runInAction(() => {
        setStream(main, mainStream);
        setStream(contented, contentedStream);
      }),
    toggleMainStream: toggle(main),
    toggleContentedStream: toggle(contented),
    setAvailableContentedStream: setAvailable(true),
    setNotAvailableContentedStream: setAvailable(false),
    restoreState,
  };
  const state = {
    get mainStream() {
      return main.mediaStream;
    },
    get contentedStream() {
      return isContentedAvailable.get() ? contented.mediaStream : undefined;
    },
    get isHiddenMainStream() {
      return main.isHidden;
    },
    get isHiddenContentedStream() {
      return contented.isHidden;
    },
    // Counts a shared stream even before it is announced, unlike `isExistContentedStream`.
    get isExistsMediaStreams() {
      return Boolean(main.mediaStream ?? contented.mediaStream);
    },
    get isAvailableContentedStream() {
      return isContentedAvailable.get();
    },
    get isNotAvailableContentedStream() {
      return !isContentedAvailable.get();
    },
    get isExistContentedStream() {
      return this.contentedStream !== undefined;
    },
  };
  return {
    state: Object.freeze(state),
    commands: Object.freeze(commands),
    /** Forgets everything when the call ends. */
    createObserver: (): Observer<() => boolean> => {
      // Made once per observer, outside the returned function, so that one observation after
      // another uses the same watch.
      const watch = createChangeWatch<boolean>();
      return (isCallInProgress, onError) =>
        watch(isCallInProgress, (isInProgress) => !isInProgress && restoreState(), onError);
    },
    destroy: restoreState,
  };
}
