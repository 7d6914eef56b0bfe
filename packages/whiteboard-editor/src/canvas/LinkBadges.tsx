/*
 * Lets the links of settled elements be followed. Each badge sits at its element's top right
 * corner, converted to the screen, and a click runs openLink, which lets the owner cancel before a
 * new window opens.
 */
import { createBlock, IconButton } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';

import { useEditor, useTexts } from '../context';
import type { Editor } from '../model/Editor';
import type { Box } from '../scene/elements';

const block = createBlock('whiteboard-canvas');

function openLink(editor: Editor, link: string) {
  // Cancelable, because otherwise preventDefault in onLinkOpen would have no effect and the owner
  // could not refuse.
  const event = new Event('linkopen', { cancelable: true });
  editor.props.onLinkOpen?.(link, event);
  if (event.defaultPrevented) return;
  // The scheme is judged after parsing, so 'HTTPS:' in capitals passes as well. A relative link
  // resolves against the page and takes its scheme; one that can't be parsed ends in the alert.
  const address = URL.canParse(link, location.href) ? new URL(link, location.href) : undefined;
  if (address?.protocol === 'http:' || address?.protocol === 'https:')
    window.open(address, '_blank', 'noopener,noreferrer');
  else editor.fail('alerts.invalidLink', undefined);
}

const LinkBadge = observer(function LinkBadge({ box, link }: { box: Box; link: string }) {
  const editor = useEditor();
  const text = useTexts();
  const [left, top] = editor.view.toScreen([box.x + box.width, box.y]);
  return (
    <div className={block.element('link')} style={{ left, top }}>
      <IconButton
        icon="open_in_new"
        size="small"
        color="blue"
        title={text('link.open', { link })}
        blurAfterClick={false}
        onClick={() => openLink(editor, link)}
      />
    </div>
  );
});

/** A button at the corner of each element that has a link. */
export const LinkBadges = observer(function LinkBadges() {
  return useEditor()
    .board.settled.filter(({ link }) => typeof link === 'string' && link !== '')
    .map((element) => <LinkBadge key={element.id} box={element} link={element.link ?? ''} />);
});
