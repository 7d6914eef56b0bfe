export { DisplayNameForm, type DisplayNameFormProps } from './DisplayNameForm';
export { DisplayNameFormOverlay } from './DisplayNameFormOverlay';
export { isProvisioned } from './isProvisioned';
