/*
 * Turns the session store and the inputs of the container into the props of the session view.
 * State goes out as getters and not as values, so an observer reads it while rendering and follows
 * its changes. Actions go out with their click and disabled check.
 */
import { PropsViewBuilder } from '@pelora/framework';

import type { RemoteBrowserKeys } from '../contracts';
import type { RemoteBrowserSessionStore } from './createRemoteBrowserSessionStore';

type Inputs = RemoteBrowserKeys & { store: RemoteBrowserSessionStore; getCurrentUrl: () => string };

export class RemoteBrowserSessionPresenter extends PropsViewBuilder<RemoteBrowserSessionStore> {
  constructor(private readonly inputs: Inputs) {
    super(inputs);
  }

  createPropsView() {
    const { state, executableActions } = this.store;
    const { actionsOrchestrator, actionsPriority, getCurrentUrl } = this.inputs;
    // Kept apart from `actions` because the interception field below needs both its check and its
    // click.
    const activate = this.parseExecutableActionToPropsView(executableActions.activateServerSideInterception);
    return {
      keys: { actionsOrchestrator, actionsPriority },
      hasLoading: state.hasLoading,
      hasSyncError: state.hasSyncError,
      hasReplacedByAnotherAdmin: state.hasReplacedByAnotherAdmin,
      getMediaStream: state.getMediaStream,
      actions: {
        navigateBack: this.parseExecutableActionToPropsView(executableActions.navigateBack),
        navigateForward: this.parseExecutableActionToPropsView(executableActions.navigateForward),
        navigateRefresh: this.parseExecutableActionToPropsView(executableActions.navigateRefresh),
        connect: this.parseExecutableActionToPropsView(executableActions.connect),
        mouseClick: this.parseExecutableActionToPropsView(executableActions.mouseClick),
        keyboardKeydown: this.parseExecutableActionToPropsView(executableActions.keyboardKeydown),
        keyboardKeyup: this.parseExecutableActionToPropsView(executableActions.keyboardKeyup),
      },
      fields: {
        interception: {
          value: state.hasActiveServerSideInterception,
          // Follows the guard of the activating action, so the switch is disabled while the
          // session is not synced.
          hasDisabled: () => activate.hasDisabled(),
          activate: () => activate.onClick(),
          // Goes to the state directly, past any guard, so the keys can be released in whatever
          // status the session is.
          deactivate: () => state.deactivateServerSideInterception(),
        },
        currentUrl: { value: getCurrentUrl },
      },
    };
  }
}

/**
 * Derived from the method, so a prop added there reaches the view's type by itself.
 */
export type SessionViewProps = ReturnType<RemoteBrowserSessionPresenter['createPropsView']>;
