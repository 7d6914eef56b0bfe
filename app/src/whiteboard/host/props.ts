import type { OpenBoards } from '../OpenBoards';

export type CollaborativeWhiteboardProps = {
  /** Shown to the others. */
  username?: string;
  roomId?: string;
  /** Encrypts the room's messages, scene and pictures. */
  roomKey?: string;
  /** Opens socket and storage. */
  token?: string;
  wsServerUrl?: string;
  wsServerPath?: string;
  HTTP_STORAGE_BACKEND_URL: string;
  BACKEND_V2_GET: string;
  BACKEND_V2_POST: string;
  id?: string;
  /** Id and key of a share link to open. */
  jsonId?: string;
  jsonPrivateKey?: string;
  /** Of a scene file to open. */
  externalUrl?: string;
  /** The browser's language when left out. */
  langCode?: string;
  isCollaborating?: boolean;
  isLaserPointerButton?: boolean;
  /** For failures after which the board goes on. */
  onError?: (error: Error) => void;
  /** Lets the end of the client wait for the last save. */
  openBoards?: OpenBoards;
  /** Whether the page stands in a frame of its own origin. Found out when left out. */
  isSelfEmbedding?: boolean;
};
