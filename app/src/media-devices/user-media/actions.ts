/*
 * Maps the user-media actions of the contract to methods of the `userMedia` model. Most go through
 * `change`, which sees nothing but that model; those that need a service or a condition use
 * `syncAction` directly. The user's own mutes also set the server's flag while the server has
 * control, whereas the actions named after the server set that side alone.
 */
import type { UserMediaActions } from '../contracts';
import { syncAction, type ActionFactories } from '../store/defineAction';
import type { UserMediaInstance } from './UserMedia';

/**
 * `Parameters` defaults to void for the actions that take none.
 */
const change = <Parameters = void>(run: (userMedia: UserMediaInstance, parameters: Parameters) => void) =>
  syncAction<Parameters>(({ instance }, parameters) => run(instance.userMedia, parameters));

export const userMediaActions: ActionFactories<UserMediaActions> = {
  setLocalMediaMute: change((userMedia, { device, isMuted }) => {
    // Touches the client's side alone. Under server control with `isMutedAudioByServer` set,
    // unmuting here leaves `isMutedAudio` true; `unmuteAudioFromClient` below clears that flag
    // too.
    if (device === 'microphone') {
      if (isMuted) userMedia.muteAudioFromUser();
      else userMedia.unmuteAudioFromClient();
    } else if (isMuted) userMedia.muteVideoFromUser();
    else userMedia.unmuteVideoFromClient();
  }),
  muteAudioFromUser: change((userMedia) => {
    userMedia.muteAudioFromUser();
    // Without server control this does nothing, and the flag keeps what the server last told.
    userMedia.setMutedAudioByServerIfServerControl(true);
  }),
  muteAudioAutomatically: change((userMedia) => {
    // From volume 400 this remembers 400 and sets 0. A second automatic mute keeps the 400, so
    // `endAutomaticMute` still returns to it.
    userMedia.muteAudioAutomatically();
    userMedia.setMutedAudioByServerIfServerControl(true);
  }),
  unmuteAudioFromClient: syncAction(({ instance: { userMedia }, services }) => {
    // Opening the microphone is also a reason to try a busy one again; `selectRealMic` does that
    // without lifting a mute.
    services.userAudioTrackService.retryBusy();
    userMedia.unmuteAudioFromClient();
    userMedia.setMutedAudioByServerIfServerControl(false);
  }),
  endAutomaticMute: change((userMedia) => userMedia.endAutomaticMute()),
  muteVideoFromUser: change((userMedia) => {
    userMedia.muteVideoFromUser();
    userMedia.setMutedVideoByServerIfServerControl(true);
  }),
  unmuteVideoFromClient: change((userMedia) => {
    userMedia.unmuteVideoFromClient();
    userMedia.setMutedVideoByServerIfServerControl(false);
  }),
  muteAudioFromServer: change((userMedia) => userMedia.setMutedAudioByServer(true)),
  unmuteAudioFromServer: change((userMedia) => userMedia.setMutedAudioByServer(false)),
  muteVideoFromServer: change((userMedia) => userMedia.setMutedVideoByServer(true)),
  unmuteVideoFromServer: change((userMedia) => userMedia.setMutedVideoByServer(false)),
  blockVideoByServer: change((userMedia) => userMedia.setBlockedVideoByServer(true)),
  unblockVideoByServer: change((userMedia) => userMedia.setBlockedVideoByServer(false)),
  setServerControl: change((userMedia) => userMedia.setServerControl(true)),
  unsetServerControl: change((userMedia) => userMedia.setServerControl(false)),
  startRequestStatusPermission: change((userMedia) => userMedia.setRequestedStatusPermission(true)),
  stopRequestStatusPermission: change((userMedia) => userMedia.setRequestedStatusPermission(false)),
  selectRealMic: syncAction(({ services }) => services.userAudioTrackService.retryBusy()),
  saveAudioInputVolume: change((userMedia) => userMedia.saveVolumeAudio()),
  setAudioInputVolume: change((userMedia, volume) => userMedia.setVolumeAudio(volume)),
  setSelfViewHidden: change((userMedia, isHidden) => userMedia.setSelfViewHidden(isHidden)),
  hideSelfView: syncAction(({ instance }) => instance.userMedia.setSelfViewHidden(true), {
    // Turns false once the self view is hidden, which is when the condition of `showSelfView` can
    // turn true.
    canRun: ({ instance }) => instance.userMedia.canHideSelfView,
  }),
  showSelfView: syncAction(({ instance }) => instance.userMedia.setSelfViewHidden(false), {
    canRun: ({ instance }) => instance.userMedia.canShowSelfView,
  }),
};
