export type * from './contracts';
export { createServerFeatures } from './createConferenceEditorCapabilities';
export { createConferenceEditorCapability } from './createConferenceEditorCapability';
