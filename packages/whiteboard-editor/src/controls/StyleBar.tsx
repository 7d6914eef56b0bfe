/*
 * Draws the colour, stroke width and fill buttons that suit the current selection or, without one,
 * the current tool. `STYLES` decides which groups appear, `isChosen` which button is pressed, and
 * a click hands a single property to `chooseStyle`.
 */
import { observer } from 'mobx-react-lite';

import { PALETTE } from '../canvas/palette';
import { useEditor, useTexts } from '../context';
import { chooseStyle, type Style } from '../model/commands';
import type { Tool } from '../scene/appState';
import { COLORS, FILLS } from '../scene/elements';
import { Bar, bar, BarButton, Glyph, Separator } from './Bar';

/**
 * Each entry includes `color`, so the swatches need no test of their own once anything is offered.
 * A tool without an entry, such as `select`, offers nothing.
 */
const STYLES: Partial<Record<Tool | 'image', (keyof Style)[]>> = {
  pen: ['color', 'strokeWidth'],
  line: ['color', 'strokeWidth'],
  arrow: ['color', 'strokeWidth'],
  rectangle: ['color', 'fill', 'strokeWidth'],
  ellipse: ['color', 'fill', 'strokeWidth'],
  text: ['color'],
};
/**
 * The name completes the text key, and the number serves both as the value to store and as the
 * thickness of the glyph, so the button shows what it sets.
 */
const WIDTHS = [
  ['thin', 1.5],
  ['medium', 3],
  ['thick', 6],
] as const;
const FILL_OPACITIES = { none: 0, tint: 0.3, solid: 1 };

/** Offers what the selection has, or else what the tool draws. */
export const StyleBar = observer(function StyleBar() {
  const { board } = useEditor();
  const text = useTexts();
  const { selected, state } = board;
  // The groups are a union over the selection: a pen stroke and a rectangle together offer colour,
  // stroke width and fill, although the pen stroke has no fill.
  const kinds = selected.length > 0 ? selected.map(({ type }) => type) : [state.tool];
  const offered = new Set(kinds.flatMap((kind) => STYLES[kind] ?? []));
  if (offered.size === 0) return null;

  // With a selection, all elements must agree, and one that lacks the property counts as agreeing.
  // A pen stroke without `fill` beside a rectangle filled `solid` thus leaves `solid` pressed; a
  // second rectangle with `tint` would leave no fill pressed.
  const isChosen = <Name extends keyof Style>(name: Name, value: Style[Name]) =>
    selected.length > 0 ? selected.every((element) => (element[name] ?? value) === value) : state[name] === value;

  return (
    <Bar label={text('style.title')}>
      {COLORS.map((color) => (
        <BarButton
          key={color}
          title={text(`color.${color}`)}
          content={
            <span
              className={bar.element('swatch', { chosen: isChosen('color', color) })}
              style={{ background: PALETTE[state.theme][color] }}
            />
          }
          pressed={isChosen('color', color)}
          active={false}
          onClick={() => chooseStyle(board, { color })}
        />
      ))}
      {offered.has('strokeWidth') && <Separator />}
      {offered.has('strokeWidth') &&
        WIDTHS.map(([name, strokeWidth]) => (
          <BarButton
            key={name}
            title={text(`width.${name}`)}
            content={<Glyph d="M6 12h12" strokeWidth={strokeWidth} />}
            pressed={isChosen('strokeWidth', strokeWidth)}
            onClick={() => chooseStyle(board, { strokeWidth })}
          />
        ))}
      {offered.has('fill') && <Separator />}
      {offered.has('fill') &&
        FILLS.map((fill) => (
          <BarButton
            key={fill}
            title={text(`fill.${fill}`)}
            content={<Glyph d="M5 5h14v14H5Z" fillOpacity={FILL_OPACITIES[fill]} />}
            pressed={isChosen('fill', fill)}
            onClick={() => chooseStyle(board, { fill })}
          />
        ))}
    </Bar>
  );
});
