/*
 * Turns the store's state and actions into the view used by the dialog and its button. Values are
 * offered as functions, so the state is read when a component calls them and not while the view is
 * built. A control becomes a slider model that joins its range, its current value and the action
 * that changes it. Handlers only start actions; the rules for moving and resetting stay in the
 * store.
 */
import { type ExecutableAction, PropsViewBuilder } from '@pelora/framework';

import type { ControlName, Direction, Range } from './cameraControls';
import type { ExtendedVideoSettingsStore } from './ExtendedVideoSettingsStore';

export type SliderModel = Range & { value: number; onChange: (value: number) => void };
export type ExtendedVideoSettingsView = ReturnType<ExtendedVideoSettingsPresenter['createPropsView']>;

/**
 * Gives undefined for a control the camera lacks or has no value for, so the caller can leave that
 * slider out. With a range of 0 to 50 and a reported step of 0, the slider moves by 0.5.
 */
function toSlider(
  range: Range | undefined,
  value: number | undefined,
  setter: ExecutableAction<number>,
): SliderModel | undefined {
  // The value is compared with undefined because 0 is a proper position.
  if (!range || value === undefined) return undefined;
  // A camera reports the step 0 for a control that takes any value, and a slider with that step doesn't move.
  const step = range.step || (range.max - range.min) / 100;
  return { min: range.min, max: range.max, step, value, onChange: (next) => setter.execute(next) };
}

export class ExtendedVideoSettingsPresenter extends PropsViewBuilder<ExtendedVideoSettingsStore> {
  createPropsView() {
    // The state's functions are closures without `this`, which is why they can be spread into the
    // view and passed on alone.
    const { state, executableActions: actions } = this.store;
    const sliderOf = (name: ControlName, setter: ExecutableAction<number>) =>
      toSlider(state.getCapabilities()[name], state.getConstraints()[name]?.value, setter);
    const canResetPosition = () => actions.resetPositionConstraints.canExecute();
    const canResetColorPalette = () => actions.resetColorPaletteConstraints.canExecute();
    const onResetPosition = () => actions.resetPositionConstraints.execute();
    const onResetColorPalette = () => actions.resetColorPaletteConstraints.execute();
    return {
      ...state,
      getPreview: state.getPanTiltZoomTrack,
      getPositionSliders: () => ({
        zoom: sliderOf('zoom', actions.setZoom),
        focusDistance: sliderOf('focusDistance', actions.setFocusDistance),
      }),
      getColorPaletteSliders: () => ({
        sharpness: sliderOf('sharpness', actions.setSharpness),
        saturation: sliderOf('saturation', actions.setSaturation),
        brightness: sliderOf('brightness', actions.setBrightness),
        contrast: sliderOf('contrast', actions.setContrast),
        colorTemperature: sliderOf('colorTemperature', actions.setColorTemperature),
      }),
      // The speed is a setting of the dialog and not a control of the camera, so its range and
      // value come from getters of their own.
      getPanTiltSpeedSlider: () =>
        toSlider(state.getPanTiltSpeedCapabilities(), state.getPanTiltSpeed(), actions.setPanTiltSpeed),
      // The mirror mode is passed along because the store doesn't hold it. Use the same value here
      // and in `onMovePanTilt`, or the check would be made for the opposite side.
      canMovePanTilt: (direction: Direction, isActiveMirrorViewMode: boolean) =>
        actions.movePanTilt.canExecute({ direction, isActiveMirrorViewMode }),
      canResetPanTilt: () => actions.resetPanTilt.canExecute(),
      canResetPosition,
      canResetColorPalette,
      // One changed group is enough, as `onReset` covers both.
      canReset: () => canResetColorPalette() || canResetPosition(),
      onOpen: () => actions.openVideoConstraints.execute(),
      onClose: () => actions.closeVideoConstraints.execute(),
      // Separate from `onClose`, which leaves the track running for the preview until the overlay
      // is hidden.
      onHidden: () => actions.releasePanTiltZoomTrack.execute(),
      onRetry: () => actions.requestPanTiltZoomTrack.execute(),
      onMovePanTilt: (direction: Direction, isActiveMirrorViewMode: boolean) =>
        actions.movePanTilt.execute({ direction, isActiveMirrorViewMode }),
      onResetPanTilt: () => actions.resetPanTilt.execute(),
      onResetPosition,
      onResetColorPalette,
      onReset: () => {
        onResetColorPalette();
        onResetPosition();
      },
    };
  }
}
