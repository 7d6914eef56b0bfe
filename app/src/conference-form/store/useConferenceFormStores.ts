/*
 * Creates the form's store and the moderators' store as a pair and ends them together. The second
 * depends on the first: it reads the chosen moderators, the synced flag and the creator through
 * the form store's getters, so the form store is made first and destroyed last. The hook reuses
 * the pair while both ports stay the same objects.
 */
import { useMemo } from 'react';

import { createConferenceModeratorsStore } from '../members/createConferenceModeratorsStore';
import type { ConferenceFormCoreApi } from './ConferenceFormCoreApi';
import { createConferenceFormStore } from './createConferenceFormStore';
import { type ConferenceFormServerApi, ConferenceFormSyncAdapter } from './serverPorts';

export type ConferenceFormPorts = { coreApi: ConferenceFormCoreApi; serverApi: ConferenceFormServerApi };
export type ConferenceFormStores = ReturnType<typeof createConferenceFormStores>;

export function createConferenceFormStores({ coreApi, serverApi }: ConferenceFormPorts) {
  const formStore = createConferenceFormStore({ coreApi, serverApi: new ConferenceFormSyncAdapter(serverApi) });
  const { getModerators, hasSynced, getCreator } = formStore.state;
  const conferenceModeratorsStore = createConferenceModeratorsStore({
    coreApi,
    serverApi,
    getModeratorNumbers: getModerators,
    hasAvailable: hasSynced,
    // A creator gives a list of one; undefined, as after loading an existing conference, gives an
    // empty list.
    getInitialModeratorCandidates: () => [getCreator() ?? []].flat(),
  });
  return {
    formStore,
    conferenceModeratorsStore,
    destroy() {
      conferenceModeratorsStore.destroy();
      formStore.destroy();
    },
  };
}

/** The presenter that is given them ends them. */
export const useConferenceFormStores = ({ coreApi, serverApi }: ConferenceFormPorts): ConferenceFormStores =>
  useMemo(() => createConferenceFormStores({ coreApi, serverApi }), [coreApi, serverApi]);
