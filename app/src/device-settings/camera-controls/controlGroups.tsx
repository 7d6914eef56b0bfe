/*
 * Draws the two groups of camera controls: position, with the pad, the speed, zoom and focus, and
 * colour. What is shown, its values and whether it is enabled are asked of the view during
 * rendering, and clicks go back to the view's handlers, so the components keep no state. The
 * observer components do the asking, which lets them render again when observable state behind the
 * answers changes. The small slider and reset parts only receive the results.
 */
import { Button, ControlPad, ControlPadItem, Icon, SliderField, useFormatMessage } from '@pelora/clients-ui';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { Section } from '../Section';
import { COLOR_PALETTE_CONTROLS, type Direction } from './cameraControls';
import type { ExtendedVideoSettingsView, SliderModel } from './ExtendedVideoSettingsPresenter';

export type ControlsProps = { view: ExtendedVideoSettingsView; isActiveMirrorViewMode: boolean };

function ControlSlider({ label, slider }: { label: MessageDescriptor; slider: SliderModel | undefined }) {
  const formatMessage = useFormatMessage();
  // A control without a slider model takes no room at all, so callers can pass each lookup on
  // without checking it.
  if (!slider) return null;
  return (
    <SliderField
      {...slider}
      label={formatMessage(label)}
      iconLeft={<Icon icon="remove" />}
      iconRight={<Icon icon="add" />}
    />
  );
}

/**
 * Disabled while the group has nothing to reset. The caller decides that, as well as which
 * controls the reset covers.
 */
function ResetButton({ canReset, onReset }: { canReset: boolean; onReset: () => void }) {
  const formatMessage = useFormatMessage();
  return (
    <div className="device-settings__end">
      <Button size="small" disabled={!canReset} onClick={onReset}>
        {formatMessage(texts.reset)}
      </Button>
    </div>
  );
}

const PanTiltPad = observer(function PanTiltPad({ view, isActiveMirrorViewMode }: ControlsProps) {
  const formatMessage = useFormatMessage();
  // Builds one arrow of the pad. A diagonal one joins two names, as in "up + right" for upRight.
  // The mirror flag goes to both the check and the move; if they differed, an arrow could be
  // enabled for one way and move the other. It is called while PanTiltPad renders, so that the
  // observer tracks what canMovePanTilt reads.
  const arrow = (direction: Direction, icon: string, ...names: MessageDescriptor[]) => (
    <ControlPadItem
      icon={icon}
      title={names.map((name) => formatMessage(name)).join(' + ')}
      disabled={!view.canMovePanTilt(direction, isActiveMirrorViewMode)}
      onClick={() => view.onMovePanTilt(direction, isActiveMirrorViewMode)}
    />
  );
  // The order of the children follows the directions row by row, with home in the middle. Home has
  // its own check, because it returns to the defaults and doesn't take a step.
  return (
    <ControlPad>
      {arrow('upLeft', 'north_west', texts.cameraUp, texts.cameraLeft)}
      {arrow('up', 'north', texts.cameraUp)}
      {arrow('upRight', 'north_east', texts.cameraUp, texts.cameraRight)}
      {arrow('left', 'west', texts.cameraLeft)}
      <ControlPadItem
        icon="home"
        title={formatMessage(texts.cameraHome)}
        disabled={!view.canResetPanTilt()}
        onClick={view.onResetPanTilt}
      />
      {arrow('right', 'east', texts.cameraRight)}
      {arrow('downLeft', 'south_west', texts.cameraDown, texts.cameraLeft)}
      {arrow('down', 'south', texts.cameraDown)}
      {arrow('downRight', 'south_east', texts.cameraDown, texts.cameraRight)}
    </ControlPad>
  );
});

export const PositionControls = observer(function PositionControls(props: ControlsProps) {
  const formatMessage = useFormatMessage();
  const { view } = props;
  // Pan and tilt are not taken from here: they are moved with the pad, and only their speed has a
  // slider.
  const { zoom, focusDistance } = view.getPositionSliders();
  return (
    <Section label={formatMessage(texts.panTiltZoom)}>
      {view.hasPanTiltAvailable() && <PanTiltPad {...props} />}
      <ControlSlider label={texts.panTiltSpeed} slider={view.getPanTiltSpeedSlider()} />
      <ControlSlider label={texts.zoom} slider={zoom} />
      <ControlSlider label={texts.focus} slider={focusDistance} />
      <ResetButton canReset={view.canResetPosition()} onReset={view.onResetPosition} />
    </Section>
  );
});

export const ColorPaletteControls = observer(function ColorPaletteControls({ view }: Pick<ControlsProps, 'view'>) {
  const formatMessage = useFormatMessage();
  // Looked up by control name below, so the order on screen is that of COLOR_PALETTE_CONTROLS. The
  // same names serve as keys for the label texts, so a new control there needs a text of that
  // name.
  const sliders = view.getColorPaletteSliders();
  return (
    <Section label={formatMessage(texts.colorPalette)}>
      {COLOR_PALETTE_CONTROLS.map((name) => (
        <ControlSlider key={name} label={texts[name]} slider={sliders[name]} />
      ))}
      <ResetButton canReset={view.canResetColorPalette()} onReset={view.onResetColorPalette} />
    </Section>
  );
});
