/*
 * Builds a session store around the given signalling API and passes it, with the keys and the URL
 * getter, to the presenter. The session view then draws the props that come back.
 */
import { usePropsView } from '@pelora/framework';
import { useMemo } from 'react';

import type { RemoteBrowserSignalingApi } from '../../connection';
import type { RemoteBrowserKeys } from '../contracts';
import { createRemoteBrowserSessionStore } from './createRemoteBrowserSessionStore';
import { RemoteBrowserSessionPresenter } from './RemoteBrowserSessionPresenter';
import { RemoteBrowserSessionView } from './RemoteBrowserSessionView';
import { RemoteBrowserSignalingServerApi } from './RemoteBrowserSignalingServerApi';

export type RemoteBrowserSessionContainerProps = RemoteBrowserKeys & {
  getCurrentUrl: () => string;
  signalingApi: RemoteBrowserSignalingApi;
};

/** Connected to the selected session for as long as it is mounted. */
export function RemoteBrowserSessionContainer({ signalingApi, ...inputs }: RemoteBrowserSessionContainerProps) {
  // Only a change of `signalingApi` asks for another store; other renders keep the stream and
  // status already held.
  const store = useMemo(
    () => createRemoteBrowserSessionStore(new RemoteBrowserSignalingServerApi(signalingApi)),
    [signalingApi],
  );
  return <RemoteBrowserSessionView {...usePropsView(RemoteBrowserSessionPresenter, { store, ...inputs })} />;
}
