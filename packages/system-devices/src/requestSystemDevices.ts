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

type InputKind = 'audio' | 'video';

const PERMISSIONS = { audio: 'microphone', video: 'camera' } as const;

/**
 * Makes the function that lists cameras, microphones and speakers in the browser's order. It opens none of them, unless the
 * browser hides their ids: then it asks the user, once for each kind, and a refusal only leaves the ids empty.
 */
export function createSystemDevicesRequest(
  getPlatform: () => Platform,
  queryPermission = (name: PermissionName) => navigator.permissions.query({ name }),
) {
  const asked = new Set<InputKind>();
  let question = Promise.resolve();

  /** One kind that is forbidden would have the browser refuse the other too, without a question. */
  async function mayAsk(kind: InputKind): Promise<boolean> {
    if (asked.has(kind)) return false;
    try {
      return (await queryPermission(PERMISSIONS[kind])).state !== 'denied';
    } catch {
      return true; // not every browser tells
    }
  }

  async function askForDevices(platform: Platform, hidden: Record<InputKind, boolean>): Promise<void> {
    const audio = hidden.audio && (await mayAsk('audio'));
    const video = hidden.video && (await mayAsk('video'));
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

  /** `cached`: the last list. Some browsers tell a label only while the device is open. */
  return async (cached: readonly ListedDevice[] = []): Promise<ListedDevice[]> => {
    const platform = getPlatform();
    let devices = await platform.enumerateDevices();
    const isHidden = (kind: MediaDeviceKind) => devices.some((device) => device.kind === kind && !device.deviceId);
    const hidden = { audio: isHidden('audioinput'), video: isHidden('videoinput') };
    if (hidden.audio || hidden.video) {
      question = question.then(() => askForDevices(platform, hidden));
      await question;
      devices = await platform.enumerateDevices();
    }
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
