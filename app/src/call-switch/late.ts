export { CallSwitchModals } from './modals/CallSwitchModals';
