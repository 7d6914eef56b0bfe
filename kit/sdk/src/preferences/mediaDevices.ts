/*
 * Describes the current record of media devices: the known devices, the choice and switches for
 * each kind, volume, sharing and video background. The derived type, the key list and the schema
 * are what the conversion of older snapshots builds on, so a change to a required field must be
 * matched there.
 */
import {
  arrayField,
  BOOLEAN_FIELD,
  enumField,
  objectField,
  optionalField,
  STRING_ARRAY_FIELD,
  STRING_FIELD,
  type ValueOf,
} from './fields';
import { createPreferenceSchema } from './preferenceSchema';

const TEXT = optionalField(STRING_FIELD);

/**
 * `version` accepts only 1, so a record with another number is refused as a whole. The sections
 * for audio, hardware, user media, video and background must be present even when nothing is
 * chosen, whereas `share` and `devices` may be missing. Volume is a whole number from 0 to 1000,
 * but `blurStrength` a fraction from 0 to 1.
 */
const MEDIA_DEVICES_FIELD = objectField({
  version: enumField(1),
  share: optionalField(objectField({ resolutionId: TEXT })),
  devices: optionalField(
    arrayField(
      objectField({
        deviceId: STRING_FIELD,
        groupId: STRING_FIELD,
        id: STRING_FIELD,
        kind: STRING_FIELD,
        label: STRING_FIELD,
        resolutionIds: optionalField(STRING_ARRAY_FIELD),
      }),
    ),
  ),
  audioInput: objectField({
    currentDeviceId: TEXT,
    preferredLabel: TEXT,
    echoCancellation: BOOLEAN_FIELD,
    noiseSuppression: BOOLEAN_FIELD,
  }),
  audioOutput: objectField({ currentDeviceId: TEXT, preferredLabel: TEXT }),
  hardware: objectField({ devicesWithoutAutoSync: STRING_ARRAY_FIELD }),
  userMedia: objectField({
    audioVolume: { kind: 'integer', minimum: 0, maximum: 1000 },
    isMutedAudioByUser: BOOLEAN_FIELD,
    isMutedVideoByUser: BOOLEAN_FIELD,
    isSelfViewHidden: BOOLEAN_FIELD,
  }),
  video: objectField({
    currentDeviceId: TEXT,
    preferredLabel: TEXT,
    isMirrorEnabled: BOOLEAN_FIELD,
    resolutionId: TEXT,
  }),
  videoBackground: objectField({
    mode: enumField('none', 'blur', 'image', 'video'),
    blurStrength: optionalField({ kind: 'number', minimum: 0, maximum: 1 }),
    selectedVideoSourceId: TEXT,
  }),
});
export type MediaDevicesPreferences = ValueOf<typeof MEDIA_DEVICES_FIELD>;

/** The first key holds the record itself. Earlier versions spread the same over the others. */
export const MEDIA_DEVICES_KEYS = [
  '14:mediaDevicesPreferences',
  '14:systemDevicesStore',
  '14:userMediaStore',
  '14:shareSettingsStore',
] as const;

export const mediaDevicesSchema = createPreferenceSchema({
  id: 'mediaDevicesPreferences',
  legacyKeys: MEDIA_DEVICES_KEYS,
  writable: true,
  field: MEDIA_DEVICES_FIELD,
});
