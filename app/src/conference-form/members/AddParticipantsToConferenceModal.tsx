/*
 * Fits the participant picker to an existing conference: it adapts the presence source to what the
 * picker asks for and turns the picked people into a request. The request isn't awaited, and the
 * picker calls onClose right after onEnter, so the modal can be gone before the request has ended.
 */
import { useMemo } from 'react';

import type { AddParticipantsToConference } from '../../contacts';
import type { AddParticipantsModalProps } from '../../invitations';
import type { MemberPickerCoreApi } from '../contracts';
import { AddParticipantsModal } from './AddParticipantsModal';
import type { PickerKeys } from './listParts';
import { type StatusSource, StatusSynchronizationAdapter } from './ports';

type Props = AddParticipantsModalProps &
  PickerKeys & {
    coreApi: MemberPickerCoreApi;
    statusSynchronization: StatusSource;
    addParticipantsToConference: AddParticipantsToConference;
  };

/** The picker for a conference that exists: whoever is picked is sent to the server at once. */
export function AddParticipantsToConferenceModal({
  conference,
  isCallParticipantsToConference: call,
  statusSynchronization,
  addParticipantsToConference,
  ...picker
}: Props) {
  // A new adapter is made when the source changes, not on each render.
  const serverApi = useMemo(() => new StatusSynchronizationAdapter(statusSynchronization), [statusSynchronization]);
  // Names and statuses are dropped: each picked person is sent as a number with the same call
  // flag.
  return (
    <AddParticipantsModal
      {...picker}
      serverApi={serverApi}
      onEnter={(picked) =>
        void addParticipantsToConference({ conference, participants: picked.map(({ number }) => ({ number, call })) })
      }
    />
  );
}
