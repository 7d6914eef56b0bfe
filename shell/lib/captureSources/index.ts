export { defineCaptureSources } from './defineCaptureSources';
