/*
 * Connects the public sound test actions to the two services. The microphone actions return at
 * once and show their outcome in the state, while starting and stopping the speaker test, and
 * choosing a speaker, can be awaited.
 */
import type { SoundTestActions } from '../contracts';
import { asyncAction, syncAction, type ActionFactories } from '../store/defineAction';

export const soundTestActions: ActionFactories<SoundTestActions> = {
  startAudioInputTest: syncAction(({ services }, caller) => services.audioInputTestService.start(caller)),
  stopAudioInputTest: syncAction(({ services }, owner) => services.audioInputTestService.stop(owner)),
  playAudioInputTest: syncAction(({ services }, wish) => services.audioInputTestService.play(wish)),
  cancelAudioInputTest: syncAction(({ services }, owner) => services.audioInputTestService.cancel(owner)),
  setAudioInputTestVolume: syncAction(({ services }, wish) => services.audioInputTestService.setVolume(wish)),
  seekAudioInputTest: syncAction(({ services }, wish) => services.audioInputTestService.seek(wish)),
  startAudioOutputTest: asyncAction(({ services }, sound) => services.audioOutputTestService.start(sound)),
  stopAudioOutputTest: asyncAction(({ services }) => services.audioOutputTestService.stop()),
  setAudioOutputTestVolume: syncAction(({ services }, volume) => services.audioOutputTestService.setVolume(volume)),
  selectAudioOutputDevice: asyncAction(async ({ instance, services: { audioOutputTestService } }, deviceId) => {
    // Without an owner this ends any sound, a recording being played included, and waits until it
    // is silent, so that no sound is still playing when the speaker changes.
    await audioOutputTestService.stop();
    // The service may have been destroyed during the wait, and then the choice is no longer
    // applied.
    if (!audioOutputTestService.isServiceDestroyed)
      instance.systemDevices.userDevices.audioOutputDevice.selectDeviceFromId(deviceId);
  }),
};
