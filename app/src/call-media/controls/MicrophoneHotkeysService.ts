/*
 * Holds the key handlers that MicrophoneHotkeysReaction switches on and off. A start builds both
 * sets of Space actions and the binder that carries one set at a time; before it, and after stop,
 * the Space methods have no effect on the keys. Alt+A goes straight to the orchestrator and needs
 * no bindings.
 */
import { createDebugLogger } from '@pelora/features';

import { CoordinatorService } from '../store/CoordinatorService';
import { InterpreterSpaceActions, SpaceActionsBinder, UserSpaceActions } from './spaceKey';

const log = createDebugLogger('MediaDevices: MicrophoneHotkeysService');

/** Binds Space and Alt+A to the microphone. */
export class MicrophoneHotkeysService extends CoordinatorService {
  private bindings?: {
    userActions: UserSpaceActions;
    interpreterActions: InterpreterSpaceActions;
    spaceActions: SpaceActionsBinder;
  };

  start(): void {
    // A second start first releases the old binder, or its handlers would stay with the
    // orchestrator.
    this.stop();
    const { keyboardShortcuts } = this.coreApi;
    if (!keyboardShortcuts) return;
    this.bindings = {
      userActions: new UserSpaceActions(keyboardShortcuts, this.isMuted),
      interpreterActions: new InterpreterSpaceActions(keyboardShortcuts, this.isMuted),
      spaceActions: new SpaceActionsBinder(keyboardShortcuts.actionsOrchestrator),
    };
  }

  stop(): void {
    // Disposing counts as letting go of a held Space: a user who is talking through it is muted
    // again.
    this.bindings?.spaceActions.dispose();
    this.bindings = undefined;
    this.unsubscribeAltA();
  }

  activateUserSpaceActions(): void {
    log('use user space actions');
    this.bindings?.spaceActions.assignKeys(this.bindings.userActions);
  }

  activateInterpreterSpaceActions(): void {
    log('use interpreter space actions');
    // The binder lets go of the former set first: if Space is held to talk, the microphone is
    // muted before push to mute takes over.
    this.bindings?.spaceActions.assignKeys(this.bindings.interpreterActions);
  }

  unsubscribeSpace(): void {
    this.bindings?.spaceActions.unsubscribe();
  }

  subscribeAltA(): void {
    this.coreApi.keyboardShortcuts?.actionsOrchestrator.setKeyAltAUpNextAction(this.toggleMicrophone);
  }

  unsubscribeAltA(): void {
    this.coreApi.keyboardShortcuts?.actionsOrchestrator.unsetKeyAltAUpNextAction(this.toggleMicrophone);
  }

  override dispose(): void {
    this.stop();
  }

  private readonly isMuted = (): boolean => this.media.systemDevices.getUserMediaSettings().isMutedAudio;

  /**
   * One function for the instance's lifetime, so that unsubscribeAltA hands over the same one that
   * was set.
   */
  private readonly toggleMicrophone = (): void => {
    const isMutedAudio = this.isMuted();
    log('toggle microphone by Alt+A', { isMutedAudio });
    if (isMutedAudio) this.coreApi.keyboardShortcuts?.unmuteMic();
    else this.coreApi.keyboardShortcuts?.muteMic();
  };
}
