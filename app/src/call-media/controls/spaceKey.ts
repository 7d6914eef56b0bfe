import type { KeyboardActionsOrchestrator } from '@pelora/sdk';
import { hasInteractiveActiveElement } from '@pelora/utils';

import type { MicrophoneSwitch } from '../ports';

/** What Space does to the microphone while it is held. */
export abstract class SpaceKeyActions {
  private isKeyDown = false;

  constructor(
    protected readonly microphone: MicrophoneSwitch,
    protected readonly isMuted: () => boolean,
  ) {}

  keyDown(event: KeyboardEvent): void {
    // A held key repeats, which must not undo a moderator's mute.
    if (this.isKeyDown || hasInteractiveActiveElement() || !this.canHold()) return;
    event.stopPropagation();
    event.preventDefault();
    this.isKeyDown = true;
    this.hold();
  }

  keyUp(): void {
    if (!this.isKeyDown) return;
    this.isKeyDown = false;
    this.release();
  }

  protected abstract canHold(): boolean;
  protected abstract hold(): void;
  protected abstract release(): void;
}

/** Push to talk. */
export class UserSpaceActions extends SpaceKeyActions {
  protected canHold = () => this.isMuted();
  protected hold = () => this.microphone.unmuteMic();
  protected release = () => this.microphone.muteMic();
}

/** Push to mute: an interpreter speaks all the time. */
export class InterpreterSpaceActions extends SpaceKeyActions {
  protected canHold = () => !this.isMuted();
  protected hold = () => this.microphone.muteMic();
  protected release = () => this.microphone.unmuteMic();
}

export class SpaceActionsBinder {
  private actions?: SpaceKeyActions;
  private isReleaseBound = false;

  constructor(private readonly orchestrator: KeyboardActionsOrchestrator) {}

  assignKeys(actions: SpaceKeyActions): void {
    this.unsubscribe();
    this.actions = actions;
    this.orchestrator.setSpaceDownNextAction(this.handlePress);
  }

  /** Counts as the key's release, or a call that ends while it is held would leave the microphone open. */
  unsubscribe(): void {
    this.orchestrator.unsetSpaceDownNextAction(this.handlePress);
    this.handleRelease();
  }

  dispose(): void {
    this.unsubscribe();
    this.actions = undefined;
  }

  private readonly handlePress = (event: KeyboardEvent): void => {
    this.actions?.keyDown(event);
    if (this.isReleaseBound) return;
    this.isReleaseBound = true;
    this.orchestrator.setSpaceUpNextAction(this.handleRelease);
    // A window without the focus never hears of the release.
    window.addEventListener('blur', this.handleRelease);
  };

  private readonly handleRelease = (): void => {
    if (!this.isReleaseBound) return;
    this.isReleaseBound = false;
    this.orchestrator.unsetSpaceUpNextAction(this.handleRelease);
    window.removeEventListener('blur', this.handleRelease);
    this.actions?.keyUp();
  };
}
