/*
 * Assembles the coordinator from its state, services, actions and reactions, and hands out only
 * the store's public API. The parts share one context, through which a reaction reaches the
 * service that does its work. Creating the coordinator doesn't start it: `isRunning` is false
 * until the `start` action has gone through `LifecycleService`, and reactions built on
 * `CoordinatorReaction` connect only then.
 */
import { Store } from '@pelora/framework';

import { AutoAnswerMicrophoneRestoreReaction } from '../calls/AutoAnswerMicrophoneRestoreReaction';
import { CallStartService } from '../calls/CallStartService';
import { IncomingCallService } from '../calls/IncomingCallService';
import type { CallMediaCoordinator } from '../contracts';
import { CallControlsService } from '../controls/CallControlsService';
import { CameraControlsService } from '../controls/CameraControlsService';
import { InterpreterMicrophoneReaction } from '../controls/InterpreterMicrophoneReaction';
import { MediaSessionReaction } from '../controls/MediaSessionReaction';
import { MediaSessionService } from '../controls/MediaSessionService';
import { MicrophoneHotkeysReaction } from '../controls/MicrophoneHotkeysReaction';
import { MicrophoneHotkeysService } from '../controls/MicrophoneHotkeysService';
import type { CallMediaCoordinatorCoreApi, CallMediaCoordinatorPort } from '../ports';
import {
  SecondCameraAutoShareReaction,
  SecondCameraPresentationReaction,
  ShareMediaReadinessReaction,
} from '../second-camera/reactions';
import { SecondCameraService } from '../second-camera/SecondCameraService';
import { MainStreamReaction, MainStreamService } from '../streams/MainStreamService';
import { MediaDemandReaction, MediaDemandService } from '../streams/MediaDemandService';
import { coordinatorActions } from './actions';
import { normalizeCoordinatorPort } from './bindings';
import { CallMediaCoordinatorState } from './CallMediaCoordinatorState';
import type { CoordinatorContext, CoordinatorServices } from './context';
import { LifecycleService } from './LifecycleService';

/**
 * The mapped type ties each name to its class, so a missing or mismatched entry is a type error.
 * Factories take the whole context because services call one another: `LifecycleService`, for
 * instance, starts and stops the call and camera controls.
 */
const services: { [Name in keyof CoordinatorServices]: (context: CoordinatorContext) => CoordinatorServices[Name] } = {
  cameraControlsService: (context) => new CameraControlsService(context),
  secondCameraService: (context) => new SecondCameraService(context),
  callControlsService: (context) => new CallControlsService(context),
  callStartService: (context) => new CallStartService(context),
  incomingCallService: (context) => new IncomingCallService(context),
  // Its `start` and `shutdown` are reached from outside through the actions of the same names.
  lifecycleService: (context) => new LifecycleService(context),
  mainStreamService: (context) => new MainStreamService(context),
  mediaDemandService: (context) => new MediaDemandService(context),
  mediaSessionService: (context) => new MediaSessionService(context),
  microphoneHotkeysService: (context) => new MicrophoneHotkeysService(context),
};

/**
 * Accepts bindings or a finished port. Bindings with no incoming connection, or with two
 * presentation connections, throw here, before the store is constructed. Repeated connections, or
 * ones outside the list, are found only by `validateBindings` at the first start.
 */
export function createCallMediaCoordinator({
  coreApi,
}: {
  coreApi: CallMediaCoordinatorCoreApi | CallMediaCoordinatorPort;
}): CallMediaCoordinator {
  // The state comes from a function that creates a new instance, so two coordinators don't share
  // their flags.
  return new Store(() => CallMediaCoordinatorState.create(), {
    dependencies: { coreApi: normalizeCoordinatorPort(coreApi) },
    services,
    executableActionFactories: coordinatorActions,
    reactions: [
      (context) => new ShareMediaReadinessReaction(context),
      (context) => new SecondCameraPresentationReaction(context),
      (context) => new SecondCameraAutoShareReaction(context),
      (context) => new MediaDemandReaction(context),
      (context) => new MainStreamReaction(context),
      (context) => new MicrophoneHotkeysReaction(context),
      (context) => new MediaSessionReaction(context),
      (context) => new InterpreterMicrophoneReaction(context),
      (context) => new AutoAnswerMicrophoneRestoreReaction(context),
    ],
    // Exposes the two flags as functions and keeps the instance, with its actions, inside. Each
    // call reads the current value, so a mobx reaction that calls one of them also follows its
    // changes.
    instanceToPublicAPI: (instance) => ({
      hasStarted: () => instance.isRunning,
      hasCallStartInProgress: () => instance.isCallStartInProgress,
    }),
  }).getPublicAPI();
}
