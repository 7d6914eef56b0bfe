/**
 * Builds functions that pick from device lists. The criterion comes first and the list last, so a
 * finished picker takes one argument and fits into `pipe`. The given list is left unchanged.
 */
type WithKind = { kind: string };
type WithLabel = { label: string };
type WithDeviceId = { deviceId: string };

/**
 * An undefined list counts as empty.
 */
const resolveGetDevicesByKind =
  (kind: MediaDeviceKind) =>
  <Device extends WithKind>(devices: readonly Device[] = []): Device[] =>
    devices.filter((device) => device.kind === kind);

/** Pick devices from a list of cameras, microphones and loudspeakers. */
export const devicesResolvers = Object.freeze({
  getVideoDevices: resolveGetDevicesByKind('videoinput'),
  getAudioInputDevices: resolveGetDevicesByKind('audioinput'),
  getAudioOutputDevices: resolveGetDevicesByKind('audiooutput'),

  resolveGetDevicesByLabel:
    (label: string) =>
    <Device extends WithLabel>(devices: readonly Device[]): Device[] =>
      devices.filter((device) => device.label === label),

  // `resolveFilterExcludingDevices('deviceId')('a')` drops the devices whose `deviceId` is `'a'`,
  // and keeps the order of the rest.
  resolveFilterExcludingDevices:
    <Key extends string>(key: Key) =>
    (value: unknown) =>
    <Device extends { [key in Key]: unknown }>(devices: readonly Device[]): Device[] =>
      devices.filter((device) => device[key] !== value),

  findDeviceById:
    (deviceId: string) =>
    <Device extends WithDeviceId>(devices: readonly Device[]): Device | undefined =>
      devices.find((device) => device.deviceId === deviceId),
});
