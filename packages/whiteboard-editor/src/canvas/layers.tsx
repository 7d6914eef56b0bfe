/*
 * Splits the board into two SVG layers: settled elements in one, and in the other the draft,
 * selections, handles and whatever children are passed in. Each part observes the state it reads
 * by itself, so a change in one doesn't render the rest. Drawings sit in a group that carries zoom
 * and scroll, whereas outlines and handles are converted to screen coordinates, which keeps their
 * margins and radius the same at any zoom.
 */
import { createBlock } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { useEditor } from '../context';
import { getPersonColor } from '../controls/personLook';
import { getHandles, getSelectionBox } from '../model/gestures';
import { grow } from '../scene/geometry';
import { Drawing } from './Drawing';

const block = createBlock('whiteboard-canvas');

const HANDLE_RADIUS = 4.5;

/** Panning changes one attribute here, and draws none of the children anew. */
const InScene = observer(function InScene({ children }: { children: ReactNode }) {
  const { zoom, scrollX, scrollY } = useEditor().board.state;
  // Scroll is taken off first and zoom applied after: with zoom 2 and scrollX 10, a scene x of 15
  // lands at 10 on the screen.
  return <g transform={`scale(${zoom}) translate(${-scrollX} ${-scrollY})`}>{children}</g>;
});

export const SceneLayer = observer(function SceneLayer() {
  const { settled, files, state } = useEditor().board;
  return (
    <svg className={block.element('layer')}>
      <InScene>
        <Drawing elements={settled} files={files} theme={state.theme} />
      </InScene>
    </svg>
  );
});

const Draft = observer(function Draft() {
  const { draft, files, state } = useEditor().board;
  // A text draft is left out, because TextField shows a text while it is typed.
  if (!draft || draft.type === 'text') return null;
  return (
    <InScene>
      <Drawing elements={[draft]} files={files} theme={state.theme} />
    </InScene>
  );
});

const OwnSelection = observer(function OwnSelection() {
  const { board, view, passing } = useEditor();
  // There may be no box although something is selected. The handles below are drawn in either
  // case.
  const box = getSelectionBox(board);
  // Members get outlines of their own from two elements on, since for a single one the common box
  // says enough.
  return (
    <g className={block.element('selection')}>
      {board.selected.length > 1 &&
        board.selected.map((element) => (
          <rect key={element.id} className={block.element('member')} {...grow(view.boxToScreen(element), 3)} />
        ))}
      {box && <rect {...view.boxToScreen(box)} />}
      {passing.frame && <rect className={block.element('frame')} {...view.boxToScreen(passing.frame)} />}
      {getHandles(board).map((handle, index) => {
        const [x, y] = view.toScreen(handle);
        // oxlint-disable-next-line react/no-array-index-key -- a handle is nothing but its place in the list
        return <circle key={index} className={block.element('handle')} cx={x} cy={y} r={HANDLE_RADIUS} />;
      })}
    </g>
  );
});

const OthersSelections = observer(function OthersSelections() {
  const { board, view, passing } = useEditor();
  // Ids are made unique before the lookup, so that an element named twice doesn't get two outlines
  // under one key. The margin of 9 pixels keeps these outlines clear of one's own, which have 3 or
  // none.
  return passing.people
    .filter(({ isCurrentUser }) => !isCurrentUser)
    .map((person) => (
      <g key={person.socketId} className={block.element('others-selection')} style={{ stroke: getPersonColor(person) }}>
        {board.findAllShown([...new Set(person.selectedElementIds)]).map((element) => (
          <rect key={element.id} rx={4} {...grow(view.boxToScreen(element), 9)} />
        ))}
      </g>
    ));
});

/** All that changes with each move of a pointer, kept apart so that the scene is not painted again for it. */
export function LiveLayer({ children }: { children: ReactNode }) {
  // Later children lie on top: one's own selection covers the others', and the passed children
  // cover both.
  return (
    <svg className={block.element('layer', { live: true })}>
      <Draft />
      <OthersSelections />
      <OwnSelection />
      {children}
    </svg>
  );
}
