export { AppExit } from './AppExit';
export { CloseManager } from './CloseManager';
export { MainWindow, type WindowTools } from './MainWindow';
export { resolveCheckReadyToInteract } from './resolveCheckReadyToInteract';
