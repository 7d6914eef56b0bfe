/*
 * Draws elements as a small SVG in the board's current theme. Both the export dialog and the
 * library use it, so the files come as a property and not from the board.
 */
import { observer } from 'mobx-react-lite';

import { Drawing } from '../canvas/Drawing';
import { getGround } from '../canvas/palette';
import { useEditor } from '../context';
import type { DrawableElement, SceneFiles } from '../scene/elements';
import { grow, unite } from '../scene/geometry';
import { dialog } from './Dialog';

type PreviewProps = { elements: readonly DrawableElement[]; files: SceneFiles; isTransparent?: boolean };

/** One element or more, in small. */
export const Preview = observer(function Preview({ elements, files, isTransparent = false }: PreviewProps) {
  const { state } = useEditor().board;
  // The joint bounds, enlarged by `grow`, become the `viewBox`, so the SVG scales a drawing of any
  // size and position to fit.
  const { x, y, width, height } = grow(unite(elements), 12);
  return (
    <svg
      className={dialog.element('preview', { transparent: isTransparent })}
      style={isTransparent ? undefined : { background: getGround(state) }}
      viewBox={`${x} ${y} ${width} ${height}`}
      aria-hidden
    >
      <Drawing elements={elements} files={files} theme={state.theme} />
    </svg>
  );
});
