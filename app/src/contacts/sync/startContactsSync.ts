import { has404Error } from '@pelora/fetch-json';
import { runInAction } from 'mobx';

import type { Notificator } from '../../shared';
import { showContactsError } from '../showContactsError';
import { setFailed } from './engine';
import type { LocalEngineOptions } from './resolveSynWithLocal';
import { selectContactsSource } from './selectContactsSource';
import type { ContactsServerApi } from './serverPort';
import { defineSyncLocalContacts, defineSyncServerContacts } from './sourceControllers';

export type ContactsSyncOptions = Omit<LocalEngineOptions, 'showError' | 'hideError'> & {
  notificator: Pick<Notificator, 'contacts'>;
  serverApi: ContactsServerApi;
  /** Both observable. */
  authorization: { hasServer: () => boolean; getKey: () => string | undefined };
  getAccountName: () => string;
};

export type ContactsSync = ReturnType<typeof startContactsSync>;

/** Keeps the store in step with the account's contacts on the server, or without an account with this computer's. */
export function startContactsSync({
  notificator,
  serverApi,
  authorization,
  getAccountName,
  ...options
}: ContactsSyncOptions) {
  const { contactsStore } = options;
  const showError = (error: unknown) => showContactsError(notificator, error);
  const hideError = () => void notificator.contacts.errors.contactsError.hide();
  const getKey = () => (authorization.hasServer() ? authorization.getKey() : undefined);
  let isFailureShown = false;

  return selectContactsSource({
    local: defineSyncLocalContacts({ ...options, showError, hideError }),
    server: defineSyncServerContacts({ ...options, showError, hideError, serverApi, getKey, getAccountName }),
    select: () => ({ server: authorization.hasServer(), key: getKey() }),
    setSource(isServer) {
      // It was about the source before. What that leaves unsaved is told only later.
      if (isFailureShown) hideError();
      isFailureShown = false;
      if (isServer) contactsStore.setSourceServer();
      else contactsStore.setSourceLocal();
    },
    onUnsaved: showError,
    onError(error) {
      // An older server keeps no contacts.
      isFailureShown = !has404Error(error);
      if (isFailureShown) showError(error);
      runInAction(() => setFailed(contactsStore));
    },
  });
}
