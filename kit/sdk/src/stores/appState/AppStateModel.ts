/*
 * Holds the momentary state of the page in one mobx-state-tree model with child models for full
 * screen, the lower panel and the interface parts. The fields and views form a base model, and the
 * actions are added on top, so a type without the actions can be derived from the base. Most
 * actions are fixed assignments made by one helper; they write into the children directly, which
 * the tree allows from an action of the parent.
 */
import { resolveSetter } from '@pelora/framework';
import { types, type Instance } from 'mobx-state-tree';

import { ComponentsManagerModel } from './ComponentsManagerModel';

/**
 * Three independent flags: disabling full screen or making it unavailable does not reset active.
 */
const ScreenFullModel = types.model('ScreenFull', { active: false, available: true, disabled: false });

/**
 * One panel field instead of several flags, so share and whiteboard cannot be open together.
 */
const WORKSPACE_BOTTOM = ['HIDDEN', 'SHARE_OPENED', 'WHITE_BOARD_OPENED'] as const;

/** What lies below the pictures of a call. */
const WorkspaceBottomRouterModel = types
  .model('WorkspaceBottomRouter', {
    panel: types.optional(types.enumeration(WORKSPACE_BOTTOM), 'HIDDEN'),
  })
  .views((self) => ({
    get isHidden() {
      return self.panel === 'HIDDEN';
    },
    get isShareOpened() {
      return self.panel === 'SHARE_OPENED';
    },
    get isWhiteBoardOpened() {
      return self.panel === 'WHITE_BOARD_OPENED';
    },
  }));

/** What the page knows of itself at this moment, without the ways to change it. None of it is stored. */
const AppStateBase = types
  .model('AppState', {
    /** Devices and authorization are ready. */
    isLoaded: false,
    isVisible: true,
    /** The computer sleeps. */
    isSuspended: false,
    isUnloadingPage: false,
    isActiveIncomingDialog: false,
    isOpenFastSettingsMic: false,
    isOpenFastSettingsCam: false,
    screenFull: types.optional(ScreenFullModel, {}),
    workspaceBottomRouter: types.optional(WorkspaceBottomRouterModel, {}),
    componentsManager: types.optional(ComponentsManagerModel, {}),
  })
  .views((self) => ({
    // Looks at visibility and sleep alone; isLoaded plays no part here.
    get isReadyApp() {
      return self.isVisible && !self.isSuspended;
    },
    hasAvailableAuthForm: () => self.componentsManager.hasAvailableAuthForm(),
  }));

export const AppStateModel = AppStateBase.actions((self) => {
  const set = resolveSetter(self);
  const { screenFull, workspaceBottomRouter, componentsManager } = self;
  // Returns an action that takes no argument and writes the value fixed here: to(self,
  // 'isSuspended', true) gives a function that sets isSuspended to true whenever it is called. The
  // types tie the value to the field, so a misspelt panel name does not compile.
  const to =
    <Model extends object, Field extends keyof Model>(model: Model, field: Field, value: Model[Field]) =>
    () => {
      model[field] = value;
    };
  return {
    setLoaded: to(self, 'isLoaded', true),
    setIsVisible: set('isVisible'),
    setSuspended: to(self, 'isSuspended', true),
    setNotSuspended: to(self, 'isSuspended', false),
    setUnloadingPage: to(self, 'isUnloadingPage', true),
    activateIncomingDialog: to(self, 'isActiveIncomingDialog', true),
    deactivateIncomingDialog: to(self, 'isActiveIncomingDialog', false),
    setIsOpenFastSettingsMic: set('isOpenFastSettingsMic'),
    setIsOpenFastSettingsCam: set('isOpenFastSettingsCam'),
    activateFullscreen: to(screenFull, 'active', true),
    deactivateFullscreen: to(screenFull, 'active', false),
    disableFullscreen: to(screenFull, 'disabled', true),
    enableFullscreen: to(screenFull, 'disabled', false),
    makeFullscreenAvailable: to(screenFull, 'available', true),
    makeFullscreenNotAvailable: to(screenFull, 'available', false),
    setWorkspaceHidden: to(workspaceBottomRouter, 'panel', 'HIDDEN'),
    setWorkspaceShareOpened: to(workspaceBottomRouter, 'panel', 'SHARE_OPENED'),
    setWorkspaceWhiteBoardOpened: to(workspaceBottomRouter, 'panel', 'WHITE_BOARD_OPENED'),
    /** Leaves the whiteboard alone. */
    closeWorkspaceShare() {
      // With 'WHITE_BOARD_OPENED' the condition fails and the panel stays.
      if (workspaceBottomRouter.isShareOpened) workspaceBottomRouter.panel = 'HIDDEN';
    },
    toggleWorkspaceShareOpened() {
      // Unlike closing, this replaces an open whiteboard: 'WHITE_BOARD_OPENED' and 'HIDDEN' both
      // become 'SHARE_OPENED'.
      workspaceBottomRouter.panel = workspaceBottomRouter.isShareOpened ? 'HIDDEN' : 'SHARE_OPENED';
    },
    setIsPWA: resolveSetter(componentsManager)('isPWA'),
  };
});

export interface AppState extends Instance<typeof AppStateModel> {}
/**
 * Fields and views without the actions, for code that should read the state and not change it.
 */
export interface AppStateData extends Instance<typeof AppStateBase> {}
