/*
 * Adapts the application's stores and server to the two ports that the email invitation uses. The
 * core side gathers user, room and server address, and the server side narrows a conference
 * request down to its PIN. The port types are derived from the factories and change with them.
 */
import type { AbortableRequest } from '@pelora/async';
import type { EmailInvitationTemplate } from '@pelora/shell-bridge';

import type { InvitationServer, LoadError, Pin } from '../contracts';

export type EmailInvitationCoreApi = ReturnType<typeof createEmailInvitationCoreApi>;
export type EmailInvitationServerApi = ReturnType<typeof createEmailInvitationServerApi>;

/**
 * The default `getRoom` is taken off `state`, so it must work without `this`.
 */
export function createEmailInvitationCoreApi({
  connectionStateStore: { state },
  getServerUrl,
  getRoom = state.getRoom,
  openExternalUrl,
  loadError,
  needsPin = true,
  getEmailInvitationTemplate = () => undefined,
}: {
  connectionStateStore: { state: Record<'getRoom' | 'getDisplayName' | 'getUser', () => string | undefined> };
  getServerUrl: () => string | undefined;
  getRoom?: () => string | undefined;
  openExternalUrl: (url: string) => void;
  loadError: LoadError;
  /** Not for a guest: the other server may be there for calls alone. */
  needsPin?: boolean;
  getEmailInvitationTemplate?: () => EmailInvitationTemplate | undefined;
}) {
  // A display name of spaces alone counts as missing: with the user `1001`, `userName` is `1001`.
  // Other names are passed on untrimmed.
  return {
    /** What isn't known yet is empty. */
    getData: () => ({
      userName: (state.getDisplayName()?.trim() ? state.getDisplayName() : state.getUser()) ?? '',
      conference: getRoom() ?? '',
      serverUrl: getServerUrl() ?? '',
    }),
    getEmailInvitationTemplate,
    openEmailInvitation: openExternalUrl,
    loadError,
    needsPin,
  };
}

export function createEmailInvitationServerApi(serverApi: Pick<InvitationServer, 'requestConference'>) {
  return {
    getConferenceDetails(call: { conference: string; serverUrl: string }): AbortableRequest<{ pin?: Pin }> {
      const request = serverApi.requestConference(call);
      // Mapping the promise would lose the request's `abort`, so it is passed on beside it.
      return { promise: request.promise.then(({ settings }) => ({ pin: settings.pin })), abort: () => request.abort() };
    },
  };
}
