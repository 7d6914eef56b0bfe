/*
 * Holds the latest open request and shows the late-loaded dialog while there is one. The
 * participant number of the request goes down as userNumber; closing the dialog clears the
 * request.
 */
import { reaction } from 'mobx';
import { useCallback, useEffect, useState } from 'react';

import { createLateView, type RemoteBrowserRequest } from '../shared';
import type { RemoteBrowserKeys, RemoteBrowserSources } from './contracts';
import type { RemoteBrowserDialogProps } from './RemoteBrowserDialog';

const LateDialog = createLateView<RemoteBrowserDialogProps>(async () => (await import('./late')).RemoteBrowserDialog, {
  fetch: 'first-use',
});

type Props = RemoteBrowserSources &
  RemoteBrowserKeys & { subscribeOpenRemoteBrowser: (listener: (request: RemoteBrowserRequest) => void) => () => void };

/** Open from a request until it is closed or the conference changes. Its functions must stay the same. */
export function RemoteBrowserModal({ subscribeOpenRemoteBrowser, ...sources }: Props) {
  const { getConference } = sources;
  const [request, setRequest] = useState<RemoteBrowserRequest>();
  const close = useCallback(() => setRequest(undefined), []);
  // Subscribing returns the unsubscribe function, which serves as the cleanup of the effect. A
  // function that changed on each render would subscribe anew each time.
  useEffect(() => subscribeOpenRemoteBrowser(setRequest), [subscribeOpenRemoteBrowser]);
  // A reaction skips the initial value, so mounting closes nothing; a later change of the
  // conference does.
  useEffect(() => reaction(() => getConference(), close), [getConference, close]);
  return request ? <LateDialog {...sources} userNumber={request.participantNumber} onClose={close} /> : null;
}
