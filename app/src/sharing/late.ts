export { resolveRequestStartShare } from './capture/resolveRequestStartShare';
export { createSharePreview } from './preview/createSharePreview';
export { createSharePanels } from './views/createSharePanels';
