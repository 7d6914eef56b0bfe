export { OpenBoards } from './OpenBoards';
export { ActionWhiteBoard } from './panel/ActionWhiteBoard';
export type { WhiteboardStores } from './stores';
