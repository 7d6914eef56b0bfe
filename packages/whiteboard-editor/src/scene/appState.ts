import { type Color, COLORS, type Fill, FILLS } from './elements';
import { isCoordinate, isOneOf, isPositive, isRecord } from './forms';

export type Theme = 'light' | 'dark';
export type Tool = 'select' | 'hand' | 'pen' | 'rectangle' | 'ellipse' | 'line' | 'arrow' | 'text' | 'eraser';
export type SceneBounds = readonly [left: number, top: number, right: number, bottom: number];

export const MIN_ZOOM = 0.1;
export const MAX_ZOOM = 8;

/** The part of the state that is worth keeping. */
export type StoredAppState = {
  /** The point of the scene in the view's top left corner. */
  scrollX: number;
  scrollY: number;
  zoom: number;
  theme: Theme;
  /** The ground in the light theme, as "#rrggbb". */
  viewBackgroundColor: string;
  exportBackground: boolean;
  color: Color;
  fill: Fill;
  strokeWidth: number;
};

export type AppState = StoredAppState & {
  /** Of the view, in pixels. */
  width: number;
  height: number;
  tool: Tool;
  selectedElementIds: readonly string[];
  isLoading: boolean;
  /** Shown in a dialog until the user closes it. */
  errorMessage: string | null;
  /** The socket id of the user whose view this one follows. */
  userToFollow: string | null;
  /** The socket ids of those who follow this user. */
  followedBy: ReadonlySet<string>;
};

export const getDefaultAppState = (): AppState => ({
  scrollX: 0,
  scrollY: 0,
  zoom: 1,
  theme: 'light',
  viewBackgroundColor: '#ffffff',
  exportBackground: true,
  color: 'ink',
  fill: 'none',
  strokeWidth: 3,
  width: 0,
  height: 0,
  tool: 'pen',
  selectedElementIds: [],
  isLoading: false,
  errorMessage: null,
  userToFollow: null,
  followedBy: new Set(),
});

const CHECKS: Record<keyof StoredAppState, (value: unknown) => boolean> = {
  scrollX: isCoordinate,
  scrollY: isCoordinate,
  zoom: (value) => isCoordinate(value) && value >= MIN_ZOOM && value <= MAX_ZOOM,
  theme: (value) => value === 'light' || value === 'dark',
  viewBackgroundColor: (value) => typeof value === 'string' && /^#[\da-f]{6}$/i.test(value),
  exportBackground: (value) => typeof value === 'boolean',
  color: (value) => isOneOf(COLORS, value),
  fill: (value) => isOneOf(FILLS, value),
  strokeWidth: isPositive,
};

/** The fields that are worth keeping and well-formed, of a state that may come from anywhere. */
export function cleanAppStateForStorage(state: unknown): Partial<StoredAppState> {
  if (!isRecord(state)) return {};
  return Object.fromEntries(
    Object.entries(CHECKS).flatMap(([name, isSound]) => (isSound(state[name]) ? [[name, state[name]]] : [])),
  );
}
