/*
 * Plays the watched stream and keeps the player and the store in step. The store's flags go down
 * as props, and the player's events come back as actions on the store, or on the stream for the
 * levels of the manifest. Errors are passed to a handler that decides whether the user is told,
 * while those of the network are also noted for `useFreshPlayer`.
 */
import './player.css';

import { HlsVideoPlayer, Watermark } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import type { MediaDevices } from '../../media-devices';
import type { Notificator } from '../../shared';
import type { StreamItem, StreamsStore } from '../contracts';
import { createStreamPlayerErrorHandler } from './createStreamPlayerErrorHandler';
import { useFreshPlayer } from './useFreshPlayer';

type Props = {
  streamsStore: StreamsStore;
  mediaDevicesStore: Pick<MediaDevices, 'state'>;
  appSettingsState: { readonly volumeAudio: number; readonly isMutedAudio: boolean; readonly watermarkVideo?: string };
  notificator: Notificator;
};

const StreamPlayer = observer(function StreamPlayer({
  stream,
  streamsStore,
  mediaDevicesStore,
  appSettingsState: { volumeAudio, isMutedAudio, watermarkVideo },
  notificator,
}: Props & { stream: StreamItem }) {
  const { src, description, currentResolutionIndex } = stream;
  const errorHandler = createStreamPlayerErrorHandler(description, notificator);
  // The hook has no timer during a pause, when a picture that stands still is no sign of trouble.
  const { containerRef, generation, noteNetworkTrouble } = useFreshPlayer(streamsStore.isPlaying);
  // Only the cleanup does anything. A new `generation` replaces just the inner player, so the
  // notices stay until this component goes.
  useEffect(() => () => void notificator.player.errors.hideAll(), [notificator]);

  // A change of any part of the key mounts a new player: address `a`, level 1 and generation 0
  // give `a1#0`, and the choice of Auto gives `a-1#0`. The `div` around it stays, so the hook's
  // ref still leads to the current video.
  return (
    <div ref={containerRef} className="stream-player">
      <HlsVideoPlayer
        key={`${src}${currentResolutionIndex}#${generation}`}
        src={src}
        currentResolutionIndex={currentResolutionIndex}
        isPlaying={streamsStore.isPlaying}
        isOnAir={streamsStore.isOnAir}
        isMuted={isMutedAudio}
        volumeLevel={volumeAudio / 100}
        sinkId={mediaDevicesStore.state.systemDevices.getSelections().audioOutput.currentDeviceId}
        onManifestParsed={(levels) => stream.setResolutions(levels)}
        onPlay={() => streamsStore.play()}
        onPause={(isAtEnd) => streamsStore.pause(isAtEnd)}
        onWatchLive={() => streamsStore.watchLive()}
        onPlayBack={() => streamsStore.watchPlayBack()}
        onErrorHandler={(error) => {
          // The handler shows nothing for a network error, so the hook has to learn of it here.
          if (error.cause === 'NETWORK_ERROR') noteNetworkTrouble();
          errorHandler.handleHlsError(error);
        }}
      />
      {watermarkVideo && <Watermark watermarkText={watermarkVideo} />}
    </div>
  );
});

/** Each stream gets a player of its own, which takes its errors along when it goes. */
export const StreamPlayerContainer = observer(function StreamPlayerContainer(props: Props) {
  const { activeStream } = props.streamsStore;
  return activeStream ? <StreamPlayer key={activeStream.id} {...props} stream={activeStream} /> : null;
});
