/*
 * A press ends whatever input was under way and picks a gesture by the board's tool; moves then
 * reach that gesture in scene coordinates, and the release closes the history step. Lasting state
 * lives on the board, which reports the scene through onChange, while momentary screen state sits
 * in a MobX object of its own. Opening merges the initial data into what the board already holds,
 * and until that is done presses are ignored and unloading reports nothing. The host acts through
 * the handle, which is handed out before loading has finished.
 */
import { observable, runInAction } from 'mobx';

import { editorLogger } from '../logger';
import type { EditorHandle, InitialData, Question, SceneUpdate, WhiteboardEditorProps } from '../port';
import { type AppState, cleanAppStateForStorage } from '../scene/appState';
import type { Box, Point, SceneElement, SceneFiles, TextElement } from '../scene/elements';
import { isInvisiblySmallElement } from '../scene/forms';
import { reconcileElements } from '../scene/reconcile';
import { createTranslator, type TextKey } from '../texts';
import { Board } from './Board';
import { findTopmost, type Gesture, startErasing, startSelecting, startShape, startStroke } from './gestures';
import { Library } from './Library';
import { type Person, readPeople } from './people';
import { View } from './View';

type DialogName = 'library' | 'export' | 'stats' | 'link';
export type MeasureText = (text: string, fontSize: number) => { width: number; height: number };

/** What is on the screen for the moment, and is neither reported nor kept. */
type Passing = {
  people: readonly Person[];
  frame: Box | undefined;
  isGesturing: boolean;
  dialog: DialogName | undefined;
  /**
   * Calling answer both removes the question and settles the promise of whoever asked.
   */
  question: (Question & { answer: (isConfirmed: boolean) => void }) | undefined;
  toast: { message: string } | undefined;
};

const FONT_SIZE = 20;

/** One mounted editor: joins board, view and library, and turns presses into gestures. */
export class Editor {
  /**
   * The props are looked up at each report, so a handler replaced through setProps takes effect at
   * once.
   */
  readonly board = new Board(() => this.props.onChange?.(...this.scene));
  readonly view = new View(this.board);
  readonly library: Library;
  /**
   * Not deep: a frame or a list of people is observed as a whole and has to be replaced, not
   * altered. Writing goes through show.
   */
  readonly passing: Readonly<Passing> = observable.object<Passing>(
    { people: [], frame: undefined, isGesturing: false, dialog: undefined, question: undefined, toast: undefined },
    {},
    { deep: false },
  );
  #gesture: Gesture | undefined;
  #isClosed = false;

  readonly handle: EditorHandle = {
    getSceneElements: () => this.board.elements.filter(({ isDeleted }) => !isDeleted),
    getSceneElementsIncludingDeleted: () => this.board.elements,
    // A copy, so that a host can't write into the board's state through it.
    getAppState: () => ({ ...this.board.state }),
    getFiles: () => this.board.files,
    updateScene: (update) => this.#update(update),
    addFiles: (files) => this.board.addFiles(files),
    getVisibleSceneBounds: () => this.view.bounds,
    zoomToBounds: (bounds) => this.view.showBounds(bounds),
    onScrollChange: this.view.scrollListeners.add,
    onUserFollow: this.view.followListeners.add,
    confirm: (question) => this.#ask(question),
    showToast: (message) => this.show({ toast: { message } }),
    reloadLibrary: () => this.library.load(),
    unload: () => this.unload(),
  };

  constructor(
    public props: WhiteboardEditorProps,
    private readonly measureText: MeasureText,
  ) {
    // The storage is fixed here. Unlike the callbacks, it does not change with later props.
    this.library = new Library(props.libraryStorage, (error) => this.fail('errors.library', error));
  }

  /**
   * The arguments of onChange and onUnload, in their order. Deleted elements are included.
   */
  get scene(): [readonly SceneElement[], AppState, SceneFiles] {
    return [this.board.elements, { ...this.board.state }, this.board.files];
  }

  get typedText(): TextElement | undefined {
    const { draft } = this.board;
    // A stroke or shape being drawn can be the draft as well, hence the check of the type.
    return draft?.type === 'text' ? draft : undefined;
  }

  get isClosed(): boolean {
    return this.#isClosed;
  }

  setProps(props: WhiteboardEditorProps): void {
    this.props = props;
  }

  async open(): Promise<void> {
    const { onHandle, initialData, legacyLibraryStorage } = this.props;
    // Comes before the await, so that the host can already send updates while the data load. The
    // start merges them.
    onHandle?.(this.handle);
    // Not awaited: the library hands its failures to the callback from the constructor, and the
    // scene need not wait for it.
    void this.library.load(legacyLibraryStorage);
    let data: InitialData | null | undefined;
    try {
      data = await initialData;
    } catch (error) {
      this.fail('alerts.importBackendFailed', error);
    }
    // After a failed load the editor starts with an empty scene and an error message. If it was
    // closed meanwhile it stays in the loading state, and so reports nothing on unloading.
    if (!this.#isClosed) this.#start(data ?? {});
  }

  close(): void {
    // Set first, so that a question asked from here on is answered with false at once. The one
    // still open gets its false next, or its asker would wait forever.
    this.#isClosed = true;
    this.passing.question?.answer(false);
    this.leave();
  }

  /** Unloads where nobody can wait for it. */
  leave(): void {
    this.unload().catch((error: unknown) => editorLogger('Unloading failed', error));
  }

  async unload(): Promise<void> {
    // Brings a half-drawn stroke or a text in typing into the scene before that is handed over.
    this.finishInput();
    if (!this.board.state.isLoading) await this.props.onUnload?.(...this.scene);
  }

  show(changes: Partial<Passing>): void {
    runInAction(() => Object.assign(this.passing, changes));
  }

  fail(text: TextKey, cause: unknown): void {
    editorLogger(text, cause);
    this.board.setState({ errorMessage: createTranslator(this.props.langCode)(text) });
  }

  /** Points are the screen's, from the corner of the view. */
  press(onScreen: Point, { isPanning = false, isAdding = false } = {}): void {
    if (this.board.state.isLoading) return;
    // Ends a gesture whose release never arrived, and any typing, so that their changes don't run
    // into the new step.
    this.finishInput();
    this.#gesture = isPanning ? this.#startPanning(onScreen) : this.#startWithTool(onScreen, isAdding);
    this.show({ isGesturing: true });
  }

  move(onScreen: Point, isConstrained = false): void {
    this.#gesture?.move(this.view.toScene(onScreen), isConstrained);
  }

  release(): void {
    const gesture = this.#gesture;
    if (!gesture) return;
    this.#gesture = undefined;
    // Has to precede end: for the text tool, end begins a new text, whose creation must stay in
    // the same step as its typing. Closed after it, an empty text would leave a step to undo.
    this.board.history.closeStep();
    this.show({ isGesturing: false });
    gesture.end?.();
  }

  /** Goes into the text at `point` of the scene, or begins one there. */
  startTyping(point: Point): void {
    const { board } = this;
    const hit = findTopmost(board, point);
    board.setState({ tool: 'select', selectedElementIds: [] });
    if (hit?.type === 'text') {
      board.setDraft(hit.id);
      return;
    }
    // An empty text still has the height of a line, which is used below to centre that line on the
    // point: a height of 20 at y 0 gives y -10.
    const size = this.measureText('', FONT_SIZE);
    const form = {
      text: '',
      fontSize: FONT_SIZE,
      color: board.state.color,
      x: point[0],
      y: point[1] - size.height / 2,
    };
    board.add([{ type: 'text', ...form, ...size }], { isDraft: true });
  }

  type(text: string): void {
    const element = this.typedText;
    // The size is measured anew with each text. No step is closed here, so all typing up to
    // finishTyping is undone at once.
    if (element) this.board.change([element], () => ({ text, ...this.measureText(text, element.fontSize) }));
  }

  finishTyping(): void {
    const element = this.typedText;
    if (!element) return;
    // Before the step is closed, so that the deletion joins the typing: undoing brings an emptied
    // text back with its former words.
    if (isInvisiblySmallElement(element)) this.board.change([element], () => ({ isDeleted: true }));
    this.board.history.closeStep();
    this.board.setDraft(undefined);
  }

  finishInput(): void {
    // The release goes first because, with the text tool, it starts typing, which the next call
    // then has to finish.
    this.release();
    this.finishTyping();
    // A text that somebody else deleted meanwhile has left its step open.
    this.board.history.closeStep();
    this.board.setDraft(undefined);
  }

  #startWithTool(onScreen: Point, isAdding: boolean): Gesture {
    const { board } = this;
    const { tool } = board.state;
    const point = this.view.toScene(onScreen);
    switch (tool) {
      case 'hand':
        return this.#startPanning(onScreen);
      case 'select':
        return startSelecting(board, point, { isAdding, showFrame: (frame) => this.show({ frame }) });
      case 'pen':
        return startStroke(board, point);
      case 'eraser':
        return startErasing(board, point);
      case 'text':
        // Not before the release: the press moves the focus, and would take it from the field.
        return { move() {}, end: () => this.startTyping(point) };
      default:
        return startShape(board, tool, point);
    }
  }

  #startPanning(onScreen: Point): Gesture {
    // The scene point under the pointer at the press, which each move brings back under it. At
    // zoom 2, with 100 held and the pointer now over 90, the view pans by 20 pixels, which scrolls
    // it by 10.
    const held = this.view.toScene(onScreen);
    return {
      move: ([x, y]) => {
        const { zoom } = this.board.state;
        this.view.panBy((held[0] - x) * zoom, (held[1] - y) * zoom);
      },
    };
  }

  #start({ elements, appState, files, scrollToContent }: InitialData) {
    const { board } = this;
    // Merges instead of replacing, as the handle may have brought elements during loading.
    board.replaceElements(reconcileElements(board.elements, elements ?? []));
    board.addFiles(Object.values(files ?? {}));
    board.setState({
      ...cleanAppStateForStorage(appState),
      theme: this.props.theme ?? 'light',
      errorMessage: appState?.errorMessage ?? board.state.errorMessage,
    });
    if (scrollToContent) this.view.fitContent();
    // Last, so that whatever reacts to the end of loading finds elements, files and scroll
    // position in place.
    board.setState({ isLoading: false });
  }

  #update({ elements, appState, collaborators }: SceneUpdate) {
    // Replaces without merging. A caller with changes from others reconciles them first.
    if (elements) this.board.replaceElements(elements);
    if (appState) {
      // The size is the view's own, the theme a property, and loading ends with the initial data.
      const { width, height, theme, isLoading } = this.board.state;
      this.board.setState({ ...appState, width, height, theme, isLoading });
    }
    if (collaborators) {
      this.show({ people: readPeople(collaborators) });
      // Read after the state was applied, so that somebody named in this same update is checked
      // against the collaborators too.
      const { userToFollow } = this.board.state;
      if (userToFollow !== null && !collaborators.has(userToFollow)) this.view.follow(null);
    }
  }

  #ask(question: Question): Promise<boolean> {
    // One question at a time. The old one is answered before the new one is shown, because
    // answering clears the question on the screen.
    this.passing.question?.answer(false);
    if (this.#isClosed) return Promise.resolve(false);
    return new Promise((resolve) => {
      const answer = (isConfirmed: boolean) => {
        this.show({ question: undefined });
        resolve(isConfirmed);
      };
      this.show({ question: { ...question, answer } });
    });
  }
}
