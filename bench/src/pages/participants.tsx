/*
 * Shows the moderator's participants tab, filled by the polling worker through a real store. The
 * callback given to `exposeRoom` builds the server binding, actions and store, renders the tab,
 * and returns a function that asks for one fresh list. Each list goes into the store, which the
 * tab reads through `sources`.
 */
import { createParticipantsActions, createParticipantsStore } from '@pelora/app/participants';
import { ModerationParticipantsTab, STATUS_ACTIVE } from '@pelora/app/participants/late';
import { createServerApiBinding } from '@pelora/sdk';
import { ServerApi } from '@pelora/vcs-api';
import { createRoot } from 'react-dom/client';

import { exposeRoom } from './polledRoom';

type Notificator = Parameters<typeof createParticipantsActions>[0]['notificator'];

const ignore = () => {};
const yes = () => true;
/** No command is given here, so nothing is ever to be told. */
const notificator = { participants: { errors: {}, notifications: {} } } as Notificator;

exposeRoom(({ host, conference, token }) => {
  const api = new ServerApi({ tokenCollection: { getActiveAccessToken: () => token } });
  const serverApi = createServerApiBinding(api, yes);
  serverApi.setServerUrl(host);
  const actions = createParticipantsActions({ serverApi, notificator });
  const store = createParticipantsStore();
  const sources = {
    getParticipants: store.getAllParticipants,
    getPurgatoryParticipants: store.getPurgatoryParticipants,
    hasEnabledStream: yes,
    hasAvailableOpenRemoteBrowser: yes,
    hasAvailableChangeWatermark: yes,
    openRemoteBrowser: ignore,
    openChangeWatermark: ignore,
  };
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <div style={{ height: 600, width: 320, overflow: 'auto' }}>
      <ModerationParticipantsTab sources={sources} actions={actions} defaultStatusFilter={STATUS_ACTIVE} />
    </div>,
  );

  const worker = actions.getParticipantsFromWorker();
  // Does nothing until somebody asks for a list. Afterwards it may stay a promise's spent
  // `resolve`, which further lists call without effect.
  let handleList = ignore;
  worker.onReceiveParticipants((list) => {
    // The store is filled before the waiting promise resolves, so whoever waited finds the new
    // list there.
    store.setParticipants(list);
    handleList();
  });
  return () =>
    new Promise((resolve) => {
      // Set before the worker is started or restarted, so that the list this brings can't arrive
      // unnoticed.
      handleList = resolve;
      // A restart polls at once, long before the worker would by itself.
      if (worker.isStarted) worker.restart();
      else worker.start({ conference, isModerator: true });
    });
});
