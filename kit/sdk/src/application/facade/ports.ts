/** Tells `listener` of each change and returns the end of it. */
export type Subscribe<Value = void> = (listener: (value: Value) => void) => () => void;

type KeyHandler = (event: KeyboardEvent) => void;
export type SetKeyHandler = (handler: KeyHandler, options?: { priority?: number }) => () => void;

/** The shortcuts that the kernel's own stores take part in. */
export interface KernelKeyboard {
  setEscapeNextAction: SetKeyHandler;
  setKeyAltFUpNextAction: SetKeyHandler;
  setKeyAltHUpNextAction: SetKeyHandler;
}

/** What the kernel may know of the calls. The main module hands it over once it runs. */
export interface IncomingCallSource {
  state: { hasIncomingAvailable(): boolean };
}

export interface WatermarkPort {
  getParticipantName?(): string | undefined;
  getAuthUserNumber?(): string | undefined;
  isEnabled?(): boolean;
}

export interface OnlineModePort {
  hasAvailable?(): boolean;
  hasActiveFullscreen?(): boolean;
}

/** What a module of the page connects to the application settings. */
export interface AppSettingsModulePorts {
  watermark?: WatermarkPort;
  onlineMode?: OnlineModePort;
}

/** What the page connects to the application settings once, at start. */
export interface AppSettingsStartPorts extends AppSettingsModulePorts {
  userConnectionStateStore?: IncomingCallSource;
  actionsOrchestrator?: KernelKeyboard;
  sendIsAutorunToShell?(isAutoRun: boolean): void;
  hasCallInProgress?(): boolean;
  sendIsAlwaysOnTopInCallToShell?(isAlwaysOnTop: boolean): void;
}

/** The parameter of the settings store's `connect`. Ports of the same owner replace each other whole. */
export interface AppSettingsPorts extends AppSettingsStartPorts {
  /** "default" when absent. */
  owner?: string;
  appStateStore?: { screenFull: { active: boolean } };
  theme?: { onModeChange(mode: string): void };
}

export type FullscreenPort =
  { type: 'document' } | { type: 'shell'; activateFullscreenMode(): void; deactivateFullscreenMode(): void };

/** What the main module connects to the application state, over the ports of the start. */
export interface AppStateModulePorts {
  mediaDevicesStore?: {
    state: {
      systemDevices: {
        getStatus(): string;
        getVideoPreview(): { isAvatarTrackAvailable: boolean; isAvatarTrackFailed: boolean };
      };
    };
  };
  hasStartedAuthorizationService?(): boolean;
  navigationStore?: { getRouteById(id: string): { active: boolean } | undefined };
  hideInitialLoader?(isImmediate?: boolean): void;
}

/** The parameter of the state store's `connect`. Each connection replaces all ports of the one before. */
export interface AppStateCoreApi extends AppStateModulePorts {
  onChangeVisibility?: Subscribe<boolean>;
  onSuspendedToSleepMode?: Subscribe;
  onResumedFromSleepMode?: Subscribe;
  connectionStateStore?: IncomingCallSource;
  syncPWA?: boolean;
  fullscreen?: FullscreenPort;
  /** The state of the settings store. */
  appSettingsStore?: { isWorkspaceMode: boolean };
  actionsOrchestrator?: KernelKeyboard;
  fullscreenHotKeyConditions?: (() => boolean)[];
}

/** What the page knows of itself before its application state exists. */
export interface AppStateInitialState {
  isVisible?: boolean;
  componentsManager?: {
    noControlsFromUrl?: string;
    noControlsFromConfig?: string;
    isPreviewVersion?: boolean;
    isAllowAuthForm?: boolean;
    isAutoShareSecondCam?: boolean;
    isPWA?: boolean;
    isAvailableStats?: boolean;
    isAvailableContentHint?: boolean;
    isAvailableReplaceBackgroundVideoMode?: boolean;
  };
}

/** Facts of the browser that the application state asks for. */
export interface AppStateEnvironment {
  hasSupportedFullScreen?(): boolean;
}

export interface VideoPositioningPorts {
  isSuperCompact(): boolean;
  shouldExpandContent(): boolean;
  contentStreamId(): string | undefined;
  previewTrackId(): string | undefined;
}
