export { CallActionsAppVolume } from './actions-bar/CallActionsAppVolume';
