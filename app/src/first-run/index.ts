export { DisplayNameForm } from './DisplayNameForm';
export { DisplayNameFormOverlay } from './DisplayNameFormOverlay';
export { isProvisioned } from './isProvisioned';
