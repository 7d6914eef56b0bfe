/**
 * Gives the rules that turn what a camera can do and how it is set now into one constraint per
 * control, without keeping any state. Defaults come from the capabilities, and the present
 * settings are then read against those defaults. A control that the camera lacks has no entry in
 * the results, so callers can test for presence. For focusDistance and colorTemperature a
 * constraint also carries a mode, which says whether the camera or the user decides.
 */
export const POSITION_CONTROLS = ['focusDistance', 'zoom', 'pan', 'tilt'] as const;
export const COLOR_PALETTE_CONTROLS = [
  'sharpness',
  'saturation',
  'brightness',
  'contrast',
  'colorTemperature',
] as const;
export const CONTROLS = [...POSITION_CONTROLS, ...COLOR_PALETTE_CONTROLS];

export type ControlName = (typeof CONTROLS)[number];
export type Range = { min: number; max: number; step: number };
export type Capabilities = Partial<Record<ControlName, Range>>;
export type Constraint = { value: number; mode?: Record<string, string> };
export type Constraints = Partial<Record<ControlName, Constraint>>;
type CameraSettings = Partial<Record<ControlName, number> & Record<ModeKey, string>>;

type ModeKey = 'focusMode' | 'whiteBalanceMode';

/** The controls that the camera can also set by itself, with the setting that says who does. */
const MODE_KEYS: Partial<Record<ControlName, ModeKey>> = {
  focusDistance: 'focusMode',
  colorTemperature: 'whiteBalanceMode',
};

function mapControls(toConstraint: (name: ControlName) => Constraint | undefined): Constraints {
  // Leaves out the names without a constraint, so that a missing key, not a key with undefined,
  // means there is nothing to set.
  return Object.fromEntries(CONTROLS.map((name) => [name, toConstraint(name)]).filter(([, constraint]) => constraint));
}

function getDefaultValue(name: ControlName, { min, max }: Range): number {
  // Not every camera has 0 in its range.
  if (name === 'pan' || name === 'tilt') return Math.min(Math.max(0, min), max);
  // Zoom and focus start at their lowest value, the others in the middle, rounded down: a
  // brightness of 0 to 255 gives 127.
  return name === 'zoom' || name === 'focusDistance' ? min : Math.floor((min + max) / 2);
}

/** A control with a mode is left to the camera while it stands at its default. */
export function createConstraint(name: ControlName, value: number, capabilities: Capabilities): Constraint | undefined {
  const modeKey = MODE_KEYS[name];
  if (!modeKey) return { value };
  const range = capabilities[name];
  // With a colorTemperature range of 2000 to 6000, the value 4000 gives 'continuous' and 4100
  // gives 'manual'. Without a range the default is unknown, so there is no constraint.
  return range && { value, mode: { [modeKey]: value === getDefaultValue(name, range) ? 'continuous' : 'manual' } };
}

export const getDefaultSettings = (capabilities: Capabilities): Constraints =>
  mapControls((name) => {
    const range = capabilities[name];
    return range && createConstraint(name, getDefaultValue(name, range), capabilities);
  });

/** Where the camera stands now. */
export const getInitialConstraints = (settings: CameraSettings, defaults: Constraints): Constraints =>
  mapControls((name) => {
    const value = settings[name];
    if (value === undefined) return undefined;
    const modeKey = MODE_KEYS[name];
    if (!modeKey) return { value };
    const mode = settings[modeKey];
    const automatic = defaults[name];
    if (!mode || !automatic) return undefined;
    // In any mode but 'manual' the reported value is the camera's own passing choice, so the
    // default stands in for it. The control then doesn't count as changed.
    return { value: mode === 'manual' ? value : automatic.value, mode: { [modeKey]: mode } };
  });

export function getPanTiltSpeedCapabilities({ pan, tilt }: Capabilities): Range | undefined {
  const range = pan ?? tilt;
  if (!range) return undefined;
  // A step of 0 would leave the arrows without movement, so one is derived: -100 to 100 gives 200
  // / 20 = 10.
  const step = range.step > 0 ? range.step : Math.floor((Math.abs(range.min) + range.max) / 20);
  // The lowest speed is one step, so the speed can't be set to 0 within this range.
  return { min: step, max: range.max, step };
}

/** What each direction of the pad adds to pan and tilt, as others see it. */
export const DIRECTIONS = {
  upLeft: { pan: -1, tilt: 1 },
  up: { pan: 0, tilt: 1 },
  upRight: { pan: 1, tilt: 1 },
  left: { pan: -1, tilt: 0 },
  right: { pan: 1, tilt: 0 },
  downLeft: { pan: -1, tilt: -1 },
  down: { pan: 0, tilt: -1 },
  downRight: { pan: 1, tilt: -1 },
};

export type Direction = keyof typeof DIRECTIONS;
export type Move = { direction: Direction; isActiveMirrorViewMode: boolean };
