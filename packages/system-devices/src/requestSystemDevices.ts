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

/** What devices may take to open after the answer. The page starts with their list, whether or not a camera hangs. */
const OPENING_PATIENCE = 5000;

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
  let question = Promise.resolve();

  /** One kind that is forbidden would have the browser refuse the other too, without a question. */
  async function mayAsk(kind: InputKind): Promise<boolean> {
    try {
      return (await queryPermission(PERMISSIONS[kind])).state !== 'denied';
    } catch {
      return true; // not every browser tells
    }
  }

  /** The question has been answered, but the devices don't open. Never fulfils where the browser doesn't tell. */
  const whenOverdue = () =>
    new Promise<void>((resolve) => {
      const onAnswer = () => setTimeout(resolve, OPENING_PATIENCE);
      for (const name of Object.values(PERMISSIONS))
        queryPermission(name)
          .then((permission) => permission.addEventListener('change', onAnswer, { once: true }))
          .catch(() => {});
    });

  async function askForDevices(platform: Platform, isWanted: (kind: InputKind) => boolean): Promise<void> {
    const audio = isWanted('audio') && (await mayAsk('audio'));
    const video = isWanted('video') && (await mayAsk('video'));
    if (!audio && !video) return;
    if (audio) asked.add('audio');
    if (video) asked.add('video');
    try {
      const opening = platform.getUserMedia({ audio, video }).then((stream) => {
        for (const track of stream.getTracks()) track.stop();
      });
      await Promise.race([opening, whenOverdue()]);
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
    if (hidden.length > 0) {
      const isWanted = (kind: InputKind) => hidden.includes(kind) && (wanted ? kind === wanted : !asked.has(kind));
      question = question.then(() => askForDevices(platform, isWanted));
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
