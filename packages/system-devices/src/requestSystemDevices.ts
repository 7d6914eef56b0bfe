export type ListedDevice = {
  /** Unique in a list, which `deviceId` is not: the default microphone and the default speaker share theirs. */
  id: string;
  /** Empty while the user hasn't allowed devices of this kind. */
  deviceId: string;
  groupId: string;
  kind: string;
  label: string;
};

type Platform = Pick<MediaDevices, 'enumerateDevices' | 'getUserMedia'>;

const INPUT_KINDS = ['audio', 'video'] as const;
export type InputKind = (typeof INPUT_KINDS)[number];

const PERMISSIONS = { audio: 'microphone', video: 'camera' } as const;

/** The kinds that have a device whose id is hidden, or one whose id isn't. */
const findKinds = (devices: readonly MediaDeviceInfo[], isHidden: boolean) =>
  INPUT_KINDS.filter((kind) =>
    devices.some((device) => device.kind === `${kind}input` && !device.deviceId === isHidden),
  );

/**
 * Makes the function that lists cameras, microphones and speakers in the browser's order. It opens none of them, unless the
 * browser hides their ids: then it asks the user, and a refusal only leaves the ids empty. A question that was closed isn't
 * repeated by itself, since browsers silence a page that asks too often.
 */
export function createSystemDevicesRequest(
  getPlatform: () => Platform,
  queryPermission = (name: PermissionName) => navigator.permissions.query({ name }),
) {
  const asked = new Set<InputKind>();
  /** The one that is open. */
  let question: Promise<void> | undefined;

  /** One kind that is forbidden would have the browser refuse the other too, without a question. */
  async function mayAsk(kind: InputKind): Promise<boolean> {
    try {
      return (await queryPermission(PERMISSIONS[kind])).state !== 'denied';
    } catch {
      return true; // not every browser tells
    }
  }

  async function askForDevices(platform: Platform, kinds: readonly InputKind[]): Promise<void> {
    const audio = kinds.includes('audio') && (await mayAsk('audio'));
    const video = kinds.includes('video') && (await mayAsk('video'));
    if (!audio && !video) return;
    if (audio) asked.add('audio');
    if (video) asked.add('video');
    try {
      const stream = await platform.getUserMedia({ audio, video });
      for (const track of stream.getTracks()) track.stop();
    } catch {
      // Refused or busy: the next list tells what the page may use.
    }
  }

  /**
   * `cached`: the last list. Some browsers tell a label only while the device is open. `wanted`: the kind that the user is
   * looking for just now. They are asked for that one, whatever they answered before, and for no other.
   */
  return async (cached: readonly ListedDevice[] = [], wanted?: InputKind): Promise<ListedDevice[]> => {
    const platform = getPlatform();
    let devices = await platform.enumerateDevices();
    const hidden = findKinds(devices, true);
    if (hidden.length === 0) {
      question = undefined; // it was answered, though the devices may hang as they open
    } else if (!question || findKinds(devices, false).length === 0) {
      // Whoever has some devices doesn't wait: in a call the question for the camera may stay unread while a headset fails.
      const kinds = hidden.filter((kind) => (wanted ? kind === wanted : !asked.has(kind)));
      question ??= askForDevices(platform, kinds).finally(() => {
        question = undefined;
      });
      await question;
      devices = await platform.enumerateDevices();
    }
    // What was allowed "this time" ends by itself, and then takes another question.
    for (const kind of findKinds(devices, false)) asked.delete(kind);
    const listed = devices.map((device) => toListedDevice(device, cached));
    return [...new Map(listed.map((device) => [device.id, device])).values()];
  };
}

export const requestSystemDevices = createSystemDevicesRequest(() => navigator.mediaDevices);

function toListedDevice(device: MediaDeviceInfo, cached: readonly ListedDevice[]): ListedDevice {
  const { deviceId, groupId, kind } = device;
  const label = device.label || (cached.find((old) => old.kind === kind && old.deviceId === deviceId)?.label ?? '');
  return { id: `${deviceId}${label}${kind}`, deviceId, groupId, kind, label };
}
