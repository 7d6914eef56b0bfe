import './CollaborativeWhiteboard.css';

import { DEFAULT_LANG_CODE } from '@pelora/whiteboard-editor';

import type { CollaborativeWhiteboardProps } from './props';
import { WhiteboardEditorHost } from './WhiteboardEditorHost';
import { WhiteboardErrorBoundary } from './WhiteboardErrorBoundary';

const isInFrameOfOwnOrigin = () =>
  window.self !== window.top &&
  URL.canParse(document.referrer) &&
  new URL(document.referrer).origin === location.origin;

/** A whiteboard that fills its box: shared with a room when it is given one, else kept on this computer. */
export function CollaborativeWhiteboard(props: CollaborativeWhiteboardProps) {
  if (props.isSelfEmbedding ?? isInFrameOfOwnOrigin()) return <p>I&apos;m not a pretzel!</p>;
  const langCode = props.langCode ?? (navigator.language || DEFAULT_LANG_CODE);
  // Another scene is another board. A new token isn't: the board would lose what was drawn while offline.
  const { roomId, roomKey, wsServerUrl, id, jsonId, jsonPrivateKey, externalUrl } = props;
  const source = JSON.stringify([roomId, roomKey, wsServerUrl, id, jsonId, jsonPrivateKey, externalUrl]);
  return (
    <WhiteboardErrorBoundary langCode={langCode}>
      <WhiteboardEditorHost key={source} {...props} langCode={langCode} />
    </WhiteboardErrorBoundary>
  );
}
