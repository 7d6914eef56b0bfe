/*
 * Converts between scene and screen: scrollX and scrollY are the scene point in the view's upper
 * left corner, and zoom is the number of pixels for one unit of the scene. All of this lives in
 * the board's state, and each change of size, scroll or zoom passes through #set, which then tells
 * the scroll listeners. Zooming and fitting both end in #place, which puts one scene point at one
 * screen point.
 */
import { clampResolve } from '@pelora/utils';

import type { FollowChange } from '../port';
import { type AppState, MAX_ZOOM, MIN_ZOOM, type SceneBounds } from '../scene/appState';
import type { Box, Point } from '../scene/elements';
import { isCoordinate } from '../scene/forms';
import { getCenter, unite } from '../scene/geometry';
import type { Board } from './Board';
import { Listeners } from './Listeners';

export const ZOOM_STEP = 1.25;
/** Pixels that fitting leaves free: above and below lie the controls. */
const MARGIN = { x: 24, y: 60 };

const clampZoom = clampResolve(MIN_ZOOM, MAX_ZOOM);

/** Which part of the scene is seen, and whose view it follows. Any move by the user ends the following. */
export class View {
  readonly scrollListeners = new Listeners<[]>();
  readonly followListeners = new Listeners<[FollowChange]>();
  /** What is to be shown as soon as the view has a size. */
  #awaitingSize: (() => void) | undefined;

  constructor(private readonly board: Board) {}

  get bounds(): SceneBounds {
    const { width, height } = this.board.state;
    // Left, top, right and bottom, in scene coordinates.
    return [...this.toScene([0, 0]), ...this.toScene([width, height])];
  }

  get center(): Point {
    const { width, height } = this.board.state;
    return this.toScene([width / 2, height / 2]);
  }

  toScene([x, y]: Point): Point {
    const { scrollX, scrollY, zoom } = this.board.state;
    // With a scroll of 100 and zoom 2, pixel 50 lies at 125.
    return [scrollX + x / zoom, scrollY + y / zoom];
  }

  toScreen([x, y]: Point): Point {
    const { scrollX, scrollY, zoom } = this.board.state;
    return [(x - scrollX) * zoom, (y - scrollY) * zoom];
  }

  boxToScreen({ x, y, width, height }: Box): Box {
    const { zoom } = this.board.state;
    const [left, top] = this.toScreen([x, y]);
    return { x: left, y: top, width: width * zoom, height: height * zoom };
  }

  resize(width: number, height: number): void {
    this.#set({ width, height });
    const show = this.#awaitingSize;
    // Cleared before the call, because a fit that still finds a side of 0 puts itself here again.
    this.#awaitingSize = undefined;
    show?.();
  }

  /** In pixels of the screen. */
  panBy(x: number, y: number): void {
    this.follow(null);
    const [scrollX, scrollY] = this.toScene([x, y]);
    this.#set({ scrollX, scrollY });
  }

  /** What lies at `anchor` on the screen stays there. */
  zoomBy(factor: number, anchor?: Point): void {
    this.follow(null);
    const { width, height, zoom } = this.board.state;
    const onScreen = anchor ?? [width / 2, height / 2];
    // The scene point is worked out with the old zoom, before #place sets the new one.
    this.#place(this.toScene(onScreen), onScreen, zoom * factor);
  }

  resetZoom(): void {
    this.zoomBy(1 / this.board.state.zoom);
  }

  fitContent(): void {
    this.follow(null);
    const { shown } = this.board;
    // Content is shrunk to fit but not enlarged, as the zoom is limited to 1 here.
    if (shown.length === 0) this.#set({ scrollX: 0, scrollY: 0, zoom: 1 });
    else this.#fit(unite(shown), MARGIN, 1);
  }

  /**
   * Does not end the following, since this is how the followed person's view gets shown. Bounds
   * that are malformed, empty or reversed are ignored.
   */
  showBounds(bounds: SceneBounds): void {
    const given: unknown = bounds;
    if (!Array.isArray(given) || given.length !== 4 || !given.every(isCoordinate)) return;
    const [x, y, right, bottom] = bounds;
    if (right > x && bottom > y) this.#fit({ x, y, width: right - x, height: bottom - y }, { x: 0, y: 0 }, MAX_ZOOM);
  }

  follow(socketId: string | null): void {
    const previous = this.board.state.userToFollow;
    if (previous === socketId) return;
    // Set before the listeners hear of it. Going from one person to another tells the end of the
    // first, then the start of the second.
    this.board.setState({ userToFollow: socketId });
    if (previous !== null) this.followListeners.tell({ socketId: previous, isFollowing: false });
    if (socketId !== null) this.followListeners.tell({ socketId, isFollowing: true });
  }

  #fit(box: Box, margin: typeof MARGIN, maxZoom: number) {
    const { width, height } = this.board.state;
    if (width === 0 || height === 0) {
      // One fit waits at most: a later one takes its place.
      this.#awaitingSize = () => this.#fit(box, margin, maxZoom);
      return;
    }
    // At least 1 pixel is counted, so a view narrower than its margins still gives a positive
    // zoom. A box of width 0 gives Infinity, and the minimum below then takes one of the other
    // values.
    const zoomX = Math.max(width - 2 * margin.x, 1) / box.width;
    const zoomY = Math.max(height - 2 * margin.y, 1) / box.height;
    this.#place(getCenter(box), [width / 2, height / 2], Math.min(zoomX, zoomY, maxZoom));
  }

  #place(inScene: Point, onScreen: Point, wantedZoom: number) {
    // Limited before the scroll is derived from it. Otherwise the point would slip away from its
    // place whenever the wanted zoom is out of range.
    const zoom = clampZoom(wantedZoom);
    this.#set({ zoom, scrollX: inScene[0] - onScreen[0] / zoom, scrollY: inScene[1] - onScreen[1] / zoom });
  }

  #set(changes: Partial<AppState>) {
    this.board.setState(changes);
    this.scrollListeners.tell();
  }
}
