/*
 * Holds the tiles and the rules by which they move together. An item only changes its own
 * position; `setPositionSmart` first makes the others give way and then moves the tile. Clicks,
 * arrivals and departures build on that, and choose their case by how many tiles share a position
 * and how many are of the partial cycle. The first partial tile to arrive starts the layout of a
 * call, and the last to leave sends the others back to their base.
 */
import { detach, types } from 'mobx-state-tree';

import { VideoPositionItemModel, type VideoPosition, type VideoPositionItem } from './VideoPositionItemModel';

export type NewItem = Pick<VideoPositionItem, 'id' | 'positionBase' | 'positionAfterCall' | 'fullCycle'>;

/**
 * The tiles of a call and the room that they leave each other: one tile can be full, and two can share the primary
 * position. Tiles of the full cycle stand for themselves, such as the own picture; the others are what the call is about.
 */
export const VideoPositionsModel = types
  .model('VideoPositions', { items: types.array(VideoPositionItemModel) })
  .views((self) => ({
    get itemsPartialCycle() {
      return self.items.filter(({ isPartialCycle }) => isPartialCycle);
    },
    getItemById: (id: string | undefined) => self.items.find((item) => item.id === id),
    getItemsAt: (position: VideoPosition) => self.items.filter((item) => item.position === position),
    getShown: (except?: VideoPositionItem) =>
      self.items.filter((item) => item.position !== 'hidden-position' && item !== except),
    /** Tiles of the full cycle first, and the newest of each kind before the older ones. */
    getOrderedAt(position: VideoPosition): VideoPositionItem[] {
      const newestFirst = this.getItemsAt(position).toReversed();
      return [
        ...newestFirst.filter(({ fullCycle }) => fullCycle),
        ...newestFirst.filter(({ isPartialCycle }) => isPartialCycle),
      ];
    },
  }))
  .views((self) => ({
    isAlone: (item: VideoPositionItem) => self.getItemsAt(item.position).length === 1,
    countPartialAt: (position: VideoPosition) =>
      self.getItemsAt(position).filter(({ isPartialCycle }) => isPartialCycle).length,
  }))
  .actions((self) => ({
    /** Everything that is seen makes room for `except`. */
    allToSecondary(except: VideoPositionItem) {
      // The plain `setPosition` is needed here: the smart one would send each tile back out of the
      // secondary position as the next one arrives.
      for (const item of self.getShown(except)) item.setPosition('secondary-position');
    },
  }))
  .actions((self) => ({
    /** Moves a tile and lets the others give way. */
    setPositionSmart(item: VideoPositionItem, position: VideoPosition) {
      // Checked before the others move, or they would give way to a tile that stays where it is.
      if (!item.canMoveTo(position)) return;
      if (position === 'full-position') self.allToSecondary(item);
      if (position === 'secondary-position') {
        // With A pushed aside from full by B, moving B to secondary returns A. Its earlier
        // position was full, which `restorePosition` turns into primary, so A ends in primary and
        // B in secondary.
        for (const other of self.getItemsAt('secondary-position')) other.restorePosition();
      }
      item.setPosition(position);
    },
  }))
  .actions((self) => ({
    /** The layout with which a call begins. */
    resetInCallPositions(except?: VideoPositionItem) {
      // Hidden tiles are passed over and keep their place, whereas `allToBase` moves them too.
      for (const item of self.getShown(except)) self.setPositionSmart(item, item.positionAfterCall);
    },
    allToBase(except: VideoPositionItem) {
      for (const item of self.items) if (item !== except) self.setPositionSmart(item, item.positionBase);
    },
    nextInFullCycle(item: VideoPositionItem) {
      const hasFull = self.getItemsAt('full-position').length > 0;
      if (item.position === 'secondary-position') {
        self.setPositionSmart(item, hasFull ? 'full-position' : 'primary-position');
      } else if (item.position === 'full-position') {
        self.setPositionSmart(item, 'secondary-position');
      } else if (item.position === 'primary-position') {
        // Two in primary: the other shown tiles go to secondary and this one stays. Alone there,
        // it goes to secondary itself; with three or more it becomes full.
        const countPrimary = self.getItemsAt('primary-position').length;
        if (countPrimary === 2) self.allToSecondary(item);
        else self.setPositionSmart(item, countPrimary === 1 ? 'secondary-position' : 'full-position');
      }
    },
    nextInPartialCycle(item: VideoPositionItem) {
      const hasFull = self.getItemsAt('full-position').length > 0;
      if (item.position === 'secondary-position') {
        // Another tile is full and this one has company in secondary: it takes over the full
        // position, and the former full tile joins the rest.
        if (hasFull && !self.isAlone(item)) {
          self.setPositionSmart(item, 'full-position');
          return;
        }
        // The full tile A steps down first, then this one, B, moves up: A ends in secondary and B
        // in primary.
        if (hasFull) self.allToSecondary(item);
        self.setPositionSmart(item, 'primary-position');
      } else if (item.position === 'full-position') {
        // The partial tiles come back beside this one in primary, while those of the full cycle
        // stay in secondary.
        for (const other of self.getItemsAt('secondary-position')) {
          if (other.isPartialCycle) other.setPosition('primary-position');
        }
        self.setPositionSmart(item, 'primary-position');
      } else if (item.position === 'primary-position') {
        const isPair = self.getItemsAt('primary-position').length === 2;
        // This tile is partial itself, so a count of 1 means that its partner is of the full
        // cycle. Then, or when just two tiles are shown, the partner goes to secondary. Other
        // company lets this tile become full, and a tile alone stays put.
        const isPairOfOne = self.countPartialAt('primary-position') === 1 || self.getShown().length === 2;
        if (isPair && isPairOfOne) self.allToSecondary(item);
        else if (!self.isAlone(item)) self.setPositionSmart(item, 'full-position');
      }
    },
  }))
  .actions((self) => ({
    /** What a click on the tile does. */
    nextPosition(item: VideoPositionItem) {
      if (item.fullCycle) self.nextInFullCycle(item);
      else self.nextInPartialCycle(item);
    },
    add({ positionBase, ...rest }: NewItem): VideoPositionItem {
      const countPartial = self.itemsPartialCycle.length;
      const hasFull = self.getItemsAt('full-position').length > 0;
      let position = positionBase;
      if (rest.fullCycle && countPartial > 0) position = rest.positionAfterCall;
      if (!rest.fullCycle && countPartial === 1 && hasFull) position = 'secondary-position';
      // Runs before the new tile is in the list, so only the tiles already there are laid out
      // anew.
      if (!rest.fullCycle && countPartial === 0) self.resetInCallPositions();
      // Created at its base and moved afterwards, so that a differing start leaves the base as the
      // position to return to.
      const item = VideoPositionItemModel.create({ ...rest, positionBase, position: positionBase });
      self.items.push(item);
      item.setPosition(position);
      return item;
    },
    /** The others take the room that the tile leaves. */
    remove(item: VideoPositionItem) {
      // A second removal finds the tile gone and leaves the layout alone.
      if (!self.items.includes(item)) return;
      const countPartial = self.itemsPartialCycle.length;
      const isFull = item.position === 'full-position';
      const leavesRoom = isFull || (item.position === 'primary-position' && self.isAlone(item));
      if (item.fullCycle) {
        if (leavesRoom) self.resetInCallPositions(item);
      } else if (countPartial === 1) {
        // The count still includes the leaving tile, so 1 means that no partial tile remains.
        self.allToBase(item);
      } else if (countPartial === 2) {
        const isOneFull = self.countPartialAt('full-position') > 0 && self.countPartialAt('secondary-position') <= 1;
        if (leavesRoom || isOneFull) self.resetInCallPositions(item);
      }
      // Alive, since its screen may look at it once more.
      detach(item);
    },
  }));
