/*
 * Gives each mounted tile a live state and a release, and moves tiles when outside conditions
 * change. All tiles live in one `VideoPositionsModel`, so a click, a hidden tile or a change of
 * window size acts on the same layout. The observer makes shared content full and handles the
 * smallest window. `destroy` refuses further mounts and then releases what is still mounted.
 */
import { watchReaction } from '@pelora/framework';
import type { Instance } from 'mobx-state-tree';

import type { Observer } from '../../application/facade/kernelModules';
import type { VideoPositioningPorts } from '../../application/facade/ports';
import { createChangeWatch } from '../createChangeWatch';
import type { VideoPositionItem } from './VideoPositionItemModel';
import { VideoPositionsModel, type NewItem } from './VideoPositionsModel';

type VideoPositions = Instance<typeof VideoPositionsModel>;

/** What the screen of one tile sees and may do. */
function createTileState(positions: VideoPositions, item: VideoPositionItem) {
  return Object.freeze({
    get position() {
      return item.position;
    },
    /** Its place among the tiles of the same position. */
    get positionIndex() {
      // With the own picture and one partial tile in primary, the own picture has index 0 and the
      // other 1, whichever came first.
      return positions.getOrderedAt(item.position).indexOf(item);
    },
    get positionSize() {
      return positions.getItemsAt(item.position).length;
    },
    get sizeItemsPartialCycle() {
      return positions.itemsPartialCycle.length;
    },
    get isSecondaryPosition() {
      return item.position === 'secondary-position';
    },
    get disabled() {
      return item.disabled;
    },
    /** A click would do nothing to the only tile of the call. */
    get canZoom() {
      return item.fullCycle || item.position !== 'primary-position' || !positions.isAlone(item);
    },
    hasSecondaryPosition: () => item.position === 'secondary-position',
    toFull: () => positions.setPositionSmart(item, 'full-position'),
    // Skips the smart move, so tiles already in secondary stay there.
    toSecondary: () => item.setPosition('secondary-position'),
    restorePosition: () => item.restorePosition(),
    nextPosition: () => positions.nextPosition(item),
    enable: () => item.enable(),
    disable: () => item.disable(),
  });
}

/** Keeps a tile out of sight, whatever the others make room for. */
function hide(positions: VideoPositions, item: VideoPositionItem) {
  // Read before hiding, so that `show` can tell whether a call began in the meantime.
  const hadPartialCycle = positions.itemsPartialCycle.length > 0;
  // Follows the position, so a tile that another move brings back is hidden again. That move also
  // becomes the place it returns to. Hiding a hidden tile changes nothing, which ends the loop.
  const stop = watchReaction(
    () => item.position,
    () => item.setPosition('hidden-position'),
    { fireImmediately: true },
  );
  return {
    stop,
    show() {
      // Has to come first, or the reaction would hide the tile again as soon as it moved.
      stop();
      if (item.position !== 'hidden-position') return;
      // The layout at the start of a call passes over hidden tiles, so an own picture hidden
      // through that moment gets its call position here.
      const hasCallBegun = !hadPartialCycle && positions.itemsPartialCycle.length > 0;
      if (item.fullCycle && hasCallBegun) positions.setPositionSmart(item, item.positionAfterCall);
      else item.restorePosition();
    },
  };
}

/** Where each picture of a call stands on the screen. Screens mount a tile for each, and release it when they go. */
export function createVideoPositioning() {
  const positions = VideoPositionsModel.create();
  const releases = new Set<() => void>();
  let isDestroyed = false;

  const mount = (parameters: NewItem) => {
    if (isDestroyed) throw new Error('Video positioning has stopped');
    const item = positions.add(parameters);
    let hiding: ReturnType<typeof hide> | undefined;
    // May run twice, from the screen and from `destroy`: the second time there is nothing left to
    // remove.
    const release = () => {
      releases.delete(release);
      hiding?.stop();
      positions.remove(item);
    };
    releases.add(release);
    return {
      state: createTileState(positions, item),
      setHidden(isHidden: boolean) {
        if (isHidden) {
          // Asking again keeps the first hiding, and with it what was known when it began.
          hiding ??= hide(positions, item);
          return;
        }
        hiding?.show();
        hiding = undefined;
      },
      release,
    };
  };

  /** In the smallest window the tiles stay as they are, and the own picture has no place. */
  const setSuperCompact = (isSuperCompact: boolean, preview: VideoPositionItem | undefined) => {
    // Disabled tiles refuse every move, so they are enabled before the preview hides or returns,
    // and disabled only after that.
    for (const item of positions.items) item.enable();
    if (isSuperCompact) preview?.setPosition('hidden-position');
    else preview?.restorePosition();
    if (isSuperCompact) for (const item of positions.items) item.disable();
  };

  return {
    view: Object.freeze({
      mount,
      get size() {
        return positions.items.length;
      },
    }),
    createObserver: (): Observer<VideoPositioningPorts> => {
      // Both watches outlive a single observation, so new ports go on from what the earlier ones
      // saw.
      const watchContent = createChangeWatch<boolean>();
      const watchSize = createChangeWatch<boolean>();
      return ({ shouldExpandContent, contentStreamId, isSuperCompact, previewTrackId }, onError) => {
        const ends = [
          watchContent(
            () => shouldExpandContent() && positions.getItemById(contentStreamId()) !== undefined,
            (isShown) => {
              const item = positions.getItemById(contentStreamId());
              // Only the appearance of the content moves it; when the condition ends, the tile
              // stays where it is.
              if (isShown && item) positions.setPositionSmart(item, 'full-position');
            },
            onError,
          ),
          watchSize(
            isSuperCompact,
            (isNowSuperCompact) => setSuperCompact(isNowSuperCompact, positions.getItemById(previewTrackId())),
            onError,
          ),
        ];
        return () => ends.forEach((end) => end());
      };
    },
    destroy: () => {
      isDestroyed = true;
      // Each release takes itself out of the set during the loop, which iterating a Set allows.
      for (const release of releases) release();
    },
  };
}
