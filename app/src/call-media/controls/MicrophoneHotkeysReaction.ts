/*
 * Decides under which conditions the microphone shortcuts are bound, and leaves the binding itself
 * to microphoneHotkeysService. Space needs an active control state and a real microphone, Alt+A
 * the real microphone alone. While Space is bound, the profile chooses between the user's and the
 * interpreter's actions, and the choice can change during the call.
 */
import { togglePredicateReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';

import { CoordinatorReaction } from '../store/CoordinatorReaction';
import { endAll, whileTrue } from '../store/watching';

/** With a real microphone Alt+A always works, and Space in a call. */
export class MicrophoneHotkeysReaction extends CoordinatorReaction {
  private hasConnectedBefore = false;

  protected connect(): () => void {
    const { keyboardShortcuts, profile } = this.coreApi;
    if (!keyboardShortcuts || !profile) {
      this.debug('skip hotkeys: missing keyboard shortcuts, call control or media profile');
      return noop;
    }
    const { microphoneHotkeysService: hotkeys } = this.services;
    // On the first connection a condition for Space that already holds doesn't bind the key; it
    // has to turn true anew. Later connections bind at once.
    const fireImmediately = this.hasConnectedBefore;
    this.hasConnectedBefore = true;
    // Has to come before the watchers, which may fire at once and need the bindings that start
    // makes.
    hotkeys.start();
    return endAll(
      whileTrue(
        () => this.isSpaceAvailable(),
        () => this.bindSpace(profile.hasInterpretedCall),
        { fireImmediately },
      ),
      togglePredicateReaction(
        () => this.isRealMic(),
        () => hotkeys.subscribeAltA(),
        () => hotkeys.unsubscribeAltA(),
        { fireImmediately: true },
      ),
      () => hotkeys.stop(),
    );
  }

  private bindSpace(hasInterpretedCall: () => boolean): () => void {
    const { microphoneHotkeysService: hotkeys } = this.services;
    return endAll(
      togglePredicateReaction(
        hasInterpretedCall,
        () => hotkeys.activateInterpreterSpaceActions(),
        () => hotkeys.activateUserSpaceActions(),
        { fireImmediately: true },
      ),
      () => hotkeys.unsubscribeSpace(),
    );
  }

  private isSpaceAvailable(): boolean {
    return this.services.callControlsService.hasActiveControlState() && this.isRealMic();
  }

  private isRealMic(): boolean {
    return !this.media.systemDevices.getUserMediaSettings().isFakeMic;
  }
}
