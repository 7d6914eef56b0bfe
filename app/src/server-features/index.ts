export type * from './contracts';
export { createConferenceEditorCapabilities, createServerFeatures } from './createConferenceEditorCapabilities';
export { createConferenceEditorCapability } from './createConferenceEditorCapability';
