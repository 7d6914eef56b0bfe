/*
 * Shows a splash in place of the board when rendering it throws, with two ways to start again. One
 * state field is both switch and content: the children render while it is undefined, and any
 * string, even an empty one, brings up the splash. Restarting unsets it, which mounts the children
 * afresh.
 */
import { Button, Heading } from '@pelora/clients-ui';
import { createTranslator } from '@pelora/whiteboard-editor';
import { Component, type PointerEvent, type ReactNode } from 'react';

import { clearOwnEntries, describeOwnEntries } from '../local/localEntries';
import { whiteboardLogger } from '../logger';

type Props = { langCode: string; children: ReactNode };
/** `keptEntries` is there while the board has failed. */
type State = { keptEntries?: string };

/**
 * Selects the whole text at the first press. Once the area has focus, presses are left alone, so
 * that a part can be selected.
 */
function selectAtFirstPress(event: PointerEvent<HTMLTextAreaElement>) {
  const area = event.currentTarget;
  if (document.activeElement === area) return;
  event.preventDefault();
  area.focus();
  area.select();
}

/** A board that fails takes nothing else with it: the call goes on, and only the board starts again. */
export class WhiteboardErrorBoundary extends Component<Props, State> {
  override state: State = {};

  static getDerivedStateFromError(): State {
    // Taken at the moment of failure, so the text stays the same for as long as the splash is
    // shown.
    return { keptEntries: describeOwnEntries() };
  }

  override componentDidCatch(error: unknown): void {
    whiteboardLogger('Drawing the board failed', error);
  }

  /**
   * If the cause is still there, the new board fails too, and the splash returns with the entries
   * read anew.
   */
  readonly #restart = () => this.setState({ keptEntries: undefined });

  readonly #clearAndRestart = () => {
    // Comes before the restart, so that the new board doesn't begin with the entries that may have
    // made the last one fail.
    clearOwnEntries();
    this.#restart();
  };

  override render(): ReactNode {
    const { keptEntries } = this.state;
    if (keptEntries === undefined) return this.props.children;
    const text = createTranslator(this.props.langCode);
    return (
      <div className="whiteboard-splash" role="alert">
        <Heading type="widget">{text('errorSplash.headingMain')}</Heading>
        <Button raised onClick={this.#restart}>
          {text('errorSplash.headingMain_button')}
        </Button>
        <p>
          {text('errorSplash.clearCanvasMessage')} <strong>{text('errorSplash.clearCanvasCaveat')}</strong>
        </p>
        <Button outlined onClick={this.#clearAndRestart}>
          {text('errorSplash.clearCanvasMessage_button')}
        </Button>
        <label>
          {text('errorSplash.sceneContent')}
          <textarea rows={5} readOnly value={keptEntries} onPointerDown={selectAtFirstPress} />
        </label>
      </div>
    );
  }
}
