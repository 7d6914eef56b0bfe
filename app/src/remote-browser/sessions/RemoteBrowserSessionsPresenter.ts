/*
 * Links the sessions store to the modal and to the signalling API. It keeps the signalling pointed
 * at the selected session, binds the session component to its inputs and exposes the state for the
 * view.
 */
import { FeatureComposition } from '@pelora/framework';
import { reaction } from 'mobx';
import type { FunctionComponent } from 'react';

import type { RemoteBrowserSignalingApi } from '../ports';
import type { RemoteBrowserSessionContainerProps } from '../session/RemoteBrowserSessionContainer';
import type { RemoteBrowserSessionsStore } from './createRemoteBrowserSessionsStore';

type Features = { session: { Component: FunctionComponent<RemoteBrowserSessionContainerProps> } };

export class RemoteBrowserSessionsPresenter extends FeatureComposition<RemoteBrowserSessionsStore, Features> {
  constructor(
    parts: { store: RemoteBrowserSessionsStore; features: Features },
    private readonly signalingApi: RemoteBrowserSignalingApi,
  ) {
    super(parts);
  }

  /** The signalling points at a session before that session is drawn. */
  override init(): () => void {
    const release = super.init();
    // Watches the id and not the entry, so a refreshed list with the same selection causes no
    // update. Firing at once covers a session selected before `init`.
    const stopFollowing = reaction(
      () => this.#getSelected()?.sessionId,
      (sessionId) => {
        // With nothing selected, no update is sent and the signalling keeps its last session.
        if (sessionId !== undefined) this.signalingApi.update(sessionId);
      },
      { fireImmediately: true },
    );
    return () => {
      stopFollowing();
      release();
    };
  }

  createComposition() {
    // Looks up the selection at each call, so it follows later changes. It throws without one,
    // which the modal avoids by drawing `Session` only for a selected session.
    const getCurrentUrl = () => {
      const session = this.#getSelected();
      if (!session) throw new Error('Remote browser session is not selected');
      return session.initialUrl;
    };
    const preset = { getCurrentUrl, signalingApi: this.signalingApi };
    return { Session: this.createFeatureWrapper(this.features.session.Component, preset) };
  }

  createPropsView() {
    const { state } = this.store;
    return {
      hasLoader: state.hasInitialLoading,
      hasNoContent: state.hasEmptySessions,
      hasSyncError: state.hasSyncError,
      handleClose: state.handleClose,
      // Joins the field with the list, so the select gets its value, setter and options from one
      // object.
      getSessionField: () => ({ ...state.getSessionField(), getOptions: state.getSessions }),
    };
  }

  #getSelected() {
    return this.store.state.getSessionField().getValue();
  }
}
