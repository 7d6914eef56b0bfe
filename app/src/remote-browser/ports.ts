/*
 * Gives the remote browser dialog its session lookups, the signalling of its peer connection, and
 * its closing and notice. The two server-facing classes send their requests through one helper
 * that reads the current conference, so none goes out without one. For a connection, update must
 * have named a session before connect is called, while the ICE servers need only a conference.
 */
import type { AbortableRequest } from '@pelora/async';
import { isAbortedOrCanceled } from '@pelora/fetch-json';
import { mapRequest } from '@pelora/vcs-api';

import type { RemoteBrowserSignalingApi as SignalingPort } from '../connection';
import { fireNotificationCommand } from '../shared';
import type { BoundServerApi, RemoteBrowserSources } from './contracts';
import { failedRequest } from './requests';

type Sources = Pick<RemoteBrowserSources, 'getConference'> & Pick<BoundServerApi, 'surfoAPI'>;

/**
 * Reads the conference when the request is made, so a port that lives long follows the call into
 * another one. For undefined or an empty string the callback does not run and the result is a
 * failed request.
 */
function inConference<Result>({ getConference }: Sources, request: (conference: string) => AbortableRequest<Result>) {
  const conference = getConference();
  return conference ? request(conference) : failedRequest('Conference is not defined');
}

export class RemoteBrowserSessionsApi {
  readonly hasAbortedError = isAbortedOrCanceled;

  constructor(private readonly sources: Sources) {}

  /**
   * Passes on just the id and the address of a session. A missing address becomes an empty string,
   * as the declared type allows no undefined.
   */
  getSessions(): AbortableRequest<{ state: { sessionId: string; initialUrl: string }[] }> {
    return inConference(this.sources, (conference) =>
      mapRequest(this.sources.surfoAPI.requestSessions({ conference }), ({ sessions }) => ({
        state: sessions.map(({ sessionId, initialUrl }) => ({ sessionId, initialUrl: initialUrl ?? '' })),
      })),
    );
  }

  /**
   * The id goes under dependentData, not state, and may be undefined, which the caller has to
   * handle.
   */
  getSessionByUserNumber(userNumber: string): AbortableRequest<{ dependentData: string | undefined }> {
    return inConference(this.sources, (conference) =>
      mapRequest(this.sources.surfoAPI.requestSessionByUserNumber({ conference, userNumber }), ({ sessionId }) => ({
        dependentData: sessionId,
      })),
    );
  }
}

export class RemoteBrowserSignalingApi implements SignalingPort {
  /**
   * Undefined until the first update. Later updates overwrite it, and connect takes its own copy,
   * so a new choice counts from the next connect on.
   */
  #sessionId: string | undefined;

  constructor(private readonly sources: Sources) {}

  /** Selects the session that `connect` leads to. */
  update(sessionId: string): void {
    this.#sessionId = sessionId;
  }

  getIceServers(): ReturnType<SignalingPort['getIceServers']> {
    return inConference(this.sources, (conference) => this.sources.surfoAPI.requestIceServers({ conference }));
  }

  connect({
    sessionDescription: { type, sdp },
  }: Parameters<SignalingPort['connect']>[0]): ReturnType<SignalingPort['connect']> {
    const sessionId = this.#sessionId;
    // Refuses an answer, and an offer whose SDP is missing or empty, before anything is sent. This
    // check also narrows both values to the types the request needs.
    if (type !== 'offer' || !sdp) return failedRequest('Remote browser connection requires an offer with SDP');
    if (sessionId === undefined) return failedRequest('Remote browser session is not selected');
    // The three permissions go with each connect, whatever the session.
    return inConference(this.sources, (conference) =>
      this.sources.surfoAPI.requestConnectSession({
        conference,
        sessionId,
        data: { sessionDescription: { sdp, type }, parameters: { permissions: ['view', 'control', 'navigate'] } },
      }),
    );
  }
}

export class RemoteBrowserCoreApi {
  readonly onClose: () => void;
  readonly #notice;

  constructor({ onClose, notificator }: Pick<RemoteBrowserSources, 'notificator'> & { onClose: () => void }) {
    this.onClose = onClose;
    // Showing and hiding both work on this one notice.
    this.#notice = notificator.participants.errors.remoteBrowserSourceNotAvailable;
  }

  showRemoteBrowserSourceNotAvailable(): void {
    void fireNotificationCommand(this.#notice.show());
  }

  hideAllNotifications(): void {
    void fireNotificationCommand(this.#notice.hide());
  }
}
