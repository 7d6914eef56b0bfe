/*
 * Joins one Editor, which holds the board's state, with the React controls that show it. The
 * editor goes down to them through a context, along with a translator for the chosen language,
 * while layout effects pass later props and the theme to it. It opens and closes with the mount,
 * and input from the page is listened to once the section exists.
 */
import './WhiteboardEditor.css';

import { createBlock } from '@pelora/clients-ui';
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';

import { Canvas } from './canvas/Canvas';
import { measureText } from './canvas/lettering';
import { listenToPage } from './canvas/pageInput';
import { EditorContext, TextsContext } from './context';
import { MainMenu } from './controls/MainMenu';
import { FollowNotice, Toast } from './controls/notices';
import { PeopleList } from './controls/PeopleList';
import { SelectionBar } from './controls/SelectionBar';
import { StyleBar } from './controls/StyleBar';
import { Toolbar } from './controls/Toolbar';
import { ViewBar } from './controls/ViewBar';
import { Dialogs } from './dialogs/Dialogs';
import { Editor } from './model/Editor';
import type { WhiteboardEditorProps } from './port';
import { createTranslator } from './texts';

const block = createBlock('whiteboard-editor');

/** The board with all its controls. It fills the box that it stands in. */
export function WhiteboardEditor(props: WhiteboardEditorProps) {
  const {
    langCode,
    theme = 'light',
    themeSetting = theme,
    onThemeChange,
    isCollaborating,
    customStats,
    children,
  } = props;
  const root = useRef<HTMLElement>(null);
  // Made once per mount. It needs the props at once, since layout effects of children, such as the
  // one in Canvas that reads autoFocus, run before setProps below.
  const [editor] = useState(() => new Editor(props, measureText));
  const text = useMemo(() => createTranslator(langCode), [langCode]);

  // Without a dependency list this runs after every render, so the editor has the latest
  // callbacks. It stands before the effect with open, which thus finds current props.
  useLayoutEffect(() => editor.setProps(props));
  useLayoutEffect(() => editor.board.setState({ theme }), [editor, theme]);
  // A layout effect ends before any effect of the children, which `onUnload` may still need.
  useLayoutEffect(() => {
    void editor.open();
    return () => editor.close();
  }, [editor]);
  useEffect(() => (root.current ? listenToPage(editor, root.current) : undefined), [editor]);

  return (
    <EditorContext value={editor}>
      <TextsContext value={text}>
        <section ref={root} className={block({ theme })} aria-label={text('board.name')}>
          <Canvas />
          <div className={block.element('top')}>
            <MainMenu themeSetting={themeSetting} onThemeChange={onThemeChange} />
            <Toolbar />
            {isCollaborating && <PeopleList />}
          </div>
          <div className={block.element('notices')}>
            {children}
            <FollowNotice />
            <Toast />
          </div>
          <div className={block.element('bottom')}>
            <ViewBar />
            <StyleBar />
            <SelectionBar />
          </div>
          <Dialogs customStats={customStats} />
        </section>
      </TextsContext>
    </EditorContext>
  );
}
