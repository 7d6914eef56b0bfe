/*
 * Draws the buttons that step between streams, pause or play, and go to the live edge. They keep
 * no state: a press calls an action of the store, and `observer` redraws them from what the store
 * then holds.
 */
import './player.css';

import { IconButton, OnAir } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { StreamsStore } from '../contracts';

/**
 * At either end of the list the button to that side is disabled, and both are when nothing is
 * watched, because the store finds no neighbour there.
 */
export const StreamPlaybackControls = observer(function StreamPlaybackControls({
  streamsStore,
}: {
  streamsStore: StreamsStore;
}) {
  const formatMessage = useMessages();
  const { isPlaying, isOnAir } = streamsStore;
  return (
    <div className="stream-playback-controls" data-testid={TOUR_TEST_IDS.streams.playbackControls}>
      <IconButton
        size="medium"
        icon="skip_previous"
        title={formatMessage(texts.back)}
        disabled={!streamsStore.hasPrevStream}
        onClick={() => streamsStore.toPrev()}
      />
      <IconButton
        size="medium"
        icon={isPlaying ? 'pause' : 'play_arrow'}
        title={formatMessage(isPlaying ? texts.pause : texts.play)}
        onClick={() => (isPlaying ? streamsStore.pause() : streamsStore.play())}
      />
      <IconButton
        size="medium"
        icon="skip_next"
        title={formatMessage(texts.next)}
        disabled={!streamsStore.hasNextStream}
        onClick={() => streamsStore.toNext()}
      />
      <OnAir active={isOnAir} description={formatMessage(texts.live)} onClick={() => streamsStore.watchLive()} />
    </div>
  );
});
