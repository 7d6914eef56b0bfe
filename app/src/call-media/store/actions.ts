/*
 * Turns the coordinator's public actions into calls of its services. Each entry of the table takes
 * the context and yields an executable action: `actionOf` for the two immediate ones,
 * `asyncAction` for work that returns a promise or an abortable request. The framework's action
 * class gets its condition through `validator` and its work through `run`.
 */
import type { AbortableRequest } from '@pelora/async';
import { actionOf, AsyncExecutableAction, type ExecutableAction } from '@pelora/framework';
import { noop } from '@pelora/utils';

import type { CallMediaActions } from '../contracts';
import type { CoordinatorContext } from './context';

/**
 * Work may return either form; `run` below brings both to the abortable one.
 */
type Work<Parameters, Result> = (
  context: CoordinatorContext,
  parameters: Parameters,
) => AbortableRequest<Result> | Promise<Result>;
type Condition = (context: CoordinatorContext) => boolean;

class CoordinatorAction<Parameters, Result> extends AsyncExecutableAction<CoordinatorContext, Parameters, Result> {
  constructor(
    private readonly context: CoordinatorContext,
    private readonly work: Work<Parameters, Result>,
    isAllowed: Condition,
  ) {
    super(context);
    // The condition is evaluated on each `isValid` call, so it follows the current state and not
    // the state at creation.
    this.validator = { isValid: () => isAllowed(context) };
  }

  protected run(parameters: Parameters): AbortableRequest<Result> {
    const work = this.work(this.context, parameters);
    // A plain promise offers no way to stop it, so its `abort` does nothing and the work runs on
    // to its end.
    return 'abort' in work ? work : { promise: work, abort: noop };
  }
}

/**
 * Called in two steps: first with the work and its condition when the table is built, then with
 * the context of one coordinator. Without a condition the action is allowed at any time.
 */
const asyncAction =
  <Parameters = void, Result = void>(work: Work<Parameters, Result>, isAllowed: Condition = () => true) =>
  (context: CoordinatorContext): ExecutableAction<Parameters, Result> =>
    new CoordinatorAction(context, work, isAllowed);

/**
 * The mapped type demands one factory for each name in `CallMediaActions`, so a new public action
 * without an entry here is a type error.
 */
export const coordinatorActions: {
  [Name in keyof CallMediaActions]: (context: CoordinatorContext) => CallMediaActions[Name];
} = {
  muteCamera: actionOf(({ services }) => services.cameraControlsService.mute()),
  unmuteCamera: asyncAction(({ services }, wish) =>
    services.cameraControlsService.unmute(wish ? wish.connection : undefined),
  ),
  stopSecondCamera: asyncAction(({ services }) => services.secondCameraService.stop()),
  startSecondCamera: asyncAction(
    ({ services }) => services.secondCameraService.start(),
    ({ instance, dependencies }) =>
      instance.isRunning && dependencies.coreApi.mediaDevicesStore.state.secondCamera.hasPrepared(),
  ),
  answerIncomingCall: asyncAction(({ services }) => services.incomingCallService.answer({ isAutomatic: false })),
  autoAnswerIncomingCall: asyncAction(({ services }) => services.incomingCallService.answer({ isAutomatic: true })),
  callToServer: asyncAction(({ services }, order) => services.callStartService.call(order)),
  connectAndCallToServer: asyncAction(
    ({ services }, order) => services.callStartService.connectAndCall(order),
    ({ instance }) => !instance.isCallStartInProgress,
  ),
  hangUpCall: asyncAction(({ services }) => services.callStartService.hangUpCall()),
  cancelCallStart: actionOf(({ services }) => services.callStartService.cancelCallStart()),
  start: asyncAction(({ services }) => services.lifecycleService.start()),
  shutdown: asyncAction(({ services }) => services.lifecycleService.shutdown()),
};
