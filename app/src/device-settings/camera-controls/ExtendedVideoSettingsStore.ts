/*
 * Builds the store for one camera's controls by joining a model with two services, one that
 * obtains and releases the track and one that sends constraints. Actions change the model or ask
 * the track service for work; none of them sends to the camera. Sending is left to a reaction that
 * watches the model's track and constraints. Readers get functions over the model and not the
 * model itself.
 */
import { actionOf, reactionOf, Store, watchReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';

import { COLOR_PALETTE_CONTROLS, type ControlName, type Move, POSITION_CONTROLS } from './cameraControls';
import { ExtendedVideoSettingsModel } from './PanTiltZoomTrack';
import { PanTiltZoomTrackService, type ServiceContext, VideoConstraintsService } from './services';

type Context = ServiceContext & { services: { track: PanTiltZoomTrackService; constraints: VideoConstraintsService } };

export type ExtendedVideoSettingsStore = ReturnType<typeof createExtendedVideoSettingsStore>;

/**
 * Setters have no condition, and they only write to the model; the constraint reaction takes it
 * from there.
 */
const setterOf = (name: ControlName) =>
  actionOf(({ instance }: Context, value: number) => instance.panTiltZoomTrack.setControl(name, value));

/**
 * The condition names the model's flag that decides whether the reset can run. It has to cover the
 * same controls as `names`, or a reset would be offered with nothing to do or withheld when
 * needed.
 */
const resetOf = (
  names: readonly ControlName[],
  condition: 'isPanTiltChanged' | 'isPositionConstraintsChanged' | 'isColorPaletteConstraintsChanged',
) =>
  actionOf<Context>(
    ({ instance }) => instance.panTiltZoomTrack.resetControls(names),
    ({ instance }) => instance.panTiltZoomTrack[condition],
  );

/**
 * Not awaited: the store is usable at once, and `hasModalAvailable` turns true when the check has
 * found controls.
 */
const availabilityCheck = reactionOf<Context>(({ services }) => {
  void services.track.checkPanTiltZoomAvailability();
  return noop;
});

/**
 * Watches the track together with the constraints, so a new track is also sent the current values.
 * When the track goes, sending is cancelled, and a change still waiting doesn't reach a camera
 * that is being released.
 */
const constraintSender = reactionOf(({ instance: { panTiltZoomTrack }, services }: Context) =>
  watchReaction(
    () => ({ track: panTiltZoomTrack.track, constraints: panTiltZoomTrack.constraints }),
    ({ track, constraints }) =>
      track ? services.constraints.sendConstraints(track, constraints) : services.constraints.cancelSending(),
  ),
);

/** The controls of one camera. It tries at once whether the camera has any. */
export function createExtendedVideoSettingsStore(dependencies: ServiceContext['dependencies']) {
  // Each call creates its own model, so two cameras share no state.
  return new Store(() => ExtendedVideoSettingsModel.create(), {
    dependencies,
    services: {
      track: (context: ServiceContext) => new PanTiltZoomTrackService(context),
      constraints: (context: ServiceContext) => new VideoConstraintsService(context),
    },
    executableActionFactories: {
      openVideoConstraints: actionOf<Context>(({ services }) => services.track.openVideoConstraints()),
      closeVideoConstraints: actionOf<Context>(({ instance }) => instance.deactivateModal()),
      requestPanTiltZoomTrack: actionOf<Context>(({ services }) => services.track.requestPanTiltZoomTrack()),
      releasePanTiltZoomTrack: actionOf<Context>(({ services }) => services.track.releasePanTiltZoomTrack()),
      movePanTilt: actionOf(
        ({ instance }: Context, move: Move) => instance.panTiltZoomTrack.movePanTilt(move),
        ({ instance }, move) => instance.panTiltZoomTrack.canMovePanTilt(move.direction, move.isActiveMirrorViewMode),
      ),
      resetPanTilt: resetOf(['tilt', 'pan'], 'isPanTiltChanged'),
      resetPositionConstraints: resetOf(POSITION_CONTROLS, 'isPositionConstraintsChanged'),
      resetColorPaletteConstraints: resetOf(COLOR_PALETTE_CONTROLS, 'isColorPaletteConstraintsChanged'),
      setZoom: setterOf('zoom'),
      setFocusDistance: setterOf('focusDistance'),
      setSharpness: setterOf('sharpness'),
      setSaturation: setterOf('saturation'),
      setBrightness: setterOf('brightness'),
      setContrast: setterOf('contrast'),
      setColorTemperature: setterOf('colorTemperature'),
      setPanTiltSpeed: actionOf(({ instance }: Context, speed: number) =>
        instance.panTiltZoomTrack.setPanTiltSpeed(speed),
      ),
    },
    reactions: [availabilityCheck, constraintSender],
    // Functions and not values, since this object is built from the instance once and plain values
    // would stay as they were then.
    instanceToPublicAPI: (instance) => {
      // Taken out once, as in the constraint reaction. The nested model must therefore stay the
      // same object for the life of the store and be changed in place; after a replacement these
      // getters would go on reading the old one.
      const { panTiltZoomTrack } = instance;
      return {
        getCapabilities: () => panTiltZoomTrack.capabilities,
        getConstraints: () => panTiltZoomTrack.constraints,
        getPanTiltSpeed: () => panTiltZoomTrack.panTiltSpeed,
        getPanTiltSpeedCapabilities: () => panTiltZoomTrack.panTiltSpeedCapabilities,
        getPanTiltZoomTrack: () => panTiltZoomTrack.track,
        hasColorPaletteConstraintsAvailable: () => panTiltZoomTrack.isColorPaletteConstraintsAvailable,
        hasModalActive: () => instance.isModalActive,
        hasModalAvailable: () => instance.isModalAvailable,
        hasPanTiltAvailable: () => panTiltZoomTrack.isPanTiltAvailable,
        // This and the loading check read one status, so they can't both be true.
        hasPanTiltZoomTrackFailed: () => panTiltZoomTrack.requestStatus === 'failed',
        hasPanTiltZoomTrackLoading: () => panTiltZoomTrack.requestStatus === 'loading',
        hasPositionConstraintsAvailable: () => panTiltZoomTrack.isPositionConstraintsAvailable,
      };
    },
  }).getPublicAPI();
}
