/*
 * Rebuilds the current record of media devices from older snapshots of devices, user media and
 * screen sharing. A valid current record takes precedence over the device and media snapshots, and
 * the sharing resolution is added only where the record has none. The small readers at the top
 * turn malformed parts into empty objects, lists or defaults, so the conversion can go through
 * nested data without checks at every step. `readLegacyMediaDevices` fetches the snapshots by key
 * and hands them to the assembler.
 */
import { isPlainObject } from './fields';
import { MEDIA_DEVICES_KEYS, mediaDevicesSchema, type MediaDevicesPreferences } from './mediaDevices';

const asPlainObject = (value: unknown) => (isPlainObject(value) ? value : {});
const asOptionalString = (value: unknown) => (typeof value === 'string' ? value : undefined);
const asBooleanOr = (value: unknown, fallback: boolean) => (typeof value === 'boolean' ? value : fallback);
const asArray = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const isString = (value: unknown) => typeof value === 'string';

/**
 * The record of devices made from the snapshots in which earlier versions kept it. Any part of these may be missing or
 * malformed: then the usual value takes its place.
 */
export function legacyMediaDevicesToPreferences(
  systemDevices: unknown,
  userMedia: unknown,
): MediaDevicesPreferences | undefined {
  // One usable snapshot is enough, the other then counting as empty. With neither, undefined tells
  // the caller that nothing was stored, which a record full of defaults would hide.
  if (!isPlainObject(systemDevices) && !isPlainObject(userMedia)) return undefined;
  return toPreferences(asPlainObject(systemDevices), asPlainObject(userMedia));
}

function toPreferences(system: Record<string, unknown>, userMedia: Record<string, unknown>): MediaDevicesPreferences {
  const chosen = asPlainObject(system.userDevices);
  const input = readDeviceEntry(chosen.audioInputDevice);
  const output = readDeviceEntry(chosen.audioOutputDevice);
  const video = readDeviceEntry(chosen.videoDevice);

  // Keeps devices that can at least be recognised and named. The stricter list below also needs
  // `id` and `groupId`, so a device without a group can still give its label but is neither stored
  // nor found as the current one.
  const labelled = asArray(asPlainObject(system.devices).items)
    .map(asPlainObject)
    .filter(({ deviceId, kind, label }) => [deviceId, kind, label].every(isString)) as LabelledDevice[];
  const devices = labelled.filter(isComplete).map(toStoredDevice);
  // The kind is compared too, as an input and an output may share an id such as 'default'. An
  // empty entry matches nothing, because its `device` is undefined and each `deviceId` here is a
  // string.
  const isChosen =
    (entry: Record<string, unknown>, wantedKind: string) => (device: { deviceId: string; kind: string }) =>
      device.deviceId === entry.device && device.kind === wantedKind;
  // Searches only the devices that are stored, so the current id always refers to an entry of
  // `devices`.
  const findCurrentId = (entry: Record<string, unknown>, kind: string) => devices.find(isChosen(entry, kind))?.deviceId;
  // Serves as the fallback where the snapshot has no label of its own, and for the output as the
  // only source.
  const findLabel = (entry: Record<string, unknown>, kind: string) => labelled.find(isChosen(entry, kind))?.label;

  const { volumeAudio } = userMedia;
  return {
    version: 1,
    devices,
    audioInput: {
      currentDeviceId: findCurrentId(input, 'audioinput'),
      echoCancellation: asBooleanOr(input.isActiveEchoCancellation, true),
      noiseSuppression: asBooleanOr(input.isActiveNoiseSuppression, false),
      preferredLabel: asOptionalString(input.selectedAudioInputDeviceLabel) ?? findLabel(input, 'audioinput'),
    },
    audioOutput: {
      currentDeviceId: findCurrentId(output, 'audiooutput'),
      preferredLabel: findLabel(output, 'audiooutput'),
    },
    hardware: {
      devicesWithoutAutoSync: asArray(asPlainObject(userMedia.supportedHardwareActions).devicesWithoutAutoSync).filter(
        (id) => typeof id === 'string',
      ),
    },
    userMedia: {
      audioVolume: isVolume(volumeAudio) ? volumeAudio : 1000,
      isMutedAudioByUser: asBooleanOr(userMedia.isMutedAudioByUser, false),
      isMutedVideoByUser: asBooleanOr(userMedia.isMutedVideoByUser, false),
      isSelfViewHidden: asBooleanOr(userMedia.isHiddenSelfView, true),
    },
    video: {
      currentDeviceId: findCurrentId(video, 'videoinput'),
      isMirrorEnabled: asBooleanOr(video.isActiveMirrorViewMode, true),
      preferredLabel: asOptionalString(video.selectedVideoDeviceLabel) ?? findLabel(video, 'videoinput'),
      resolutionId: asOptionalString(video.resolution),
    },
    videoBackground: {
      mode: findBackgroundMode(userMedia),
      selectedVideoSourceId: asOptionalString(userMedia.selectedVideoSourceId),
    },
  };
}

type LabelledDevice = { deviceId: string; kind: string; label: string; resolutions?: unknown };
type CompleteDevice = LabelledDevice & { id: string; groupId: string };

const isComplete = (device: LabelledDevice): device is CompleteDevice =>
  'id' in device && 'groupId' in device && isString(device.id) && isString(device.groupId);

function toStoredDevice({ deviceId, groupId, id, kind, label, resolutions }: CompleteDevice) {
  const resolutionIds = asArray(resolutions)
    .map((resolution) => asPlainObject(resolution).id)
    .filter((resolutionId) => typeof resolutionId === 'string');
  // Keeps apart an unknown list and an empty one: without an array the key is left out, while `[]`
  // gives `resolutionIds: []`. Spreading false adds nothing.
  return { deviceId, groupId, id, kind, label, ...(Array.isArray(resolutions) && { resolutionIds }) };
}

/** What was chosen for one kind of device. Without a device the rest of the entry says nothing. */
function readDeviceEntry(value: unknown) {
  const entry = asPlainObject(value);
  // `== null` covers undefined as well. The flags of such an entry are dropped with it, so a
  // stored `isActiveEchoCancellation: false` without a device reads as the default true.
  return entry.device == null ? {} : entry;
}

/**
 * The same range as the schema's `audioVolume`, so the result can pass it. 0 is kept as silence,
 * while 1200, 2.5 or '500' give way to 1000.
 */
const isVolume = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 1000;

/**
 * The old flags were separate, so several may be true at once: blur then wins over image, and
 * image over video.
 */
function findBackgroundMode(userMedia: Record<string, unknown>) {
  if (userMedia.isActiveBlurBackgroundMode === true) return 'blur';
  if (userMedia.isActiveReplaceBackgroundImageMode === true) return 'image';
  return userMedia.isActiveReplaceBackgroundVideoMode === true ? 'video' : 'none';
}

/** The stored record of devices; where there is no valid one, what earlier versions left instead. */
export function assembleLegacyMediaDevicesPreferences({
  preferences,
  systemDevices,
  userMedia,
  shareSettings,
}: Record<'preferences' | 'systemDevices' | 'userMedia' | 'shareSettings', unknown>):
  MediaDevicesPreferences | undefined {
  const decoded = mediaDevicesSchema.decode(preferences);
  // The two sources are not mixed: a valid record leaves the older snapshots unread, and an
  // invalid one is passed over entirely.
  const record = decoded.status === 'valid' ? decoded.value : legacyMediaDevicesToPreferences(systemDevices, userMedia);
  const resolutionId = asOptionalString(asPlainObject(shareSettings).resolution);
  // The record's own resolution wins. Without any to add, the record goes back as it is, which may
  // be undefined.
  if (record?.share?.resolutionId !== undefined || resolutionId === undefined) return record;
  // A resolution alone is worth keeping, but the schema requires the other sections, so a record
  // of defaults is made to carry it.
  return { ...(record ?? toPreferences({}, {})), share: { resolutionId } };
}

/** The same from the variant's own keys. `read` gives nothing for a text that is missing or can't be read. */
export function readLegacyMediaDevices(keys: readonly string[], read: (key: string) => unknown) {
  // The names are bound by position, so they must follow the order of `MEDIA_DEVICES_KEYS`. A key
  // that the variant doesn't have gives undefined without a call to `read`.
  const [preferences, systemDevices, userMedia, shareSettings] = MEDIA_DEVICES_KEYS.map((key) =>
    keys.includes(key) ? read(key) : undefined,
  );
  return assembleLegacyMediaDevicesPreferences({ preferences, systemDevices, userMedia, shareSettings });
}
