export { createWindowStateKeeper } from './WindowStateKeeper';
