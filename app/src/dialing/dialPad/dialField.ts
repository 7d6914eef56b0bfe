import type { KindOfCall } from '../../calls';
import type { ConnectionDialedSettings, DialedValueError } from '../contracts';
import { createConnectionDialedSettingsForm } from '../dialedValue/dialedSettings';
import { usePadStore } from '../usePadStore';

// What every screen with a dial field needs.

type GetKindOfCall = () => KindOfCall;

/** An empty field is no mistake. */
export function getDialFieldHelperTextId({
  error,
  getKindOfCall,
}: {
  error: DialedValueError | undefined;
  getKindOfCall: GetKindOfCall;
}) {
  if (error && error !== 'fieldIsRequired') return error;
  const kind = getKindOfCall();
  return !kind.isPossibleCall && kind.reason === 'callToOwnNumber' ? 'callsToYourOwnNumberAreNotSupported' : undefined;
}

export const hasAvailableDialedCall = ({
  connectionDialedSettingsFormStore: form,
  getKindOfCall,
}: {
  connectionDialedSettingsFormStore: ConnectionDialedSettings | undefined;
  getKindOfCall: GetKindOfCall;
}): boolean => form !== undefined && form.isValid && getKindOfCall().isPossibleCall;

function createForm(connectionDialedSettingsStore: ConnectionDialedSettings) {
  const made = createConnectionDialedSettingsForm({ connectionDialedSettingsStore });
  return { form: made.connectionDialedSettingsFormStore, destroy: made.disposeReactionsConnectionDialedSettingsForm };
}

/** The screen's own copy of what has been dialled. There is none during the first render. */
export function useConnectionDialedSettingsForm({
  connectionDialedSettingsStore,
}: {
  connectionDialedSettingsStore: ConnectionDialedSettings;
}) {
  return { connectionDialedSettingsFormStore: usePadStore(createForm, connectionDialedSettingsStore)?.form };
}
