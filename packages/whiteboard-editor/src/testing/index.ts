import { Editor } from '../model/Editor';
import type { WhiteboardEditorProps } from '../port';

export { createRectangle } from './elements';

/** The real editor without its screen, for an owner's tests in Node.js. */
export function createTestEditor(props: WhiteboardEditorProps = {}): Editor {
  const editor = new Editor(props, (text, fontSize) => ({ width: text.length * fontSize, height: fontSize }));
  editor.board.setState({ width: 800, height: 400 });
  return editor;
}
