export { ServerStatusStore } from './ServerStatusStore';
export { Welcome } from './Welcome';
