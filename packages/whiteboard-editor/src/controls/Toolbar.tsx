/*
 * Lists the drawing tools and the button that inserts pictures. Tools are a lasting choice kept in
 * `board.state.tool`, whereas the picture button opens the browser's file chooser through a hidden
 * input and leaves the tool as it is. Chosen files go from the input to `insertPictures` together
 * with the editor.
 */
import { observer } from 'mobx-react-lite';
import { type ChangeEvent, useRef } from 'react';

import { TOOL_KEYS } from '../canvas/pageInput';
import { insertPictures } from '../canvas/pictures';
import { useEditor, useTexts } from '../context';
import { chooseTool } from '../model/commands';
import type { Tool } from '../scene/appState';
import { Bar, BarButton, Glyph, Separator } from './Bar';

/**
 * SVG path data for `Glyph`. The `Record` type makes the compiler ask for a path whenever a tool
 * is added.
 */
const GLYPHS: Record<Tool | 'image', string> = {
  select: 'M5 4l5.5 16 2.8-6.7L20 10.5Z',
  hand: 'M12 3v18M3 12h18M9.5 5.5 12 3l2.5 2.5M9.5 18.5 12 21l2.5-2.5M5.5 9.5 3 12l2.5 2.5M18.5 9.5 21 12l-2.5 2.5',
  pen: 'M4 20l1-4.5L16.5 4 20 7.5 8.5 19ZM14 6.5l3.5 3.5',
  rectangle: 'M4 5.5h16v13H4Z',
  ellipse: 'M3.5 12a8.5 7.5 0 1 0 17 0 8.5 7.5 0 1 0-17 0Z',
  line: 'M5 19 19 5',
  arrow: 'M5 19 19 5M10 5h9v9',
  text: 'M5 7.5V5h14v2.5M12 5v14M9 19h6',
  image: 'M4 5h16v14H4ZM4 16l5-5 4 4 3-2.5 4 3.5M15.5 9h.1',
  eraser: 'M9 19.5l-5.5-5.5L13.5 4l7 7-8.5 8.5ZM8 9.5l7 7M12 19.5h8',
};

export const Toolbar = observer(function Toolbar() {
  const editor = useEditor();
  const { board } = editor;
  const text = useTexts();
  const chooser = useRef<HTMLInputElement>(null);

  // Shared by all groups of tools. The shortcut in the title comes from `TOOL_KEYS`, the table in
  // the page input module, so a changed key needs no edit here.
  const renderTool = (tool: Tool) => (
    <BarButton
      key={tool}
      title={`${text(`tools.${tool}`)} (${TOOL_KEYS[tool].toUpperCase()})`}
      content={<Glyph d={GLYPHS[tool]} />}
      pressed={board.state.tool === tool}
      onClick={() => chooseTool(board, tool)}
    />
  );
  const onChosen = ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
    // Comes before the reset below, because that clears the input's choice. A missing list counts
    // as no files.
    insertPictures(editor, currentTarget.files ?? []);
    // Or the same file could not be chosen again.
    currentTarget.value = '';
  };

  return (
    <Bar label={text('tools.title')}>
      {(['select', 'hand'] as const).map(renderTool)}
      <Separator />
      {(['pen', 'rectangle', 'ellipse', 'line', 'arrow', 'text'] as const).map(renderTool)}
      <BarButton
        title={text('tools.image')}
        content={<Glyph d={GLYPHS.image} />}
        disabled={board.state.isLoading}
        onClick={() => chooser.current?.click()}
      />
      <input ref={chooser} type="file" accept="image/*" multiple hidden onChange={onChosen} />
      <Separator />
      {renderTool('eraser')}
    </Bar>
  );
});
