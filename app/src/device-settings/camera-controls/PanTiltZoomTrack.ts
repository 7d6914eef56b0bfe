/*
 * Holds the state of a camera dialog: whether it can be shown, whether it is open, and the second
 * video track with the values set on it. Once setTrack stores a track, its capabilities give the
 * defaults, the speed range and what counts as available, while its settings give the starting
 * constraints. Later changes replace entries in constraints, and the views compare these with the
 * defaults. Nothing here talks to the camera: the actions only change state.
 */
import { hasCapability, resolvePanTiltZoomPosition } from '@pelora/mediastream';
import { type Instance, types } from 'mobx-state-tree';

import {
  type Capabilities,
  COLOR_PALETTE_CONTROLS,
  type Constraints,
  type ControlName,
  createConstraint,
  type Direction,
  DIRECTIONS,
  getDefaultSettings,
  getInitialConstraints,
  getPanTiltSpeedCapabilities,
  type Move,
  POSITION_CONTROLS,
} from './cameraControls';

type RequestStatus = 'idle' | 'loading' | 'ready' | 'failed';

const AXES = ['tilt', 'pan'] as const;

/** A second track of the camera, opened with the right to control it, and the values that the user has set. */
const PanTiltZoomTrack = types
  .model('PanTiltZoomTrack', {
    panTiltSpeed: 0,
    requestStatus: types.optional(types.enumeration<RequestStatus>(['idle', 'loading', 'ready', 'failed']), 'idle'),
  })
  .volatile(() => ({ constraints: {} as Constraints, track: undefined as MediaStreamTrack | undefined }))
  .views((self) => ({
    // Computed from the track reference, so it is read anew when setTrack puts in another track.
    // Without a track it is an empty object, and every control then counts as unsupported.
    get capabilities() {
      return (self.track?.getCapabilities() ?? {}) as Capabilities;
    },
    get defaultSettings() {
      return getDefaultSettings(this.capabilities);
    },
    get panTiltSpeedCapabilities() {
      return getPanTiltSpeedCapabilities(this.capabilities);
    },
  }))
  .views((self) => {
    const isSupported = (name: ControlName) => hasCapability(self.capabilities, name);
    // Compares values only, not modes. A control missing on both sides gives undefined twice and
    // so counts as unchanged.
    const isChanged = (name: ControlName) => self.defaultSettings[name]?.value !== self.constraints[name]?.value;
    return {
      get isPositionConstraintsAvailable() {
        return POSITION_CONTROLS.some(isSupported);
      },
      get isColorPaletteConstraintsAvailable() {
        return COLOR_PALETTE_CONTROLS.some(isSupported);
      },
      get isPositionConstraintsChanged() {
        return POSITION_CONTROLS.some(isChanged);
      },
      get isColorPaletteConstraintsChanged() {
        return COLOR_PALETTE_CONTROLS.some(isChanged);
      },
      get isPanTiltAvailable() {
        return self.panTiltSpeedCapabilities !== undefined;
      },
      get isPanTiltChanged() {
        // An axis that lacks either a current value or a default is passed over; otherwise a value
        // on one side only would count as a change.
        return AXES.some((axis) => self.constraints[axis] && self.defaultSettings[axis] && isChanged(axis));
      },
      /** The axes of a move that aren't at their end yet. The arrows follow a mirrored picture. */
      listSteps({ direction, isActiveMirrorViewMode }: Move) {
        return AXES.flatMap((axis) => {
          // For example, 'left' has pan -1; in a mirrored picture that becomes 1, so the camera
          // pans towards its maximum. Tilt is never turned round.
          const sign = DIRECTIONS[direction][axis] * (axis === 'pan' && isActiveMirrorViewMode ? -1 : 1);
          const capabilities = self.capabilities[axis];
          const currentPosition = self.constraints[axis]?.value;
          if (sign === 0 || !capabilities || currentPosition === undefined) return [];
          // Only the end that the move heads for matters: at pan's maximum a positive step is
          // dropped, while a negative one is still listed. A diagonal move can thus go on along
          // one axis.
          const isAtEnd = currentPosition === (sign < 0 ? capabilities.min : capabilities.max);
          return isAtEnd ? [] : [{ axis, capabilities, currentPosition, isMoveToLeft: sign < 0 }];
        });
      },
      canMovePanTilt(direction: Direction, isActiveMirrorViewMode: boolean) {
        return this.listSteps({ direction, isActiveMirrorViewMode }).length > 0;
      },
    };
  })
  .actions((self) => ({
    setRequestStatus(status: RequestStatus) {
      self.requestStatus = status;
    },
    setPanTiltSpeed(speed: number) {
      self.panTiltSpeed = speed;
    },
    /** Without a track all is as at the start. */
    setTrack(track: MediaStreamTrack | undefined) {
      self.track = track;
      // The track must be stored first, because defaultSettings is derived from it. With the old
      // track still in place, the new settings would be paired with the old defaults.
      self.constraints = getInitialConstraints(track?.getSettings() ?? {}, self.defaultSettings);
      self.panTiltSpeed = self.panTiltSpeedCapabilities?.step ?? 0;
      self.requestStatus = track ? 'ready' : 'idle';
    },
    setControl(name: ControlName, value: number) {
      // The whole object is replaced, since volatile state is observed by reference and a change
      // inside it would go unnoticed.
      self.constraints = { ...self.constraints, [name]: createConstraint(name, value, self.capabilities) };
    },
    resetControls(names: readonly ControlName[]) {
      for (const name of names) self.constraints = { ...self.constraints, [name]: self.defaultSettings[name] };
    },
    movePanTilt(move: Move) {
      // The list is made before the first setControl, so both axes of a diagonal move start from
      // the positions held before the move.
      for (const { axis, ...step } of self.listSteps(move))
        this.setControl(axis, resolvePanTiltZoomPosition({ ...step, panSpeed: self.panTiltSpeed }));
    },
  }));

export const ExtendedVideoSettingsModel = types
  .model('ExtendedVideoSettings', {
    isModalActive: false,
    isModalAvailable: false,
    panTiltZoomTrack: types.optional(PanTiltZoomTrack, {}),
  })
  .actions((self) => ({
    activateModal() {
      self.isModalActive = true;
    },
    deactivateModal() {
      self.isModalActive = false;
    },
    setIsModalAvailable(isAvailable: boolean) {
      self.isModalAvailable = isAvailable;
    },
  }));

export type ExtendedVideoSettingsInstance = Instance<typeof ExtendedVideoSettingsModel>;
