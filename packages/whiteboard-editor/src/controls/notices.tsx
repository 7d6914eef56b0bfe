/*
 * Holds the short messages shown over the board: a warning supplied by the owner, a note about
 * whose view is followed, and a passing toast. The last two read the editor's state and render
 * nothing when it has no matching entry.
 */
import './notices.css';

import { createBlock, Icon, IconButton } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect } from 'react';

import { useEditor, useTexts } from '../context';

const block = createBlock('whiteboard-notice');

/**
 * In milliseconds.
 */
const TOAST_DURATION = 2500;

/** A warning below the tools, for as long as it is among the editor's children. */
export function EditorBanner({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <div className={block({ warning: true }, className)} role="alert">
      <span className={block.element('icon')}>
        <Icon icon="warning" size="inherit" />
      </span>
      {children}
    </div>
  );
}

export const FollowNotice = observer(function FollowNotice() {
  const { board, view, passing } = useEditor();
  const text = useTexts();
  // Looks the person up anew on each render, so the notice also goes when the followed person is
  // no longer in the list.
  const followed = passing.people.find(({ socketId }) => socketId === board.state.userToFollow);
  if (!followed) return null;
  return (
    <div className={block({ closable: true })} role="status">
      {text('people.following', { name: followed.name ?? text('people.unnamed') })}
      <IconButton icon="close" size="small" title={text('people.stopFollowing')} onClick={() => view.follow(null)} />
    </div>
  );
});

export const Toast = observer(function Toast() {
  const editor = useEditor();
  const { toast } = editor.passing;
  // A new toast first clears the timer of the one before. If a second arrives after 2000 ms, it
  // stays until 4500 ms; the old timer would have removed it at 2500 ms.
  useEffect(() => {
    if (!toast) return undefined;
    const timer = setTimeout(() => editor.show({ toast: undefined }), TOAST_DURATION);
    return () => clearTimeout(timer);
  }, [editor, toast]);
  if (!toast) return null;
  return (
    <div className={block({ toast: true })} role="status">
      {toast.message}
    </div>
  );
});
