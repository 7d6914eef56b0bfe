/*
 * Supplies the whiteboard's button and panel for one kind of connection.
 * `saveWhiteboardsAtShutdown` creates the single `OpenBoards`, which `createWhiteboardPanel` then
 * hands to the panels, so the `finishAll` of the shutdown hook reaches the very object they were
 * given.
 */
import type { ComponentType } from 'react';

import type { ConnectionKind } from '../../connection';
import { createLateView } from '../../shared';
import { ActionWhiteBoard, OpenBoards, type WhiteboardStores } from '../../whiteboard';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    openWhiteboards: OpenBoards;
  }
}

export function saveWhiteboardsAtShutdown({ addShutdownHook }: Needs<'addShutdownHook'>): Needs<'openWhiteboards'> {
  const openWhiteboards = new OpenBoards();
  addShutdownHook(() => openWhiteboards.finishAll());
  return { openWhiteboards };
}

export function createWhiteboardAction(parts: Needs<keyof WhiteboardStores>, kind: ConnectionKind) {
  return () => <ActionWhiteBoard stores={parts} kind={kind} />;
}

export function createWhiteboardPanel(
  parts: Needs<keyof WhiteboardStores | 'roomChannelPorts' | 'openWhiteboards'>,
  kind: ConnectionKind,
): ComponentType {
  // Built once, outside the component, so each render passes the same stores, ports and boards.
  const properties = { stores: parts, kind, ports: parts.roomChannelPorts[kind], openBoards: parts.openWhiteboards };
  return createLateView(
    async () => {
      const { WhiteboardPanelContainer } = await import('../../whiteboard/late');
      return () => <WhiteboardPanelContainer {...properties} />;
    },
    { fetch: 'first-use' },
  );
}
