import type { ExecutableAction, StorePublicApi } from '@pelora/framework';
import type { FormatMessage, TextTable } from '@pelora/translations';

import type { AppSettingsCommandName, AppStateCommandName } from './commandNames';
import type {
  AppSettingsModulePorts,
  AppSettingsPorts,
  AppStateCoreApi,
  AppStateEnvironment,
  AppStateInitialState,
  AppStateModulePorts,
  Subscribe,
  VideoPositioningPorts,
} from './ports';

// How the kernel's modules are put together. The facade asks no more of them than is written here; whatever else their
// state offers reaches the page with its own types.

type AnyAction = ExecutableAction<never, unknown>;

/** One channel of texts in the current locale. */
interface Translations {
  getLocale(): string;
  formatMessage: FormatMessage;
  subscribe: Subscribe;
}

export interface IntlModule extends StorePublicApi<
  Translations & { readonly locale: string },
  { setLocale: ExecutableAction<string, unknown> }
> {
  /** The interface channel; `state` is the application channel. */
  translations: Translations;
}

export interface AppSettingsModule extends StorePublicApi<
  {
    isWorkspaceMode: boolean;
    getSnapshot(): { mode?: string; appVersion?: string; appVersionPrev?: string };
  },
  Record<AppSettingsCommandName, AnyAction> & {
    connect: ExecutableAction<AppSettingsPorts, unknown>;
    disconnect: ExecutableAction<string | undefined, unknown>;
  }
> {}

export interface AppStateModule extends StorePublicApi<
  { screenFull: { active: boolean } },
  Record<AppStateCommandName, AnyAction> & { connect: ExecutableAction<AppStateCoreApi, unknown> }
> {}

/**
 * Follows `sources` until the returned function is called. A failure that comes later goes to `onError`. Each connection
 * gets an observer of its own, which remembers over pauses what it saw last.
 */
export type Observer<Sources> = (sources: Sources, onError: (error: unknown) => void) => () => unknown;

export interface VideoPositioningModule {
  view: object;
  createObserver(): Observer<VideoPositioningPorts>;
  destroy(): void;
}

export interface RemoteMediaModule {
  state: object;
  commands: {
    setMediaStreams(streams: { mainStream?: MediaStream; contentedStream?: MediaStream }): void;
    toggleMainStream(): void;
    toggleContentedStream(): void;
    setAvailableContentedStream(): void;
    setNotAvailableContentedStream(): void;
    restoreState(): void;
  };
  /** Its source tells whether a call is in progress. */
  createObserver(): Observer<() => boolean>;
  destroy(): void;
}

interface PictureInPictureHandle {
  close(): Promise<void>;
  removeListenerClose(): void;
}
export type PictureInPictureRequest = { video: HTMLVideoElement; onClose(): void };

export interface PictureInPictureRequester {
  request(request: PictureInPictureRequest): Promise<PictureInPictureHandle>;
  /** Closes every window that is open or on its way. */
  stop(): Promise<void>;
}

/** What the facade tells the bindings of its two big stores. */
export interface BindingContext<Store> {
  /** Absent until the store exists. */
  getStore(): Store | undefined;
  /** Whether the page may connect and use its ports. */
  isRunning(): boolean;
  /** Whether ports may reach the store: also while the application starts or comes back from a pause. */
  canAttach(): boolean;
}

/** The ways of several modules into one store, each with its ports. */
export interface ModuleBindings<Ports> {
  connect(ports: Ports): () => void;
  pause(): void;
  resume(): void;
  stop(): void;
}

/** Makes the kernel's modules. The facade calls each at most once, in the order of the start. */
export interface KernelFactories {
  requestPictureInPictureNative: PictureInPictureNative;
  createPictureInPictureRequester(native?: PictureInPictureNative): PictureInPictureRequester;
  createAppSettingsBindings(
    context: BindingContext<AppSettingsModule> & {
      /** Whether the page connected the same kind of port at start. */
      hasConflict(ports: AppSettingsModulePorts): boolean;
    },
  ): ModuleBindings<AppSettingsModulePorts>;
  createAppStateBinding(
    context: BindingContext<AppStateModule> & {
      /** The ports of the start, which hold whenever no module is connected. */
      getBase(): AppStateCoreApi;
    },
  ): ModuleBindings<AppStateModulePorts> & {
    /** Runs what had to wait for the end of a pause. */
    flush(): void;
  };

  createIntlStore(options: {
    catalogs: TextTable;
    uiCatalogs: TextTable;
    defaultLocale: string;
    initialLocale?: string;
  }): IntlModule;
  createAppSettingsStore(options: {
    /** Checked by the restore; what is missing takes its default. */
    initialState: Record<string, unknown>;
    coreApi: AppSettingsPorts;
  }): AppSettingsModule;
  createVideoPositioning(): VideoPositioningModule;
  createAppStateStore(options: {
    initialState?: AppStateInitialState;
    environment?: AppStateEnvironment;
    coreApi: AppStateCoreApi;
  }): AppStateModule;
  createRemoteMedia(): RemoteMediaModule;
}

/** Opens the browser's own window for a video. */
export type PictureInPictureNative = (
  video: HTMLVideoElement,
  onClose: () => void,
) => Promise<{ close(): Promise<void>; removeListenerClose(): void }>;
