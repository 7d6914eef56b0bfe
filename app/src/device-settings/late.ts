import './deviceSettings.css';

export { AudioInputDevicesList, AudioOutputDevicesList } from './audio/AudioDevicesLists';
export { SettingsDevicesAudioAsideContent } from './audio/SettingsDevicesAudioAsideContent';
export { UserAudioInputLevel } from './audio/UserAudioInputLevel';
export { VolumeAudioOutput } from './audio/volumeSliders';
export {
  BlurBackgroundMode,
  ReplaceBackgroundImageModeFast,
  ReplaceBackgroundVideoModeFast,
} from './background/backgroundModes';
export { AsideInfoInterpreter } from './interpretation/AsideInfoInterpreter';
export { ChannelsSettingsAction } from './interpretation/ChannelsSettingsAction';
export { InputChannelActions } from './interpretation/InputChannelActions';
export { InterpreterChannelsSettings } from './interpretation/InterpreterChannelsSettings';
export { InterpreterMuteHold } from './interpretation/InterpreterMuteHold';
export { InterpreterSettings } from './interpretation/InterpreterSettings';
export { TranslationDirectionsActions } from './interpretation/TranslationDirectionsActions';
export { SettingsDevicesVideoAsideContent } from './video/SettingsDevicesVideoAsideContent';
export { VideoDevicesList } from './video/VideoDevicesList';
