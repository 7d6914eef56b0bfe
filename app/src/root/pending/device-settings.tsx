/*
 * Supplies the settings panels for audio, video, channels and interpreting with titles but no
 * content, and fills the device and interpreter controls with components that draw nothing.
 */
import { messagesDescriptors } from '@pelora/translations';

import type { DeviceControlSlots, InterpreterBarSlots } from '../../in-call';
import { emptyPanel, emptyRoomSlot, Nothing } from './standIns';

export const createAudioSettingsPanel = emptyPanel(messagesDescriptors.audioSettings);
export const createVideoSettingsPanel = emptyPanel(messagesDescriptors.videoSettings);
export const createChannelSettingsPanel = emptyPanel(messagesDescriptors.audioChannelsSettings);
export const createInterpreterPanel = emptyPanel(messagesDescriptors.interpreterSettings);
/**
 * Unlike a plain slot, this one is called with the kind of room as a second argument.
 */
export const createAudioChannelSettings = emptyRoomSlot;

export const createInterpreterControls = (_parts: object): InterpreterBarSlots => ({
  InterpreterInfo: Nothing,
  InputChannelActions: Nothing,
  TranslationDirectionActions: Nothing,
  HoldToMuteButton: Nothing,
});

/**
 * Every slot gets a component, because React throws when it is asked to render undefined. The
 * return type makes a missing required slot a compile error.
 */
export const createDeviceControls = (_parts: object): DeviceControlSlots => ({
  AudioInputDevicesList: Nothing,
  AudioOutputDevicesList: Nothing,
  VideoDevicesList: Nothing,
  UserAudioInputLevel: Nothing,
  VolumeAudioOutput: Nothing,
  BlurBackgroundMode: Nothing,
  ReplaceBackgroundImageModeFast: Nothing,
  ReplaceBackgroundVideoModeFast: Nothing,
});
