import type { BackgroundActions, NamedImage } from '../contracts';
import type { MediaContext } from '../store/context';
import { asyncAction, syncAction, type ActionFactories } from '../store/defineAction';

const settings = ({ instance }: MediaContext) => instance.userMedia.settingsVideoProcessing;

export const backgroundActions: ActionFactories<BackgroundActions> = {
  setVideoBackgroundMode: syncAction((context, mode) => settings(context).setMode(mode)),
  setVideoBackgroundBlurStrength: syncAction((context, strength) => settings(context).setBlurStrength(strength)),
  setVideoBackgroundImage: asyncAction((context, { name, ...image }: NamedImage) =>
    settings(context).background.setImage({ ...image, id: name }),
  ),
  resetVideoBackgroundImage: syncAction((context) => settings(context).background.reset()),
  selectVideoBackgroundSource: syncAction((context, id) => settings(context).selectVideoSource(id)),
};
