/*
 * Builds, for one device, the four actions that the server can order. Camera and microphone each
 * supply a switch of the same shape, and the shared actions reach the device through it. What
 * happens at once runs directly; what follows an answer goes through `guard`, since by then a
 * newer command or the call's end may have overtaken it.
 */
import { createFeatureLogger } from '@pelora/features';

import type { ConnectionStateCoreApi, MediaDevice } from '../../ports';

const log = createFeatureLogger('resolveProcessServerCommands: resolveProcessServerCommandsByType');

/**
 * Expands to four names, such as `processStartForced` and `processStopNotForced`, which are the
 * keys of the resolved record.
 */
export type ServerCommandName = `process${'Start' | 'Stop'}${'Forced' | 'NotForced'}`;

type Inputs = Pick<ConnectionStateCoreApi, 'userMedia' | 'appSettings'> & {
  device: MediaDevice;
  /** Runs the step only while this command is the device's newest one, in a call that goes on. */
  guard: (step: () => void) => void;
  hasAudioCallType: () => boolean;
  /** Asks the server for the camera; never rejects. */
  cameraPermission: () => Promise<void>;
  confirmEnable: () => Promise<unknown>;
  sendRefusal: () => void;
  showEnabled: () => void;
  showDisabled: () => void;
};

type DeviceSwitch = {
  type: 'audio' | 'video';
  isMuted: () => boolean;
  isRemoteControlAllowed: () => boolean;
  mute: () => void;
  unmute: () => void;
  muteFromServer: () => void;
  unmuteFromServer: () => void;
};

/** What each of the server's four commands does to one device. */
export function resolveProcessServerCommands(inputs: Inputs): Record<ServerCommandName, () => void> {
  const toggle = inputs.device === 'camera' ? resolveToggleMuteCamera(inputs) : resolveToggleMuteMicrophone(inputs);
  return resolveProcessServerCommandsByType(toggle, inputs);
}

/** A forced command works the user's own switch; one that isn't only imposes or lifts the server's mute. */
function resolveProcessServerCommandsByType(toggle: DeviceSwitch, inputs: Inputs) {
  const { userMedia, guard, showEnabled, showDisabled } = inputs;
  const note = (step: string, ...values: unknown[]) => log(`${toggle.type} - ${step}`, ...values);

  // The device stays as it is until the user answers. A no and a failure both end in a refusal to
  // the server.
  async function startWithDialog() {
    note('processUnmuteWithConfirm');
    try {
      await inputs.confirmEnable();
      guard(toggle.unmute);
    } catch (error) {
      note('startWithDialog, error: ', error);
      guard(inputs.sendRefusal);
    }
  }

  function startWithNotify() {
    note('startWithNotify');
    guard(toggle.unmute);
    showEnabled();
  }

  return {
    processStartForced() {
      note('processStartForced');
      // Set before the check, so control is taken even of a device that is already on.
      userMedia.setServerControl();
      if (!toggle.isMuted()) return;
      if (toggle.isRemoteControlAllowed()) startWithNotify();
      else void startWithDialog();
    },
    processStartNotForced() {
      note('processStartNotForced');
      // A command that isn't forced ends the control that an earlier forced one took.
      userMedia.unsetServerControl();
      toggle.unmuteFromServer();
      showEnabled();
    },
    processStopForced() {
      note('processStopForced');
      // Read before `mute`, after which the device would count as off and the notice would be
      // lost.
      const wasOn = !toggle.isMuted();
      userMedia.setServerControl();
      // Also a device that is only unplugged: it would be on when it comes back.
      toggle.mute();
      if (wasOn) showDisabled();
    },
    processStopNotForced() {
      note('processStopNotForced');
      userMedia.unsetServerControl();
      toggle.muteFromServer();
      showDisabled();
    },
  };
}

function resolveToggleMuteMicrophone({ userMedia, appSettings }: Inputs): DeviceSwitch {
  return {
    type: 'audio',
    isMuted: () => userMedia.getMediaState().isMutedAudio,
    // Asked on each forced start of a muted device, so a changed setting counts from the next one
    // on.
    isRemoteControlAllowed: () => appSettings.hasEnabledRemoteControlMicrophone(),
    mute() {
      log('muteMic');
      userMedia.muteAudioFromUser();
      userMedia.muteAudioByServerIfServerControl();
    },
    unmute() {
      log('unmuteMic');
      userMedia.useRealMic();
      userMedia.unmuteAudioFromClient();
      userMedia.unmuteAudioByServerIfServerControl();
    },
    muteFromServer: userMedia.muteAudioFromServer,
    unmuteFromServer: userMedia.unmuteAudioFromServer,
  };
}

function resolveToggleMuteCamera(inputs: Inputs): DeviceSwitch {
  const { userMedia, appSettings, guard } = inputs;
  const unmuteNow = () => {
    log('unmuteCam');
    // Each step is checked again here, because in an audio call this runs only after the server's
    // answer.
    guard(userMedia.unmuteVideoFromClient);
    guard(userMedia.unmuteVideoByServerIfServerControl);
  };
  return {
    type: 'video',
    isMuted: () => userMedia.getMediaState().isMutedVideo,
    isRemoteControlAllowed: () => appSettings.hasEnabledRemoteControlCamera(),
    mute() {
      log('muteCam');
      userMedia.muteVideoFromUser();
      userMedia.muteVideoByServerIfServerControl();
    },
    unmute() {
      // The permission promise resolves on a no as well, so `unmuteNow` follows either way; the
      // block that a no has set by then is separate from the user's switch.
      if (inputs.hasAudioCallType()) inputs.cameraPermission().then(unmuteNow).catch(log);
      else unmuteNow();
    },
    muteFromServer: userMedia.muteVideoFromServer,
    unmuteFromServer: userMedia.unmuteVideoFromServer,
  };
}
