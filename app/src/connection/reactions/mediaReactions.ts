import { watchReaction } from '@pelora/framework';

import { runCleanup } from '../failures';
import { watchWhile } from '../model/subscribers';
import { defineReaction, reportFailure } from './defineReaction';

/** A call that lives on one source ends when that source is gone. */
const defineSourceRemovalReaction = (kind: 'camera' | 'screen') =>
  defineReaction(
    (coreApi) => coreApi.mediaPlatform?.sourceRemoval,
    (port, { model, sip, own, isAlive }) => {
      const source = port[kind];
      if (!source) return;
      const handleSource = (sourceId: string | undefined) => {
        port.hideShareErrors();
        if (sourceId || !source.hasSourceType() || port.hasDeviceSettingsStepActive()) return;
        port.showSourceNotAvailable();
        if (model.isCallInProgress) void reportFailure(sip.hangUp(), port, isAlive);
      };
      own(watchReaction(() => source.getSourceId(), handleSource));
    },
  );

export const CameraSourceRemovalReaction = defineSourceRemovalReaction('camera');
export const ScreenSourceRemovalReaction = defineSourceRemovalReaction('screen');

/** A call that exists only for its presentation ends with it. */
export const PresentationStoppedByServerReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.presentationStop,
  (port, { model, sip, own, isAlive }) => {
    // The connector begins to stop before it says why, so the presentation may have left "active" by then.
    const isPresenting = () => model.isActiveShare || model.statusesRoot.presentation.isStopping();
    const handleStop = () => {
      void reportFailure(sip.hangUp(), port, isAlive);
      port.showStoppedPresentationFromServer();
    };
    own(
      watchWhile(
        () => model.isCallActive && isPresenting() && port.hasPresentationSecondStreamCall(),
        () => sip.subscribe('stopped-presentation-by-server-command', handleStop),
      ),
    );
  },
);

/** A shared picture takes the place of the camera's for as long as it is there. */
export const CallVideoTrackReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.videoTracks,
  (port, { model, sip, coreApi, own }) => {
    const send = (videoTrack: MediaStreamTrack | undefined, isDetail: boolean) => {
      if (videoTrack) sip.sendVideoTrack({ videoTrack, isDetail });
    };
    const watchCamera = () =>
      watchReaction(
        () => coreApi.userMedia.getVideoTrackForCall(),
        (track) => send(track, port.hasScreenShareVideoSource()),
      );
    const watchTracks = () => {
      const stops = [
        watchReaction(
          () => port.getShareVideoTrack(),
          (track) => send(track, true),
          { fireImmediately: true },
        ),
        watchWhile(() => !port.getShareVideoTrack(), watchCamera, { fireImmediately: true }),
      ];
      return () => runCleanup(...stops);
    };
    own(watchWhile(() => model.isCallOrPurgatory, watchTracks));
  },
);

export const ShareAudioReaction = defineReaction(
  (coreApi) => coreApi.mediaPlatform?.shareAudio,
  (port, { model, audioMixSender: mix, own }) => {
    const getTrack = () => port.getShareMediaStream()?.getAudioTracks()[0];
    // In one watch: a track that takes another's place has to be muted like that one.
    const watchShare = () =>
      watchReaction(
        () => ({ track: getTrack(), isEnabled: port.hasEnabledCaptureAudio() }),
        ({ track, isEnabled }) => {
          mix.maybeSendShareAudioTrack(track && port.getShareMediaStream());
          if (track && isEnabled) mix.unmuteShareAudioTrack();
          else mix.muteShareAudioTrack();
        },
        { compare: 'shallow', fireImmediately: true },
      );
    own(watchWhile(() => model.isCallActive, watchShare, { onLeave: () => mix.cancelShareAudioTrack() }));
    own(() => mix.releaseAudioMix());
  },
);
