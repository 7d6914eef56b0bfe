/*
 * Shows a spinner while the room's access is awaited, an error notice when access or the display
 * name is missing, and otherwise the collaborative board. Access comes from useWhiteBoardAccess,
 * which holds on to the room's last keys, so a renewed token brings back neither spinner nor
 * notice. The keys and the server's endpoints are then passed down as props.
 */
import { CircularProgress, Heading } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { isAlive, isStateTreeNode } from 'mobx-state-tree';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';

import type { RoomChannelPorts } from '../../reactions';
import { useMessages } from '../../shared';
import { CollaborativeWhiteboard } from '../host/CollaborativeWhiteboard';
import { whiteboardLogger } from '../logger';
import type { OpenBoards } from '../OpenBoards';
import type { OfConnection } from '../stores';
import { getWhiteboardEndpoints } from './endpoints';
import { useWhiteBoardAccess } from './useWhiteBoardAccess';

export type WhiteBoardProps = OfConnection & { ports: RoomChannelPorts; openBoards: OpenBoards };

/**
 * A language without an entry is passed on as it is: "de" becomes "de-DE", but "en" stays "en".
 */
const LANG_CODES: Record<string, string> = { ru: 'ru-RU', de: 'de-DE', es: 'es-ES', fr: 'fr-FR', zh: 'zh-CN' };

const logError = ({ message }: Error) => whiteboardLogger(message);

/** The board of the room that a connection is in, once the room's channel has given the keys. */
export const WhiteBoard = observer(function WhiteBoard({ stores, kind, ports, openBoards }: WhiteBoardProps) {
  const formatMessage = useMessages();
  const conference = stores[`${kind}ConferenceStore`];
  const { errors } = stores.notificator.whiteBoard;
  useEffect(() => {
    void errors.hideAll();
    return () => {
      // The conference may have left the state tree by the time of the cleanup, and a dead node
      // must not be read. isAlive accepts tree nodes only, hence the check before it.
      if (isStateTreeNode(conference) && !isAlive(conference)) return;
      // Read when the board goes, not when it came, so that a ban made in between is noticed.
      if (conference.conferenceFeatures.isDisabledWhiteboardByServer) void errors.whiteBoardDisabledByModerator.show();
    };
  }, [conference, errors]);

  const { isNotAvailable, access } = useWhiteBoardAccess(ports);
  const username = stores[`${kind}ConnectionStateStore`].state.getDisplayName();
  const locale = stores.getLocale();
  // Access is asked about first: while the last keys hold, the board stays even if the channel is
  // not available.
  if (!access && !isNotAvailable) {
    return (
      <div className="whiteboard-panel__notice">
        <CircularProgress active />
      </div>
    );
  }
  // Without access, this point is reached only when the channel is not available.
  if (!access || !username) {
    return (
      <div className="whiteboard-panel__notice" role="alert">
        <Heading type="headline6">{formatMessage(texts.syncError)}</Heading>
      </div>
    );
  }
  const { serverUrl, room, accessKeys } = access;
  return (
    <CollaborativeWhiteboard
      {...getWhiteboardEndpoints(serverUrl)}
      isCollaborating
      isLaserPointerButton={false}
      langCode={LANG_CODES[locale] ?? locale}
      roomId={room}
      roomKey={accessKeys.whiteBoardKey}
      token={accessKeys.sessionId}
      username={username}
      openBoards={openBoards}
      onError={logError}
    />
  );
});
