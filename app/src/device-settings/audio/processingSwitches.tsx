/*
 * Two checkboxes for the processing of the microphone's sound. Both take their tick from the
 * store's audio input settings and answer a click with a command, holding no state of their own.
 */
import { CheckboxField, useFormatMessage } from '@pelora/clients-ui';
import { createUserLogger } from '@pelora/features';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import type { WithDevices } from '../contracts';

/**
 * Serves the echo switch alone; noise suppression logs nothing here.
 */
const log = createUserLogger('EchoCancellation');

/**
 * Does not check for a microphone itself; the audio settings screen draws it only when
 * hasUsableMicrophone holds.
 */
export const EchoCancellation = observer(function EchoCancellation({ store }: WithDevices) {
  const formatMessage = useFormatMessage();
  return (
    <CheckboxField
      name="echo-cancellation"
      label={formatMessage(texts.echoCancellation)}
      checked={store.state.systemDevices.getAudioInputSettings().isActiveEchoCancellation}
      onChange={(isActive) => {
        log(`Echo cancellation ${isActive ? 'enabled' : 'disabled'}`);
        store.executableActions.setEchoCancellation.execute(isActive);
      }}
    />
  );
});

/**
 * The no-break space keeps the β on the same line as the end of the label. It is written as an
 * escape because an HTML entity would appear literally in a string.
 */
export const NoiseSuppression = observer(function NoiseSuppression({ store }: WithDevices) {
  const formatMessage = useFormatMessage();
  return (
    <CheckboxField
      name="noise-suppression"
      label={`${formatMessage(texts.noiseSuppression)}\u00A0β`}
      title={formatMessage(texts.experimental)}
      checked={store.state.systemDevices.getAudioInputSettings().isActiveNoiseSuppression}
      onChange={(isActive) => store.executableActions.setNoiseSuppression.execute(isActive)}
    />
  );
});
