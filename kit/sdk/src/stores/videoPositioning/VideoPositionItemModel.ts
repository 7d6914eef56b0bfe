import { types, type Instance } from 'mobx-state-tree';

const VIDEO_POSITIONS = ['primary-position', 'secondary-position', 'full-position', 'hidden-position'] as const;
export type VideoPosition = (typeof VIDEO_POSITIONS)[number];
const Position = types.enumeration(VIDEO_POSITIONS);

/** One picture on the screen of a call. */
export const VideoPositionItemModel = types
  .model('VideoPositionItem', {
    /** That of its stream or track. */
    id: types.string,
    position: Position,
    /** Where the tile starts, and where it returns to without a call. */
    positionBase: Position,
    /** Where it belongs when the layout of the call begins anew. */
    positionAfterCall: Position,
    fullCycle: false,
    disabled: false,
  })
  .volatile(() => ({ prevPosition: undefined as VideoPosition | undefined }))
  .views((self) => ({
    get isPartialCycle() {
      return !self.fullCycle;
    },
    canMoveTo: (position: VideoPosition) => !self.disabled && position !== self.position,
  }))
  .actions((self) => ({
    setPosition(position: VideoPosition) {
      if (!self.canMoveTo(position)) return;
      // A tile that is shown again must not slip back out of sight when the others make room.
      if (self.position !== 'hidden-position') self.prevPosition = self.position;
      self.position = position;
    },
    enable() {
      self.disabled = false;
    },
    disable() {
      self.disabled = true;
    },
  }))
  .actions((self) => ({
    restorePosition() {
      const position = self.prevPosition ?? self.positionBase;
      self.setPosition(position === 'full-position' ? 'primary-position' : position);
    },
  }));

export interface VideoPositionItem extends Instance<typeof VideoPositionItemModel> {}
