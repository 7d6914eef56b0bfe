/*
 * Picks the scene a board starts with. A complete room comes first, then a share link; a scene
 * file counts only when no id or key is given, and the local scene is what remains. The local
 * scene is read before anything else, because it is handed to the loaders and is the answer when
 * the user declines or a scene file fails. Outside a room, mayOverwrite stands between a foreign
 * scene and a local one that has elements.
 */
import {
  type EditorHandle,
  type InitialData,
  parseSceneFile,
  type RestoredScene,
  type Translate,
} from '@pelora/whiteboard-editor/scene';

import type { RoomLinkData } from '../collaboration/WhiteboardCollaboration';
import { readLocalScene } from '../local/localEntries';
import { whiteboardLogger } from '../logger';
import { readAnswer, toText } from '../storage/requests';
import { loadSceneFromLink } from '../storage/shareLinks';
import { isSafeLink } from './linkSafety';
import type { CollaborativeWhiteboardProps } from './props';

type Inputs = {
  props: CollaborativeWhiteboardProps;
  editor: EditorHandle;
  text: Translate;
  startCollaboration: (room: RoomLinkData) => Promise<InitialData | undefined>;
  /** Aborted when the board goes. */
  signal: AbortSignal;
};

/** `linkKey` opens the pictures of a scene that came from a share link. */
export type InitialScene = { scene: InitialData; linkKey?: string };

/** What the board shows first: its room, a shared scene, a scene file, or what is kept on this computer. */
export async function resolveInitialScene(inputs: Inputs): Promise<InitialScene> {
  const { props, text, signal } = inputs;
  const { id, jsonId, jsonPrivateKey, roomId, roomKey, externalUrl, wsServerUrl, wsServerPath } = props;
  const local = readLocalScene();

  // With only one of id and key no room is joined: the code goes on to the question below and,
  // without a share link, ends with the local scene.
  if (roomId && roomKey) {
    const scene = await inputs.startCollaboration({ roomId, roomKey, wsServerUrl, wsServerPath });
    return { scene: scene ?? {} };
  }
  if (!(id || jsonId || jsonPrivateKey || roomId || roomKey))
    return { scene: externalUrl ? await openExternalScene(externalUrl, local, inputs) : local };

  if (!(await mayOverwrite(local, inputs))) {
    // A refusal on a hidden page is not final: once the window has focus, everything starts over
    // and the local scene is read afresh. The aborted signal is checked first, since a listener
    // added with it would not be registered and the wait would not end.
    if (!document.hidden || signal.aborted) return { scene: local };
    await new Promise((resolve) => window.addEventListener('focus', resolve, { once: true, signal }));
    return resolveInitialScene(inputs);
  }
  if (!jsonId || !jsonPrivateKey) return { scene: { ...local, scrollToContent: true } };
  let errorMessage: string | null = null;
  const onError = (error: Error) => {
    errorMessage = error.message;
    props.onError?.(error);
  };
  // `onError` stands after the spread so that it replaces the one in `props`, which it calls
  // itself. The message it keeps is read after the await.
  const shared = await loadSceneFromLink({ id: jsonId, key: jsonPrivateKey }, local, { ...props, text, onError });
  return {
    scene: { ...shared, appState: { ...shared.appState, errorMessage }, scrollToContent: true },
    linkKey: jsonPrivateKey,
  };
}

/**
 * An empty local scene has nothing to lose, so no dialog appears.
 */
const mayOverwrite = async (local: RestoredScene, { editor, text }: Inputs) =>
  local.elements.length === 0 ||
  editor.confirm({
    title: text('overwriteConfirm.modal.shareableLink.title'),
    description: text('overwriteConfirm.modal.shareableLink.description'),
    actionLabel: text('overwriteConfirm.modal.shareableLink.button'),
  });

async function openExternalScene(address: string, local: RestoredScene, inputs: Inputs): Promise<InitialData> {
  try {
    // A relative address such as "board.json" is judged against the page's address, so it counts
    // as https on an https page. A refusal ends in the catch below, like a failed download.
    if (!isSafeLink(address, location.href)) throw new Error('Invalid external scene URL');
    const file = toText(await readAnswer(await fetch(address, { signal: inputs.signal })));
    // Parsed before the user is asked, so that a broken file raises no question about overwriting.
    const scene = parseSceneFile(file, local.appState);
    return (await mayOverwrite(local, inputs)) ? { ...scene, scrollToContent: true } : local;
  } catch (error) {
    whiteboardLogger('The scene file was not opened', error);
    // An empty board would be saved over the user's drawing.
    return { ...local, appState: { ...local.appState, errorMessage: inputs.text('alerts.invalidSceneUrl') } };
  }
}
