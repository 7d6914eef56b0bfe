import { compareShallow, reaction } from 'mobx';
import { destroy, isAlive } from 'mobx-state-tree';

import type { ConnectionDialedSettings } from '../contracts';
import { DialedValue } from './DialedValue';

const DialedSettingsModel = DialedValue.named('ConnectionDialedSettings').views((self) => ({
  get isDialedConferenceWithUrlOrIp() {
    return !self.isDialedConferenceOnly;
  },
  get isDialedUrlOrIp() {
    return self.isValidUrlOrIp || this.isDialedConferenceWithUrlOrIp;
  },
  get isDialedUrlOrIpOnly() {
    return self.isValidUrlOrIp && !self.conference;
  },
  get isValidDialedConferenceOnly() {
    return self.isValidConference && self.isDialedConferenceOnly;
  },
}));

export const createConnectionDialedSettingsStore = (dialedValue = '') => DialedSettingsModel.create({ dialedValue });

/** A copy for a screen. It follows the store, and may hold half a value: the store gets only valid and empty ones. */
export function createConnectionDialedSettingsForm({
  connectionDialedSettingsStore: store,
}: {
  connectionDialedSettingsStore: ConnectionDialedSettings;
}) {
  const form = createConnectionDialedSettingsStore(store.dialedValue);
  const stopWriting = reaction(
    () => ({ isValid: form.isValid, parsed: form.parsedDialedValue }),
    ({ isValid, parsed }) => {
      if (isValid || parsed === '') store.setDialedValue(parsed);
    },
    { equals: compareShallow },
  );
  const stopFollowing = reaction(
    () => store.dialedValue,
    (dialedValue) => {
      if (dialedValue !== form.parsedDialedValue) form.setDialedValue(dialedValue);
    },
  );
  return {
    connectionDialedSettingsFormStore: form,
    disposeReactionsConnectionDialedSettingsForm() {
      stopWriting();
      stopFollowing();
      if (isAlive(form)) destroy(form);
    },
  };
}
