/*
 * Shows a pad of nine buttons in reading order, so that the fifth, "home", lands in the middle.
 */
import { ControlPad, ControlPadItem } from './ControlPad';

const ICONS = ['north_west', 'north', 'north_east', 'west', 'home', 'east', 'south_west', 'south', 'south_east'];

export const Directions = () => (
  <ControlPad title="Camera position">
    {ICONS.map((icon) => (
      <ControlPadItem key={icon} icon={icon} title={icon} />
    ))}
  </ControlPad>
);
