import { useCallback } from 'react';

import type { WithInputs } from '../contracts';
import { useConferenceParticipantsSource } from './useConferenceParticipantsSource';

type Props = WithInputs & { conference: string; isCallParticipantsToConference: boolean; closeModal: () => void };

/** The picker, with a poll of its own that tells it who is in the conference already. */
export function AddParticipantsToConference({ inputs, closeModal, ...target }: Props) {
  const { store } = useConferenceParticipantsSource(inputs, target.conference);
  const hasSynced = useCallback(() => store.isActive || store.isFailed, [store]);
  return (
    <inputs.AddParticipantsModal
      {...target}
      getParticipants={store.getAllParticipants}
      hasSynced={hasSynced}
      onClose={closeModal}
    />
  );
}
