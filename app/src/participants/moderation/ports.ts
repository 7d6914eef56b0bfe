/*
 * Fits the moderation module to the page on two sides: what it reads and what it commands.
 * Observable getters become subscriptions through a MobX reaction, and the rest of the sources
 * passes through as it is. The commands are renamed, and those for groups are lifted out of their
 * nested object.
 */
import { reaction } from 'mobx';

import type { PurgatoryParticipant } from '../contracts';
import type { ParticipantsActions } from '../polling/createParticipantsActions';
import type { ModerationParticipantSnapshot } from './ModerationParticipant';

/** The getters are observable. */
export type ModerationTabSources = {
  getParticipants: () => readonly ModerationParticipantSnapshot[];
  getPurgatoryParticipants: () => readonly PurgatoryParticipant[];
  hasEnabledStream: () => boolean;
  hasAvailableOpenRemoteBrowser: () => boolean;
  openRemoteBrowser: (number: string) => void;
  hasAvailableChangeWatermark: () => boolean;
  openChangeWatermark: (number: string) => void;
};

/**
 * The reaction tracks whatever observables `read` touches and calls the listener when the returned
 * value differs from the last one. Its disposer is the returned function; until that is called,
 * the subscription lives on.
 */
const resolveSubscription =
  <Value>(read: () => Value) =>
  (listener: (value: Value) => void): (() => void) =>
    reaction(read, (value) => listener(value), { fireImmediately: true });

/** How the moderation module reaches the page. Each `onChange…` tells at once, and returns its end. */
export function createModerationTabCoreApi(sources: ModerationTabSources) {
  // The three getters are taken out here, so the module gets them as subscriptions alone.
  const { getParticipants, getPurgatoryParticipants, hasEnabledStream, ...passedOn } = sources;
  return {
    ...passedOn,
    onChangeParticipants: resolveSubscription(getParticipants),
    onChangePurgatoryParticipants: resolveSubscription(getPurgatoryParticipants),
    onChangeEnabledStream: resolveSubscription(hasEnabledStream),
  };
}

/**
 * The module gets the commands, without the two members named here.
 */
export type ModerationActions = Omit<
  ParticipantsActions,
  'getParticipantsFromWorker' | 'disposeParticipantsFromWorker'
>;

/** The commands, under the names that the moderation module gives them. */
export function createModerationTabServerApi({ disableMic, enableMic, groupActions, ...actions }: ModerationActions) {
  // Commands for one participant keep their names, apart from the microphone pair. Group commands
  // gain "All", so `groupActions.call` becomes `callAll` and can't collide with a command for one.
  return {
    ...actions,
    disableMicrophone: disableMic,
    enableMicrophone: enableMic,
    callAll: groupActions.call,
    disableMicrophoneAll: groupActions.disableMics,
    enableMicrophoneAll: groupActions.enableMics,
    confirmRequestWordAll: groupActions.confirmRequestWord,
    rejectRequestWordAll: groupActions.rejectRequestWord,
    moveToParticipantsAll: groupActions.moveToParticipants,
    moveToSpectatorsAll: groupActions.moveToSpectators,
  };
}

/**
 * Taken from the function's result, so a changed member shows up in this type by itself.
 */
export type ModerationTabCoreApi = ReturnType<typeof createModerationTabCoreApi>;
export type ModerationTabServerApi = ReturnType<typeof createModerationTabServerApi>;
export type ModerationDependencies = { coreApi: ModerationTabCoreApi; serverApi: ModerationTabServerApi };
