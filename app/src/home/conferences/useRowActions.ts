/*
 * Turns the entry of a list row into calls to the server, the user's profile, the list's store and
 * the dialogs. Starting and cancelling change the list on the server, so both end in the store's
 * rerun. Their failures, like those of the e-mail invitation, go to the debug log, and the row
 * stays as the last poll gave it.
 */
import { createDebugLogger } from '@pelora/features';

import { executeAction } from '../../shared';
import type { ConferenceEntry, QuickStartInputs } from '../contracts';
import type { FormDialogs } from '../screen/FormDialogs';
import { useTrackedCancelMeeting } from '../useTrackedCancelMeeting';
import type { ConferencesListStore } from './createConferencesListStore';

const debug = createDebugLogger('ConferencesList');

export function useRowActions(inputs: QuickStartInputs, store: ConferencesListStore, dialogs: FormDialogs) {
  const { serverApi, connectionStateStore, emailInvitationTemplate } = inputs;
  const { copyConnectionLink, sendInvitation } = inputs.profileStore.executableActions;
  const trackedCancelMeeting = useTrackedCancelMeeting(inputs);

  return {
    call: ({ number }: ConferenceEntry) => void inputs.callToServerByNumberWithConditionalConfirm(number),
    async start({ number }: ConferenceEntry): Promise<void> {
      try {
        // The answer is awaited before the rerun, as a poll sent earlier could still report the
        // conference as stopped.
        await serverApi.requestStartConference({ conference: number }).promise;
        store.rerun();
      } catch (error) {
        debug('requestStartConference error', error);
      }
    },
    cancel({ number }: ConferenceEntry): void {
      trackedCancelMeeting({ conference: number }).then(
        store.rerun,
        debug.resolveDebugByMessage('cancelMeeting - error:'),
      );
    },
    copyLink: ({ number }: ConferenceEntry) =>
      executeAction(copyConnectionLink, { room: number, withPin: true, serverUrl: serverApi.getServerUrl() }),
    inviteByEmail({ number }: ConferenceEntry): void {
      // An empty own name falls through to the user of the connection. With neither there is no
      // sender to name, and nothing is sent.
      const userName = inputs.getOwnName() || connectionStateStore.state.getUser();
      if (!userName) return;
      const invitation = { userName, conference: number, emailInvitationTemplate, serverUrl: serverApi.getServerUrl() };
      executeAction(sendInvitation, invitation).catch(debug.resolveDebugByMessage('sendInvitation - error:'));
    },
    openDetails: (entry: ConferenceEntry) => store.setDetailed(entry),
    openSettings(conference: ConferenceEntry): void {
      // Read at the click and not while rendering, so it follows what the server offers by then.
      const kind = inputs.conferenceEditorStore.isAvailableConferenceEditor ? 'editor' : 'settings';
      dialogs.show({ kind, conference });
    },
  };
}

export type RowProps = { entry: ConferenceEntry; actions: ReturnType<typeof useRowActions> };
