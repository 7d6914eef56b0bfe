/*
 * Creates one feature store for the server in the settings and one for the server the user
 * connection has reached, plus the conference editor capability. Both stores go through the same
 * helper and differ only in the URL getter they follow. The capability starts unconnected and gets
 * its two conditions in a separate step, which needs the settings store built here and the regular
 * authorization accessor.
 */
import {
  createConferenceEditorCapability,
  createServerFeatures as createFeaturesOf,
  type ConferenceEditorCapability,
  type ServerFeatures,
} from '../../server-features';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    /** Of the current profile's server. */
    settingsServerFeaturesStore: ServerFeatures;
    /** Of the server that the user connection has reached. */
    userServerFeaturesStore: ServerFeatures;
    conferenceEditorCapability: ConferenceEditorCapability;
  }
}

export function createServerFeatures({
  constructOwned,
  serverApiInstance,
  certificateTrustStore,
  connectionSettingsStore,
  userConnectionStateStore,
}: Needs<
  | 'constructOwned'
  | 'serverApiInstance'
  | 'certificateTrustStore'
  | 'connectionSettingsStore'
  | 'userConnectionStateStore'
>): Needs<'settingsServerFeaturesStore' | 'userServerFeaturesStore' | 'conferenceEditorCapability'> {
  // No server is asked before the shell knows which certificates to accept.
  const follow = (getServerUrl: () => string | undefined) =>
    constructOwned(() =>
      createFeaturesOf(() => (certificateTrustStore.state.hasReady() ? getServerUrl() : undefined), serverApiInstance),
    ).state;
  // Both getters are passed uncalled, so each store reads its URL afresh and can follow a change
  // of server. While the certificates are not ready they are not even asked, and the URL counts as
  // undefined.
  return {
    settingsServerFeaturesStore: follow(connectionSettingsStore.getSipServerUrl),
    userServerFeaturesStore: follow(userConnectionStateStore.state.getReachedServerUrl),
    conferenceEditorCapability: createConferenceEditorCapability(),
  };
}

export function connectConferenceEditorCapability(
  parts: Needs<'effect' | 'conferenceEditorCapability' | 'hasAvailableRegularAuth' | 'settingsServerFeaturesStore'>,
): void {
  // The two conditions are handed over as functions, not as their present values, so a later
  // sign-in or a change of features can still be seen through them.
  parts.effect(() =>
    parts.conferenceEditorCapability.connect({
      hasRegularAuthorization: parts.hasAvailableRegularAuth,
      hasEditorCapability: parts.settingsServerFeaturesStore.hasAvailableConferenceEditor,
    }),
  );
}
