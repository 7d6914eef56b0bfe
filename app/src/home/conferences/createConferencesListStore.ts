/*
 * Holds what the conferences list shows and keeps it in step with the polls. An answer replaces
 * the data, may change the tab, and may close a dialog whose conference has lost its place; a
 * failure clears the data and sets a flag. The dialogs in turn can ask for a poll at once. Polling
 * begins with start, and the function it returns ends both the listening and the requests.
 */
import type { ConferencesByRole } from '@pelora/vcs-api';
import { action, compareStructural, observable } from 'mobx';

import type { ConferenceEntry } from '../contracts';
import type { FormDialogs } from '../screen/FormDialogs';
import { type ConferencesSources, defineRequestConferences } from './defineRequestConferences';
import { type ConferencesTab, getSoleRole, hasKeptPlace } from './sections';

type State = {
  data: ConferencesByRole | undefined;
  isFailed: boolean;
  tab: ConferencesTab;
  /** The conference whose information is open, as it was when chosen. */
  detailed: ConferenceEntry | undefined;
};

export function createConferencesListStore(sources: ConferencesSources, dialogs: FormDialogs) {
  // Not deep, so the answers are kept as plain objects and must be replaced, not changed in place.
  const state = observable.object<State>(
    { data: undefined, isFailed: false, tab: 'all', detailed: undefined },
    {},
    { deep: false },
  );
  // Kept apart from the chosen tab and not reset by a failure, so the tab moves just when the role
  // differs from the last answer.
  let soleRole: ConferencesTab = 'all';

  const clear = action(() => {
    state.data = undefined;
    state.detailed = undefined;
  });
  const onSuccessRequest = action((data: ConferencesByRole) => {
    // After a failure the data is undefined, so the next answer gets past this line and resets
    // isFailed.
    if (compareStructural(data, state.data)) return;
    state.data = data;
    state.isFailed = false;
    if (soleRole !== getSoleRole(data)) state.tab = soleRole = getSoleRole(data);
    const { selectedConference } = dialogs;
    if (selectedConference && !hasKeptPlace(data, selectedConference)) dialogs.closeUnlessUnsaved();
  });
  const onFailRequest = action(() => {
    clear();
    state.isFailed = true;
    if (dialogs.selectedConference) dialogs.closeUnlessUnsaved();
  });
  const requests = defineRequestConferences({ ...sources, onSuccessRequest, onFailRequest, onStopRequest: clear });

  return {
    state: state as Readonly<State>,
    rerun: requests.rerun,
    setTab: action((tab: ConferencesTab) => {
      state.tab = tab;
    }),
    setDetailed: action((entry: ConferenceEntry | undefined) => {
      state.detailed = entry;
    }),
    /** Polls until the function that it returns is called. */
    start(): () => void {
      const stopListening = dialogs.edited.onOfferRequest(requests.rerun);
      void requests.start();
      return () => {
        stopListening();
        requests.stop();
      };
    },
  };
}

export type ConferencesListStore = ReturnType<typeof createConferencesListStore>;
