import type { ReactNode } from 'react';

import type { AppState, SceneBounds, Theme } from './scene/appState';
import type { SceneElement, SceneFile, SceneFiles } from './scene/elements';
import type { LibraryData } from './scene/library';

export type UserState = 'active' | 'idle' | 'away';
export type PointerButton = 'up' | 'down';
/** In the scene's coordinates. */
export type PointerPosition = { x: number; y: number };

/** May be handed over as it came from the network: fields of a wrong form are not drawn. */
export type Collaborator = {
  pointer?: PointerPosition;
  button?: PointerButton;
  selectedElementIds?: readonly string[];
  username?: string;
  userState?: UserState;
  isCurrentUser?: boolean;
};
/** By socket id. */
export type Collaborators = ReadonlyMap<string, Collaborator>;

export type PointerUpdate = {
  pointer: PointerPosition;
  button: PointerButton;
  /** The pointers that are down, by their id. */
  pointersMap: ReadonlyMap<number, PointerPosition>;
};

/** This user starts or stops following the view of `socketId`. */
export type FollowChange = { socketId: string; isFollowing: boolean };

export type InitialData = {
  elements?: readonly SceneElement[] | null;
  appState?: Partial<AppState> | null;
  files?: SceneFiles | null;
  scrollToContent?: boolean;
};

export type SceneUpdate = {
  /** Replace all elements, deleted ones included. */
  elements?: readonly SceneElement[];
  /** Such as `errorMessage` and `followedBy`. */
  appState?: Partial<AppState>;
  collaborators?: Collaborators;
};

export type Question = { title: string; description: string; actionLabel: string };

export type SceneListener<Result> = (
  elements: readonly SceneElement[],
  appState: AppState,
  files: SceneFiles,
) => Result;

export type LibraryStorage = {
  /** Gives what `save` was given, or nothing. */
  load(): Promise<unknown>;
  save(data: LibraryData): Promise<void>;
};
export type LegacyLibraryStorage = { load(): unknown; clear(): void };

/** Stays readable after the editor has unmounted. */
export type EditorHandle = {
  getSceneElements(): readonly SceneElement[];
  getSceneElementsIncludingDeleted(): readonly SceneElement[];
  getAppState(): AppState;
  getFiles(): SceneFiles;
  /** A change that is not the user's: undo doesn't take it back. */
  updateScene(update: SceneUpdate): void;
  addFiles(files: readonly SceneFile[]): void;
  getVisibleSceneBounds(): SceneBounds;
  /** Fills the view with the bounds of a followed user, and goes on following. Malformed bounds are ignored. */
  zoomToBounds(bounds: SceneBounds): void;
  /** Hears of every pan, zoom and change of size. Gives the function that unsubscribes. */
  onScrollChange(listener: () => void): () => void;
  onUserFollow(listener: (change: FollowChange) => void): () => void;
  /** Asks before something is lost, also while loading. False when declined, or when the editor goes. */
  confirm(question: Question): Promise<boolean>;
  showToast(message: string): void;
  reloadLibrary(): Promise<void>;
  /** Ends what the user is in the middle of, and waits for `onUnload`. */
  unload(): Promise<void>;
};

export type WhiteboardEditorProps = {
  /** Called once, when the editor has mounted. */
  onHandle?: (handle: EditorHandle) => void;
  /** Read once. The editor shows a loader and takes no drawing until it is there. */
  initialData?: InitialData | null | Promise<InitialData | null | undefined>;
  /** Every change of elements, state or files, the owner's own too, at once. Deleted elements are included. */
  onChange?: SceneListener<void>;
  onUnload?: SceneListener<void | Promise<void>>;
  onPointerUpdate?: (update: PointerUpdate) => void;
  /** Cancel the event to keep the link closed. The editor itself opens nothing but http and https. */
  onLinkOpen?: (link: string, event: Event) => void;
  /** Gives the address to copy. The message of a rejection is shown, unless it is an "AbortError". */
  onExportToLink?: SceneListener<Promise<string>>;
  /** Hands an exported picture or scene file to the user. */
  onSaveFile?: (file: { body: Blob; type: string; fileName: string }) => void;
  /** Shows the list of collaborators. */
  isCollaborating?: boolean;
  /** Accepted only: the editor has no laser pointer. */
  isLaserPointerButton?: boolean;
  /** "en", "de-DE" and the like; English where there are no texts for it. */
  langCode?: string;
  theme?: Theme;
  /** The user's choice in the menu, which the owner resolves into `theme`. The menu offers none without `onThemeChange`. */
  themeSetting?: Theme | 'system';
  onThemeChange?: (setting: Theme | 'system') => void;
  /** Stands below the editor's own figures. Use `h3` and `dl`, which get the same look. */
  customStats?: ReactNode;
  /** Read once. Without it the library lasts as long as the editor. */
  libraryStorage?: LibraryStorage;
  /** Read once: moved into `libraryStorage`, then cleared. */
  legacyLibraryStorage?: LegacyLibraryStorage;
  autoFocus?: boolean;
  /** Lie over the board: `EditorBanner`, `EditorErrorDialog`. */
  children?: ReactNode;
};
