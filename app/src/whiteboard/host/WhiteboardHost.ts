/*
 * Takes one board from opening to closing. `open` receives the editor, starts the listeners and
 * resolves the first scene, which may start a collaboration. From then on each change is offered
 * to the room and to the local copy, whose saving is paused while a room is joined. At the end
 * `handleUnload` begins the last save, and `close` waits for it and for the socket's shutdown. One
 * AbortController ends the listeners.
 */
import { copyToClipboard, deferred } from '@pelora/utils';
import {
  createTranslator,
  type EditorHandle,
  getDefaultAppState,
  type InitialData,
  type PointerUpdate,
  type SceneListener,
  type Translate,
} from '@pelora/whiteboard-editor/scene';
import { observable, runInAction } from 'mobx';

import { WhiteboardCollaboration, type RoomLinkData } from '../collaboration/WhiteboardCollaboration';
import { showLoadedFiles } from '../collaboration/RoomPictures';
import { STORAGE_SIZE_DEBOUNCE_MS } from '../constants';
import { measureLocalScene } from '../local/localEntries';
import { whiteboardLogger } from '../logger';
import { schedule } from '../schedule';
import { exportSceneToLink } from '../storage/shareLinks';
import { selectStorageBackend } from '../storage/WhiteboardRoomStorage';
import { EditorTheme } from './EditorTheme';
import { blockUnsafeLinkOpen } from './linkSafety';
import { getFileIds, LocalBoard } from './LocalBoard';
import type { CollaborativeWhiteboardProps } from './props';
import { type InitialScene, resolveInitialScene } from './resolveInitialScene';

type Flags = {
  isCollaborating: boolean;
  isOffline: boolean;
  /** Shown in a dialog. */
  errorMessage: string | undefined;
  storageSizes: { scene: number; total: number };
};

/** One mounted whiteboard: answers its editor, and joins it to a room or to this computer's storage. */
export class WhiteboardHost {
  readonly flags: Readonly<Flags>;
  readonly theme = new EditorTheme();
  readonly initialData = deferred<InitialData>();
  readonly #life = new AbortController();
  #editor: EditorHandle | undefined;
  #local: LocalBoard | undefined;
  #collaboration: WhiteboardCollaboration | undefined;
  /**
   * Set by `handleUnload` and awaited by `close`, which therefore has to run second.
   */
  #unloading: Promise<unknown> | undefined;
  /**
   * Kept so that a repeated `close` gets the same promise and `finish` can join a shutdown under
   * way.
   */
  #closing: Promise<void> | undefined;

  constructor(private props: CollaborativeWhiteboardProps) {
    this.flags = observable({
      isCollaborating: props.isCollaborating ?? false,
      isOffline: !navigator.onLine,
      errorMessage: undefined,
      storageSizes: measureLocalScene(),
    });
  }

  readonly text: Translate = (key, values) => createTranslator(this.props.langCode)(key, values);

  setProps(props: CollaborativeWhiteboardProps): void {
    // Compared before the props are replaced, as both sides would be the same afterwards.
    // `comeBack` is called after that, so `getAccess` already gives the new token.
    const hasNewToken = props.token !== this.props.token;
    this.props = props;
    if (hasNewToken) this.#collaboration?.comeBack();
  }

  readonly open = (editor: EditorHandle): void => {
    const { signal } = this.#life;
    this.#editor = editor;
    this.#local = new LocalBoard(editor);
    // A function and not a value, because the collaboration may start after the listening does.
    this.#local.listen(() => this.flags.isCollaborating, signal);
    this.theme.listen(signal);
    for (const event of ['online', 'offline'])
      window.addEventListener(event, () => this.#set({ isOffline: !navigator.onLine }), { signal });
    this.props.openBoards?.add(this);

    const startCollaboration = (room: RoomLinkData) => this.#startCollaboration(editor, room);
    resolveInitialScene({ props: this.props, editor, text: this.text, startCollaboration, signal })
      .then((initial) => {
        this.initialData.resolve(initial.scene);
        // Not awaited: the board opens before its pictures are there, and a failure to load them
        // is only logged.
        if (!signal.aborted) this.#loadPictures(editor, initial).catch(whiteboardLogger);
      })
      .catch(this.initialData.reject);
  };

  /** After the editor has unmounted, which has begun the last save. */
  close(): Promise<void> {
    this.#life.abort();
    this.#measureStorage.cancel();
    // Runs the shutdown once. `#unloading` is undefined if the editor never unloaded, which
    // `Promise.all` takes as done. A failure is logged and turned into a normal end, and the board
    // leaves `openBoards` either way.
    this.#closing ??= Promise.all([this.#unloading, this.#collaboration?.destroySocketClient()])
      .then(() => undefined, whiteboardLogger)
      .finally(() => this.props.openBoards?.delete(this));
    return this.#closing;
  }

  /** Resolves when all that was drawn is stored. */
  async finish(): Promise<void> {
    // Once closing has begun this waits for it, and before that it has the editor unload. Without
    // an editor it resolves at once.
    await (this.#closing ?? this.#editor?.unload());
  }

  readonly handleChange: SceneListener<void> = (...scene) => {
    void this.#collaboration?.syncElements(scene[0]);
    // After the end a change still goes to the room, but it no longer starts a local save, nor the
    // measuring that `close` has cancelled.
    if (this.#life.signal.aborted) return;
    this.#local?.save(...scene);
    this.#measureStorage();
  };

  readonly handleUnload: SceneListener<Promise<void>> = async (...scene) => {
    this.#local?.save(...scene);
    const synced = this.#collaboration?.syncElements(scene[0], { fireImmediately: true });
    // Stored before the first await, so it is already set when the editor's call returns and
    // `close` can find it. The room and the local copy are written side by side.
    this.#unloading = Promise.all([synced, this.#local?.data.flushSave()]);
    await this.#unloading;
  };

  readonly handlePointerUpdate = (update: PointerUpdate): void => this.#collaboration?.onPointerUpdate(update);

  readonly handleLinkOpen = (link: string, event: Event): void => {
    if (blockUnsafeLinkOpen(link, event)) this.showError(this.text('alerts.invalidLink'));
  };

  readonly exportToLink: SceneListener<Promise<string>> = async (elements, state, files) => {
    // Deleted elements stay in the list, so a board wiped clean still has some. `every` also holds
    // for a list with none.
    if (elements.every(({ isDeleted }) => isDeleted)) throw new Error(this.text('alerts.cannotExportEmptyCanvas'));
    // Without an exported background only the colour goes back to the default, and the rest of the
    // state is sent as it is.
    const { viewBackgroundColor } = state.exportBackground ? state : getDefaultAppState();
    try {
      const { url, errorMessage } = await exportSceneToLink(
        { elements, appState: { ...state, viewBackgroundColor }, files },
        { ...this.props, pageAddress: location.href, text: this.text },
      );
      // A failure that comes back as a message becomes an error here, so it is logged and passed
      // on like a thrown one.
      if (url === undefined) throw new Error(errorMessage);
      return url;
    } catch (error) {
      whiteboardLogger(error, { width: state.width, height: state.height, devicePixelRatio });
      throw error;
    }
  };

  readonly copyVersion = (version: string): void => {
    copyToClipboard(version)
      .then(() => this.#editor?.showToast(this.text('toast.copyToClipboard')))
      .catch(whiteboardLogger);
  };

  readonly showError = (errorMessage: string | undefined): void => this.#set({ errorMessage });

  #set(changes: Partial<Flags>) {
    // Changes the observable in place, within an action, so observers react once to several
    // changes.
    runInAction(() => Object.assign(this.flags, changes));
  }

  /**
   * One shared debounce: a run of changes leads to a single measurement, 500 ms after the last of
   * them.
   */
  readonly #measureStorage = schedule('debounce', STORAGE_SIZE_DEBOUNCE_MS, () =>
    this.#set({ storageSizes: measureLocalScene() }),
  );

  #startCollaboration(editor: EditorHandle, room: RoomLinkData) {
    // Raised before the room is joined, so a refresh from this computer's copy is already ruled
    // out while connecting.
    this.#set({ isCollaborating: true });
    // Held to the board's end: a room's scene is never kept in the clear.
    this.#local?.data.pauseSave('collaboration');
    // Assigned before the collaboration starts, because `#loadPictures` chooses its source by this
    // field.
    this.#collaboration = new WhiteboardCollaboration({
      editor,
      page: document,
      username: this.props.username ?? '',
      // A function, so it gives the props that `setProps` brought last. `username` is read just
      // once, here.
      getAccess: () => this.props,
      text: this.text,
      setCollabError: this.showError,
      unsavedScenes: this.props.openBoards?.unsavedScenes,
      onError: (error) => this.props.onError?.(error),
    });
    return this.#collaboration.startCollaboration(room);
  }

  async #loadPictures(editor: EditorHandle, { scene, linkKey }: InitialScene) {
    const elements = scene.elements ?? [];
    // A room comes before a link's storage, and that before this computer.
    if (this.#collaboration) {
      await this.#collaboration.fetchRoomImageFiles(elements, { forceFetchFiles: true });
    } else if (linkKey) {
      showLoadedFiles(
        editor,
        await selectStorageBackend().loadFilesFromStorageBackend(linkKey, getFileIds(elements), this.props),
      );
    } else {
      // A scene file brings its pictures along.
      editor.addFiles(Object.values(scene.files ?? {}));
      // Follows `addFiles`, so only pictures the scene didn't bring are read: with a and b brought
      // and a, b and c shown, it asks for c.
      await this.#local?.loadPictures(elements);
    }
  }
}
