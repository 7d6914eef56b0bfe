/*
 * Stacks the parts of the board: the scene, the live layer, a notice, the surface that takes
 * input, then the link badges and the text field. Input goes from the surface to the editor
 * through listenToSurface, while dropped files are taken by the outer box. The components observe
 * the editor's state and so draw its changes.
 */
import './Canvas.css';

import { CircularProgress, createBlock } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { type DragEvent, useLayoutEffect, useRef } from 'react';

import { useEditor, useTexts } from '../context';
import { LiveLayer, SceneLayer } from './layers';
import { LinkBadges } from './LinkBadges';
import { getGround } from './palette';
import { insertPictures } from './pictures';
import { Pointers } from './Pointers';
import { getPlace, listenToSurface } from './surfaceInput';
import { TextField } from './TextField';

const block = createBlock('whiteboard-canvas');

const Notice = observer(function Notice() {
  const { board } = useEditor();
  const text = useTexts();
  if (board.state.isLoading) {
    return (
      <div className={block.element('notice')} role="status">
        <CircularProgress active />
        {text('board.loading')}
      </div>
    );
  }
  // A draft counts as content too, so the hint for an empty board doesn't wait for the first
  // element to be settled.
  if (board.settled.length > 0 || board.draft) return null;
  return <div className={block.element('notice')}>{text('board.empty')}</div>;
});

/**
 * Without preventDefault during dragover the browser allows no drop. Other content, such as
 * dragged text, isn't accepted here.
 */
function allowFiles(event: DragEvent) {
  if (event.dataTransfer.types.includes('Files')) event.preventDefault();
}

export const Canvas = observer(function Canvas() {
  const editor = useEditor();
  const text = useTexts();
  const surface = useRef<HTMLDivElement>(null);
  const focus = () => surface.current?.focus({ preventScroll: true });

  useLayoutEffect(() => {
    if (!surface.current) return undefined;
    if (editor.props.autoFocus) surface.current.focus({ preventScroll: true });
    return listenToSurface(editor, surface.current);
  }, [editor]);

  // Keeps the browser from opening the file by itself. The place of the drop is turned into scene
  // coordinates, so the pictures land there even after the view has moved.
  const onDrop = (event: DragEvent) => {
    event.preventDefault();
    insertPictures(editor, event.dataTransfer.files, editor.view.toScene(getPlace(event.currentTarget, event)));
  };

  const { state } = editor.board;
  return (
    <div className={block()} style={{ background: getGround(state) }} onDragOver={allowFiles} onDrop={onDrop}>
      <SceneLayer />
      <LiveLayer>
        <Pointers />
      </LiveLayer>
      <Notice />
      <div
        ref={surface}
        className={block.element('surface', { tool: state.tool })}
        role="application"
        aria-label={text('board.canvas')}
        tabIndex={0}
      />
      <LinkBadges />
      <TextField onDone={focus} />
    </div>
  );
});
