/*
 * Draws a keypad whose keys gather in a TonePadStore, which plays them as tones through a
 * TonalProcessor attached to the given audio processor.
 */
import { type AudioProcessor, TonalProcessor } from '@pelora/audio-utils';
import { DialpadField, ExtendedDialPad, ExtendedDialPadKeys } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { DialFieldResetButton } from '../dialPad/DialFieldButtons';
import { TonePadStore } from './TonePadStore';
import { usePadStore } from '../usePadStore';

/**
 * The "#" has to stay among the keys, because pressing it is what makes the store send.
 */
const DTMF_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '*', '0', '#'];

function createStore(audioProcessor: AudioProcessor): TonePadStore {
  let tonalProcessor: TonalProcessor | undefined;
  // The callback must run before addProcessor returns, since the next line already needs the
  // processor that it assigns.
  audioProcessor.addProcessor((target) => (tonalProcessor = new TonalProcessor(target)));
  if (!tonalProcessor) throw new Error('tonalProcessor is not defined');
  return new TonePadStore(tonalProcessor);
}

/** For a voice menu at the far end. */
export const DtmfDialPad = observer(function DtmfDialPad({ audioProcessor }: { audioProcessor: AudioProcessor }) {
  // usePadStore has no store during the first render, so nothing is drawn until its layout effect
  // has made one.
  const store = usePadStore(createStore, audioProcessor);
  if (!store) return null;
  const { keys, isSending } = store.state;
  return (
    <ExtendedDialPad>
      <DialpadField readOnly value={keys} icon={<DialFieldResetButton onClick={store.clear} />} />
      <ExtendedDialPadKeys muted buttons={DTMF_KEYS} disabled={isSending} onClick={store.press} />
    </ExtendedDialPad>
  );
});
