/*
 * Follows a call through its stages and applies the server's media commands in it. Entering a
 * conference subscribes to the commands; each one gets an id for its device, and later answers
 * from the user or the server pass a guard that compares that id. A second strand watches the
 * media state and has it sent to the server. Leaving a stage runs one shared release, which
 * retires the ids before it aborts what is pending.
 */
import type { AbortableRequest } from '@pelora/async';
import { OperationRelevance, ReactionDisposers, reactOnTrue, watchReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';
import type { SipConnectorFacade } from '@pelora/voxlane';

import { runCleanup } from '../../failures';
import type { ConnectionStateCoreApi, MediaDevice } from '../../ports';
import { createServerMediaCommandsSubscriber } from './createServerMediaCommandsSubscriber';
import type { MediaStateSender } from './MediaStateSender';
import { resolveProcessServerCommands, type ServerCommandName } from './resolveProcessServerCommands';

type Ports = Pick<ConnectionStateCoreApi, 'userMedia' | 'appSettings' | 'mediaNotifications'>;
type Inputs = Ports & {
  facade: SipConnectorFacade;
  mediaStateSender: MediaStateSender;
  hasAudioCallType: () => boolean;
};

/** For the time of a call: obeys the server's commands for camera and microphone, and keeps it told of the microphone. */
export class CallUserMediaService {
  /**
   * While false, commands are ignored and `stop` does nothing, so a repeated stop lifts nothing
   * twice.
   */
  private active = false;
  private disposed = false;
  /**
   * Counted apart, so a new microphone command leaves a pending camera command current.
   */
  private readonly commandRelevance = { camera: new OperationRelevance(), microphone: new OperationRelevance() };
  private readonly confirmations = new Map<MediaDevice, AbortableRequest<unknown>>();
  /** The camera command that waits for the server's permission. */
  private cameraPermission: number | undefined;
  private readonly stateSync = new ReactionDisposers();
  private readonly serverCommands = createServerMediaCommandsSubscriber({
    facade: this.inputs.facade,
    runCommand: (device, name) => this.processCommand(device, name),
  });

  constructor(private readonly inputs: Inputs) {}

  static resolvePorts({ userMedia, appSettings, mediaNotifications }: Partial<Ports>): Ports {
    if (userMedia && appSettings && mediaNotifications) return { userMedia, appSettings, mediaNotifications };
    throw new Error('Call UserMedia requires coreApi.userMedia, appSettings and mediaNotifications');
  }

  onBeforeProgressCall(): void {
    if (this.disposed) return;
    // Runs before `active` is set, so that what an earlier call left behind is lifted.
    this.stop();
    this.active = true;
    this.inputs.mediaNotifications.hideCallConfirmations();
  }

  onEnterConference({ isSuccessProgressCall }: { isSuccessProgressCall: boolean }): void {
    if (this.disposed) return;
    // Releases without `stop`: a mute that the server has imposed stays when the call moves to
    // another room, while open questions are dropped.
    this.releaseSubscription();
    this.active = true;
    this.serverCommands.subscribe();
    if (isSuccessProgressCall) this.startStateSync();
  }

  onSuccessProgressCall({ isPurgatory }: { isPurgatory: boolean }): void {
    if (this.disposed || isPurgatory) return;
    this.active = true;
    this.startStateSync();
  }

  /** Takes no commands there. The call goes on, and a camera that is refused in it must be free at its end. */
  onEnterPurgatory(): void {
    this.stop();
    this.active = !this.disposed;
  }

  /** No block or mute of the server outlives the call. */
  stop(): void {
    if (!this.active) return;
    this.active = false;
    const { userMedia } = this.inputs;
    // Ids are retired before the block is lifted; otherwise a late refusal could block the camera
    // after the call.
    this.releaseSubscription();
    runCleanup(
      userMedia.unsetServerControl,
      userMedia.unmuteVideoFromServer,
      userMedia.unmuteAudioFromServer,
      userMedia.unblockVideoByServer,
    );
  }

  dispose(): void {
    this.disposed = true;
    this.stop();
  }

  private releaseSubscription(): void {
    // Must come before the aborts below: an aborted question may reject, and with its id still
    // current that would go to the server as the user's refusal.
    this.commandRelevance.camera.cancelOperations();
    this.commandRelevance.microphone.cancelOperations();
    runCleanup(
      () => this.stateSync.unsubscribe(),
      this.serverCommands.unsubscribe,
      () => this.cancelConfirmation('camera'),
      () => this.cancelConfirmation('microphone'),
      () => this.dropCameraPermission(),
      () => this.inputs.mediaNotifications.hideMediaNotifications(),
    );
  }

  /** The camera's state travels with its track instead. Where that is held back already, turning the camera off changes none. */
  private startStateSync(): void {
    const { userMedia, facade, mediaStateSender } = this.inputs;
    const send = () => mediaStateSender.send();
    // Picks only the two microphone fields, so that the shallow comparison stays equal when just
    // the camera changes.
    const readMicrophone = () => {
      const { isFakeMic, isMutedAudio } = userMedia.getMediaState();
      return { isFakeMic, isMutedAudio };
    };
    // Both entering a conference and a successful progress can start the sync; the old watchers go
    // first, or each change would be sent twice.
    this.stateSync.unsubscribe();
    const hasCameraOff = () => userMedia.getMediaState().isMutedVideo;
    this.stateSync.addDisposer(watchReaction(readMicrophone, send, { compare: 'shallow' }));
    this.stateSync.addDisposer(reactOnTrue(hasCameraOff, () => mediaStateSender.sendIfChanged()));
    // Sent even when unchanged: after a restored connection, a comparison with what was last told
    // would send nothing.
    this.stateSync.addDisposer(facade.on('auto-connect:signaling-restored', send));
    this.stateSync.addDisposer(facade.on('connection:connected', send));
    mediaStateSender.sendIfChanged();
  }

  private processCommand(device: MediaDevice, name: ServerCommandName): void {
    if (!this.active) return;
    const { userMedia, appSettings, mediaNotifications, facade, hasAudioCallType } = this.inputs;
    const relevance = this.commandRelevance[device];
    // Taken before the old question is cancelled, so that its rejection finds a newer id. With
    // command 1 asking and command 2 arriving, the guard of 1 skips both the unmute and the
    // refusal.
    const commandId = relevance.startOperation();
    this.cancelConfirmation(device);
    if (device === 'camera') this.dropCameraPermission();
    const guard = (step: () => void) => {
      if (relevance.hasCurrent(commandId)) step();
    };
    const sendRefusal = device === 'camera' ? facade.sendRefusalToTurnOnCam : facade.sendRefusalToTurnOnMic;
    resolveProcessServerCommands({
      userMedia,
      appSettings,
      device,
      guard,
      hasAudioCallType,
      cameraPermission: () => this.requestCameraPermission(commandId, guard),
      confirmEnable: () => this.confirmEnable(device),
      sendRefusal: () => void sendRefusal().catch(noop),
      showEnabled: () => mediaNotifications.showEnabled(device),
      showDisabled: () => mediaNotifications.showDisabled(device),
    })[name]();
  }

  private async confirmEnable(device: MediaDevice): Promise<void> {
    const confirmation = this.inputs.mediaNotifications.confirmEnable(device);
    this.confirmations.set(device, confirmation);
    try {
      await confirmation.promise;
    } finally {
      // By now a newer command may have put its own question here, which must stay cancellable.
      if (this.confirmations.get(device) === confirmation) this.confirmations.delete(device);
    }
  }

  private cancelConfirmation(device: MediaDevice): void {
    const confirmation = this.confirmations.get(device);
    this.confirmations.delete(device);
    confirmation?.abort();
  }

  /**
   * Resolves on a refusal as well, after the camera is blocked. The guards keep an outdated answer
   * from changing the block.
   */
  private async requestCameraPermission(commandId: number, guard: (step: () => void) => void): Promise<void> {
    const { userMedia, facade, mediaNotifications } = this.inputs;
    this.cameraPermission = commandId;
    userMedia.startRequestStatusPermission();
    try {
      await facade.askPermissionToEnableCam();
      guard(userMedia.unblockVideoByServer);
    } catch {
      guard(userMedia.blockVideoByServer);
      guard(() => mediaNotifications.showCameraPermissionDenied());
    } finally {
      // A newer command has ended this wait already and may have its own running.
      if (this.cameraPermission === commandId) this.dropCameraPermission();
    }
  }

  private dropCameraPermission(): void {
    // Makes one stop for each wait, whether the answer, a newer command or the call's end comes
    // first.
    if (this.cameraPermission === undefined) return;
    this.cameraPermission = undefined;
    this.inputs.userMedia.stopRequestStatusPermission();
  }
}
