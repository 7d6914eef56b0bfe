import { createDebugLogger } from '@pelora/features';
import { useLayoutEffect, useState } from 'react';

import {
  createParticipantsActions,
  createParticipantsRequester,
  createParticipantsStore,
  type ParticipantsActions,
  type ParticipantsStoreInstance,
} from '../../participants';
import type { QuickStartInputs } from '../contracts';

/** There are no actions during the first render. */
export type ConferenceParticipantsSource = { store: ParticipantsStoreInstance; actions?: ParticipantsActions };

const debug = createDebugLogger('useParticipantsStore');

/** Polls the participants of a conference that the user isn't in, for as long as the view is shown. */
export function useConferenceParticipantsSource(
  { serverApi, notificator }: Pick<QuickStartInputs, 'serverApi' | 'notificator'>,
  conference: string,
  isModerator = false,
): ConferenceParticipantsSource {
  const [store] = useState(createParticipantsStore);
  const [actions, setActions] = useState<ParticipantsActions>();

  useLayoutEffect(() => {
    const made = createParticipantsActions({ serverApi, notificator });
    const requester = createParticipantsRequester({
      notificator,
      debug,
      getActiveRoom: () => conference,
      hasModerator: () => isModerator,
      getParticipantsFromWorker: made.getParticipantsFromWorker,
      onReceiveParticipants: store.setParticipants,
      onStarted: store.setAvailable,
      onConnected: store.setActive,
      onFailed: store.setFailed,
      onStopped: store.resetParticipantsWithStatus,
    });
    requester.subscribe();
    // oxlint-disable-next-line react/set-state-in-effect -- made while rendering, they might never be ended
    setActions(made);
    return () => {
      requester.unsubscribe();
      made.disposeParticipantsFromWorker();
    };
  }, [serverApi, notificator, conference, isModerator, store]);

  return { store, actions };
}
