import { createCancelableDelay } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import type { ServerApiBinding } from '@pelora/sdk';
import type { ServerApi } from '@pelora/vcs-api';

import type { ConnectionCommands } from '../../connection';
import { executeAction, isCancellation } from '../../shared';
import type {
  CalledTemporaryConference,
  CreatedTemporaryConference,
  TemporaryConferenceParameters,
} from '../contracts';
import { type GroupCallNotificator, showCreateConferenceError } from './groupCallErrors';

/** The server needs a moment before it can call anybody into a new conference. */
export const TEMPORARY_CONFERENCE_SETTLE_MS = 1000;

export type GroupCallInputs = {
  connection: { executableActions: Pick<ConnectionCommands, 'setGroupCallNumbers' | 'stopGroupCallConference'> };
  notificator: GroupCallNotificator;
  serverApi: Pick<ServerApiBinding<ServerApi>, 'getServerUrl' | 'atServerUrl'>;
};

const debug = createDebugLogger('resolveCreateTemporaryConferenceAndCallParticipants');

async function letSettle(signal: AbortSignal | undefined): Promise<void> {
  signal?.throwIfAborted();
  const pause = createCancelableDelay(TEMPORARY_CONFERENCE_SETTLE_MS);
  const cancel = () => pause.cancel();
  signal?.addEventListener('abort', cancel);
  await pause.finally(() => signal?.removeEventListener('abort', cancel));
  signal?.throwIfAborted();
}

export const resolveCreateTemporaryConference =
  ({
    setGroupCallNumbers,
    removeConference,
    notificator,
    serverApi,
  }: {
    setGroupCallNumbers: (numbers: string[]) => void;
    /** For one that is given up while it settles. */
    removeConference?: (conference: string) => void;
    notificator: GroupCallNotificator;
    serverApi: Pick<ServerApiBinding<ServerApi>, 'requestTemporaryConference'>;
  }) =>
  async ({ data }: TemporaryConferenceParameters, signal?: AbortSignal): Promise<CreatedTemporaryConference> => {
    try {
      signal?.throwIfAborted();
      setGroupCallNumbers(data.participants);
      const answer = await serverApi.requestTemporaryConference({ data });
      if (!answer?.conference) throw new Error('Failed to create temporary conference');
      const { number, settings } = answer.conference;
      await letSettle(signal).catch((error: unknown) => {
        removeConference?.(number);
        throw error;
      });
      return { conference: number, pin: settings.pin, openConference: settings.openConference };
    } catch (error) {
      if (!signal?.aborted && !isCancellation(error)) showCreateConferenceError(notificator, error);
      throw error;
    }
  };

/** Nobody is to meet in it without the one who has called them, nor is it to stay in that one's list. */
export function removeTemporaryConference(
  { executableActions }: GroupCallInputs['connection'],
  conference: { conference: string; serverUrl: string },
): void {
  executeAction(executableActions.stopGroupCallConference, conference).catch(
    debug.resolveDebugByMessage('failed to stop group call conference:'),
  );
}

/**
 * Makes a conference and has the server call everybody into it. Should that be refused or given up, the conference is
 * removed.
 */
export const resolveCreateTemporaryConferenceAndCallParticipants =
  ({ connection, notificator, serverApi: currentServerApi }: GroupCallInputs) =>
  async (parameters: TemporaryConferenceParameters, signal?: AbortSignal): Promise<CalledTemporaryConference> => {
    // All of it goes to one server, even if the user changes the profile meanwhile.
    const serverUrl = currentServerApi.getServerUrl();
    const serverApi = currentServerApi.atServerUrl(serverUrl);
    const { participants } = parameters.data;
    const removeConference = (number: string) =>
      removeTemporaryConference(connection, { conference: number, serverUrl });
    const { conference } = await resolveCreateTemporaryConference({
      serverApi,
      notificator,
      removeConference,
      setGroupCallNumbers: (numbers) => connection.executableActions.setGroupCallNumbers.execute(numbers),
    })(parameters, signal);

    signal?.throwIfAborted();
    try {
      await serverApi.participantsAPI.requestCallToParticipants({ conference, participants });
      signal?.throwIfAborted();
    } catch (error) {
      removeConference(conference);
      throw error;
    }
    return { conference, participants, serverUrl };
  };
