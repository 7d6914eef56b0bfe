/*
 * Draws the microphone and the camera button from the device states in the media store. Both map
 * one of three control states to colors, icon and title, and a click goes back to the store, which
 * decides what it does. Extra hints explain a state that the user did not choose or may have
 * overlooked.
 */
import { CircularProgress, Fab, type FabProps, Tooltip } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../../shared';
import type { ControlState, UserMediaActionsStore } from './UserMediaActionsStore';

type Props = { store: UserMediaActionsStore; testid: string };

const SHAPE = { mini: true, flat: true, shape: 'rounded-square', positionTooltip: 'top' } as const;

const COLORS: Record<ControlState, Pick<FabProps, 'color' | 'colorIcon'>> = {
  MUTED: { color: 'transparent', colorIcon: 'error' },
  MUTED_BY_SERVER: { color: 'orange' },
  UNMUTED: { color: 'primary' },
};

const LICENSES = {
  AUDIO_ONLY_LICENSE: texts.audioLicenseIsBeingUsed,
  AUDIO_PLUS_CONTENT_LICENSE: texts.audioPlusPresentationLicenseIsBeingUsed,
};

export const MicButton = observer(function MicButton({ store, testid }: Props) {
  const formatMessage = useMessages();
  const { state, isAvailable, isDisabled } = store.mic;
  // `MUTED_BY_SERVER` is not counted as muted here: the icon and title are those of a microphone
  // that is on, and the orange color and the tooltip tell the difference.
  const isMuted = state === 'MUTED';
  const title = isMuted ? texts.turnOnMic : texts.turnOffMic;
  // Closing the reminder leaves the microphone muted and just turns off the hint in the store.
  return (
    <>
      <Fab
        {...SHAPE}
        {...COLORS[state]}
        icon={isMuted ? 'mic_off' : 'mic'}
        title={formatMessage(isAvailable ? title : texts.noAvailableAudioInputSource)}
        tooltip={state === 'MUTED_BY_SERVER' ? formatMessage(texts.micIsMutedByServer) : undefined}
        disabled={isDisabled}
        isOnAir={!isMuted}
        testid={testid}
        onClick={() => store.toggleMic()}
      />
      {isMuted && store.flags.isMutedHintVisible && (
        <div className="call-media__reminder" role="status">
          <Tooltip type="primary" onClose={() => store.set({ isMutedHintEnabled: false })}>
            {formatMessage(texts.yourMicIsMuted)}
          </Tooltip>
        </div>
      )}
    </>
  );
});

export const CamButton = observer(function CamButton({ store, testid }: Props) {
  const formatMessage = useMessages();
  const { state, isAvailable, isDisabled, isBlocked, isPermissionRequested } = store.camera;
  const isMuted = state === 'MUTED';
  const title = isMuted ? texts.turnOnVideocam : texts.turnOffVideocam;
  // Finds a text just for a blocked camera with a license in the table; otherwise it is falsy, and
  // a mute by the server may supply the tooltip. When both apply, the license wins.
  const license = isBlocked && store.license && LICENSES[store.license];
  const tooltip = license || (state === 'MUTED_BY_SERVER' && texts.videoCamIsMutedByServer);
  // A blocked camera takes the orange of `MUTED_BY_SERVER` whatever its state, while the icon and
  // title still follow `state`.
  return (
    <Fab
      {...SHAPE}
      {...COLORS[isBlocked ? 'MUTED_BY_SERVER' : state]}
      icon={isMuted ? 'videocam_off' : 'videocam'}
      title={formatMessage(isAvailable ? title : texts.noAvailableVideoSource)}
      tooltip={tooltip ? formatMessage(tooltip) : undefined}
      loader={
        isPermissionRequested && state !== 'UNMUTED' && <CircularProgress active size="small" alignment="center" />
      }
      disabled={isDisabled}
      isOnAir={!isMuted}
      testid={testid}
      onClick={() => store.toggleCamera()}
    />
  );
});
