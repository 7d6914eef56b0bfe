/*
 * Describes the one object through which the coordinator's parts reach its state, its port and
 * each other. The imports are types only and vanish at run time, so the services can depend on the
 * context without a circular load of modules.
 */
import type { Instance } from 'mobx-state-tree';

import type { CallStartService } from '../calls/CallStartService';
import type { IncomingCallService } from '../calls/IncomingCallService';
import type { CallControlsService } from '../controls/CallControlsService';
import type { CameraControlsService } from '../controls/CameraControlsService';
import type { MediaSessionService } from '../controls/MediaSessionService';
import type { MicrophoneHotkeysService } from '../controls/MicrophoneHotkeysService';
import type { CallMediaCoordinatorPort } from '../ports';
import type { SecondCameraService } from '../second-camera/SecondCameraService';
import type { MainStreamService } from '../streams/MainStreamService';
import type { MediaDemandService } from '../streams/MediaDemandService';
import type { CallMediaCoordinatorState } from './CallMediaCoordinatorState';
import type { LifecycleService } from './LifecycleService';

/**
 * The keys are the names by which parts find each other, as in `services.lifecycleService`. The
 * factory table in `createCallMediaCoordinator` is typed by these keys, so a service added here
 * needs its factory there.
 */
export interface CoordinatorServices {
  cameraControlsService: CameraControlsService;
  secondCameraService: SecondCameraService;
  callControlsService: CallControlsService;
  callStartService: CallStartService;
  incomingCallService: IncomingCallService;
  lifecycleService: LifecycleService;
  mainStreamService: MainStreamService;
  mediaDemandService: MediaDemandService;
  mediaSessionService: MediaSessionService;
  microphoneHotkeysService: MicrophoneHotkeysService;
}

/** What every service, action and reaction of the coordinator works with. */
export interface CoordinatorContext {
  instance: Instance<typeof CallMediaCoordinatorState>;
  /**
   * This is the normalized port, so its readers needn't deal with bindings.
   */
  dependencies: { coreApi: CallMediaCoordinatorPort };
  services: CoordinatorServices;
}
