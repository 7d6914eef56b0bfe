/*
 * Builds the coordinator that ties calls to the media devices, and gives the parts that answer a
 * call, start the coordinator and shut it down. `createCoordinator` also puts it into a reference,
 * through which code that is wired earlier can reach it. Its actions go through `runCallAction`,
 * both for answering and in the shutdown hook.
 */
import { createDebugLogger } from '@pelora/features';

import { createCallMediaCoordinatorFromCore, type CallMediaCoordinator } from '../../call-media';
import { hasInterpretedCall } from '../../in-call';
import { runCallAction } from '../../shared';
import type { Needs } from '../parts';
import { register } from '../Reference';

declare module '../parts' {
  interface Parts {
    callMediaCoordinatorStore: CallMediaCoordinator;
    /** Like the next one, it rejects with a cancel error when the answer is given up. */
    answerIncomingCall: () => Promise<unknown>;
    answerAndMaybeMuteMicrophone: () => Promise<unknown>;
  }
}

const debug = createDebugLogger('desktop: coordinator');

export function createCoordinator(
  parts: Needs<
    | 'constructOwned'
    | 'callMediaCoordinatorReference'
    | 'mediaDevicesStore'
    | 'userConnectionStateStore'
    | 'sessionConnectionStateStore'
    | 'notificator'
    | 'appSettingsState'
    | 'appStateCommands'
    | 'profileStore'
    | 'actionsOrchestrator'
    | 'signalizatorCancelGroupCall'
  >,
): Needs<'callMediaCoordinatorStore' | 'answerIncomingCall' | 'answerAndMaybeMuteMicrophone'> {
  // What both bindings share. They differ in two flags: only the user connection has `incoming`
  // set, and only the session connection has `temporaryForCall`.
  const common = { hangUp: true, mainStream: true, presentation: false };
  const create = () =>
    createCallMediaCoordinatorFromCore({
      mediaDevicesStore: parts.mediaDevicesStore,
      bindings: [
        { ...common, connection: parts.userConnectionStateStore, incoming: true, temporaryForCall: false },
        { ...common, connection: parts.sessionConnectionStateStore, incoming: false, temporaryForCall: true },
      ],
      notificator: parts.notificator,
      autoAnswerSettingsStore: parts.appSettingsState,
      screenFull: {
        // Full screen is an extra: a refusal is logged and doesn't disturb the call that asked for
        // it.
        activate: () =>
          void parts.appStateCommands.activateFullscreen().catch(debug.resolveDebugByMessage('activateFullscreen')),
      },
      profile: {
        // Both questions are functions, since the profile can change while the coordinator lives.
        hasInterpreter: () => parts.profileStore.state.data.isInterpreter,
        hasInterpretedCall: () => hasInterpretedCall(parts),
      },
      actionsOrchestrator: parts.actionsOrchestrator,
      cancelGroupCall: () => parts.signalizatorCancelGroupCall.offerRequest(),
    });
  // The registration happens inside the creation, so the reference is filled as soon as there is a
  // coordinator, and `constructOwned` ties that same object to the page's root.
  const coordinator = parts.constructOwned(() => register(parts.callMediaCoordinatorReference, create()));
  const { answerIncomingCall, autoAnswerIncomingCall } = coordinator.executableActions;
  return {
    callMediaCoordinatorStore: coordinator,
    // The two answers differ only in the action that they run; `answerAndMaybeMuteMicrophone`
    // takes the one that also serves automatic answering.
    answerIncomingCall: () => runCallAction(answerIncomingCall),
    answerAndMaybeMuteMicrophone: () => runCallAction(autoAnswerIncomingCall),
  };
}

export function shutDownCoordinator({
  addShutdownHook,
  callMediaCoordinatorStore,
}: Needs<'addShutdownHook' | 'callMediaCoordinatorStore'>): void {
  // The hook returns the promise, so whoever runs the hooks can wait for the coordinator's end.
  addShutdownHook(() => runCallAction(callMediaCoordinatorStore.executableActions.shutdown));
}

/** The page goes on without it: the first call tries again. */
export function startCoordinator({
  ensureCallMediaCoordinatorStarted,
}: Needs<'ensureCallMediaCoordinatorStarted'>): void {
  // The rejection must be caught here, because nobody awaits this start; otherwise it would
  // surface as an unhandled one.
  ensureCallMediaCoordinatorStarted().catch(debug.resolveDebugByMessage('failed to start'));
}
