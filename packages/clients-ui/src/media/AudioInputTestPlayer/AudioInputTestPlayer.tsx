import './AudioInputTestPlayer.css';

import { type MouseEventHandler, useRef } from 'react';

import { IndentationContainer } from '../../blocks/IndentationContainer/IndentationContainer';
import { Button } from '../../buttons/Button/Button';
import { IconButton } from '../../buttons/IconButton/IconButton';
import { createBlock } from '../../className';
import { Slider } from '../../controls/Slider/Slider';
import { formatMinutesSeconds } from '../../helpers/formatMinutesSeconds';
import { Icon } from '../../icons/Icon/Icon';
import { Text } from '../../text/Text/Text';
import { Visualizer } from '../Visualizer/Visualizer';
import { Waveform } from './Waveform';

export type AudioInputTestPlayerProps = {
  phase: 'idle' | 'preparing' | 'recording' | 'ready' | 'playing' | 'failed';
  /** There is a microphone to test. */
  isAvailable: boolean;
  isRecorded: boolean;
  /** Of the recording while it is made, then of its playback. */
  elapsedMs: number;
  /** Length of the finished recording. */
  durationMs: number;
  recordingLimitMs?: number;
  /** Peak levels of the recording, 0 to 1, oldest first. */
  waveform?: readonly number[];
  /** The live microphone. */
  track?: MediaStreamTrack;
  title?: string;
  /** What the large button does now. */
  primaryLabel?: string;
  statusLabel?: string;
  /** What the handle that seeks is called. */
  positionLabel?: string;
  deleteLabel?: string;
  onPrimary: MouseEventHandler<HTMLButtonElement>;
  onSeek: (positionMs: number) => void;
  /** The user discards the recording. */
  onCancel: () => void;
};

const NO_LEVELS: readonly number[] = [];

const block = createBlock('audio-input-test-player');

function getPrimaryIcon({ phase, isRecorded }: AudioInputTestPlayerProps): string {
  if (phase === 'preparing' || phase === 'recording' || phase === 'playing') return 'stop';
  return isRecorded ? 'play_arrow' : 'mic';
}

/** How much of the longest recording is over. Without a limit the end moves on, so that there is always room. */
function getProgress({ phase, elapsedMs, recordingLimitMs }: AudioInputTestPlayerProps): number {
  if (phase !== 'recording') return 1;
  const limit = recordingLimitMs ?? Math.max(10_000, elapsedMs * 1.25);
  return Math.min(1, elapsedMs / Math.max(1, limit));
}

/** Records a sample of the microphone and plays it. All of that happens elsewhere; this shows it. */
export function AudioInputTestPlayer(props: AudioInputTestPlayerProps) {
  const { phase, isAvailable, isRecorded, elapsedMs, durationMs, waveform = NO_LEVELS, track } = props;
  const { title, primaryLabel, statusLabel, positionLabel, deleteLabel, onPrimary, onSeek, onCancel } = props;
  const primaryRef = useRef<HTMLDivElement>(null);
  const isRecording = phase === 'recording';
  const elapsed = formatMinutesSeconds(elapsedMs);

  const discard = () => {
    onCancel();
    // The button that was pressed goes away, and with it the place of the keyboard.
    primaryRef.current?.querySelector('button')?.focus();
  };

  return (
    <IndentationContainer left={false} right={false} bottomSize="small">
      <section className={block()} aria-label={title}>
        <div role="status" className={isAvailable ? block.element('sr-only') : undefined}>
          <Text type="small" color="hint">
            {statusLabel}
          </Text>
        </div>
        <div className={block.element('controls')}>
          <div ref={primaryRef} className={block.element('primary')}>
            <Button
              raised
              rounded
              color={phase === 'preparing' || isRecording ? 'red' : 'blue'}
              tooltip={primaryLabel && <span aria-hidden>{primaryLabel}</span>}
              positionTooltip="top"
              disabled={!isAvailable}
              onClick={onPrimary}
            >
              <span className={block.element('icon')}>
                <Icon icon={getPrimaryIcon(props)} />
              </span>
              <span className={block.element('sr-only')}>{primaryLabel}</span>
            </Button>
          </div>
          <div className={block.element('wave')}>
            {!isRecorded && !isRecording ? (
              <div className={block.element('live')}>{track && <Visualizer audioTrack={track} />}</div>
            ) : (
              <Waveform
                waveform={waveform}
                isRecording={isRecording}
                progress={getProgress(props)}
                playFraction={durationMs > 0 ? elapsedMs / durationMs : 0}
                title={title}
              />
            )}
            {isRecorded && (
              <div className={block.element('seek')}>
                <Slider
                  min={0}
                  max={Math.max(0.1, durationMs / 1000)}
                  step={0.1}
                  value={elapsedMs / 1000}
                  disabled={!isAvailable}
                  title={positionLabel}
                  onChange={(seconds) => onSeek(seconds * 1000)}
                />
              </div>
            )}
          </div>
          <div className={block.element('details')}>
            {(isRecording || isRecorded) && (
              <div className={block.element('duration')}>
                <Text type="smallest" color="gray">
                  {isRecorded ? `${elapsed} / ${formatMinutesSeconds(durationMs)}` : elapsed}
                </Text>
              </div>
            )}
            {isRecorded && (
              <div className={block.element('delete')}>
                <IconButton icon="delete_outline" size="medium-small" title={deleteLabel} onClick={discard} />
              </div>
            )}
          </div>
        </div>
      </section>
    </IndentationContainer>
  );
}
