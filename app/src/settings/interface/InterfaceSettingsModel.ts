/*
 * Keeps the mirroring flag of the second camera and a small state machine for saving the theme.
 * Events go through the transition table, and the view asks the same table whether a save may
 * start, so both follow one set of rules.
 */
import { type Instance, types } from 'mobx-state-tree';

type SaveState = 'IDLE' | 'SAVING' | 'FAILED';
type SaveEvent = 'EVENT_START' | 'EVENT_SUCCESS' | 'EVENT_FAILURE' | 'EVENT_CANCEL';

const THEME_SAVE: Record<SaveState, Partial<Record<SaveEvent, SaveState>>> = {
  IDLE: { EVENT_START: 'SAVING' },
  SAVING: { EVENT_SUCCESS: 'IDLE', EVENT_FAILURE: 'FAILED', EVENT_CANCEL: 'IDLE' },
  FAILED: { EVENT_START: 'SAVING', EVENT_CANCEL: 'IDLE' },
};

export const InterfaceSettingsModel = types
  .model('InterfaceSettings', { isSecondCamMirrored: false })
  .volatile((): { themeSave: SaveState } => ({ themeSave: 'IDLE' }))
  .views((self) => ({
    get canStartThemeSave() {
      return 'EVENT_START' in THEME_SAVE[self.themeSave];
    },
  }))
  .actions((self) => ({
    sendToThemeSave(event: SaveEvent) {
      // An event that the current state doesn't list changes nothing: EVENT_SUCCESS in IDLE leaves
      // IDLE.
      self.themeSave = THEME_SAVE[self.themeSave][event] ?? self.themeSave;
    },
    setIsSecondCamMirrored(value: boolean) {
      self.isSecondCamMirrored = value;
    },
  }));

export type InterfaceSettingsInstance = Instance<typeof InterfaceSettingsModel>;
