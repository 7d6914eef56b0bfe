/*
 * Draws the other people's pointers into the board's live layer, as an SVG group for each person
 * who has a pointer and isn't the current user. Positions arrive in scene coordinates, are turned
 * into screen coordinates by the view, and are then held within the board's size.
 */
import { createBlock } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { useEditor, useTexts } from '../context';
import { getPersonColor } from '../controls/personLook';

const block = createBlock('whiteboard-canvas');

/** A pointer outside of the view waits at its edge, so many pixels inside. */
const EDGE = 14;

/** The other people's pointers, each with its name. */
export const Pointers = observer(function Pointers() {
  const { board, view, passing } = useEditor();
  const text = useTexts();
  return passing.people.map((person) => {
    if (person.isCurrentUser || !person.pointer) return null;
    const [x, y] = view.toScreen(person.pointer);
    // Held between 0 and the size less EDGE: on a board 800 wide, an x of 900 becomes 786 and an x
    // of -50 becomes 0.
    const left = Math.max(0, Math.min(x, board.state.width - EDGE));
    const top = Math.max(0, Math.min(y, board.state.height - EDGE));
    // Exact comparison works because a position inside the limits passes through unchanged, so a
    // difference means that the pointer was held at an edge.
    const resting = person.state !== 'active' || left !== x || top !== y;
    return (
      <g
        key={person.socketId}
        className={block.element('pointer', { resting })}
        style={{ color: getPersonColor(person) }}
        transform={`translate(${left} ${top})`}
      >
        {person.isPressing && <circle r={10} />}
        <path d="M0 0 4.5 16 7.6 9.6 14 7Z" />
        <foreignObject x={12} y={14} width={160} height={20}>
          <span className={block.element('name')} style={{ background: getPersonColor(person) }}>
            {person.name ?? text('people.unnamed')}
          </span>
        </foreignObject>
      </g>
    );
  });
});
