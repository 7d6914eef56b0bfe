export { CollaborativeWhiteboard } from './host/CollaborativeWhiteboard';
export { WhiteboardPanelContainer } from './panel/WhiteboardPanelContainer';
