/*
 * Turns whatever the settings held into a placement that a window can start with. The value must
 * have the right shape, is raised to the minimum size if it is too small, and must then lie on or
 * near a display. Failing the shape or the display check gives the initial size without a
 * position.
 */
import type { Bounds, Display } from '@pelora/desktop';

/** Where the main window was. Without a position it is centred. */
export interface WindowState {
  x?: number;
  y?: number;
  width: number;
  height: number;
  isMaximized: boolean;
}

export interface InitialSizes {
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
}

/**
 * Both are shares of the display's figures, not of the window's. A work area 1920 wide at 0
 * accepts x from -1728 to 2112.
 */
const minSizeAllowableError = 0.9;
const maxSizeAllowableError = 1.1;

/** The stored placement, if it still lies on one of the displays. */
export function restoreWindowState(stored: unknown, sizes: InitialSizes, displays: readonly Display[]): WindowState {
  const initial = { width: sizes.width, height: sizes.height, isMaximized: false };
  if (!isWindowState(stored)) return initial;
  const isTooSmall = stored.width < sizes.minWidth || stored.height < sizes.minHeight;
  // Width and height are replaced together, even if only one is too small: 2000 by 500 becomes
  // 1410 by 850 under those minimums.
  const state = isTooSmall ? { ...stored, width: sizes.minWidth, height: sizes.minHeight } : stored;
  return displays.some(({ workArea }) => isHeldBy(workArea, state)) ? state : initial;
}

function isHeldBy(area: Bounds, { x, y, width, height }: WindowState): boolean {
  // A state without a position fits any display, but an empty list of displays still leads to the
  // initial state.
  if (x === undefined || y === undefined) return true;
  const isInside = (pointX: number, pointY: number) =>
    pointX >= area.x - minSizeAllowableError * area.width &&
    pointX <= (area.x + area.width) * maxSizeAllowableError &&
    pointY >= area.y - minSizeAllowableError * area.height &&
    pointY <= (area.y + area.height) * maxSizeAllowableError;
  return isInside(x, y) && isInside(x + width, y + height);
}

/** The settings are a file that anything may have written to. */
function isWindowState(value: unknown): value is WindowState {
  const { x, y, width, height, isMaximized } = (value ?? {}) as Record<string, unknown>;
  return (
    [width, height].every(Number.isFinite) &&
    [x, y].every((edge) => edge === undefined || Number.isFinite(edge)) &&
    typeof isMaximized === 'boolean'
  );
}
