/*
 * Passes the background's public actions on to the settings. All but the strength of the blur are
 * first announced as the user's choice, so that an effect that then fails is switched off.
 */
import type { BackgroundActions, NamedImage } from '../contracts';
import type { MediaContext } from '../store/context';
import { asyncAction, syncAction, type ActionFactories } from '../store/defineAction';

const settings = ({ instance }: MediaContext) => instance.userMedia.settingsVideoProcessing;

/**
 * The note lapses in the next microtask, so the change has to follow in the same synchronous run.
 */
function choose({ instance, services }: MediaContext) {
  services.videoProcessingService.noteChoice();
  return instance.userMedia.settingsVideoProcessing;
}

export const backgroundActions: ActionFactories<BackgroundActions> = {
  setVideoBackgroundMode: syncAction((context, mode) => choose(context).setMode(mode)),
  setVideoBackgroundBlurStrength: syncAction((context, strength) => settings(context).setBlurStrength(strength)),
  setVideoBackgroundImage: asyncAction((context, { name, ...image }: NamedImage) =>
    choose(context).background.setImage({ ...image, id: name }),
  ),
  resetVideoBackgroundImage: syncAction((context) => choose(context).background.reset()),
  selectVideoBackgroundSource: syncAction((context, id) => choose(context).selectVideoSource(id)),
};
