export { createCamera, hear, see, seeMotion, stopCameras } from './media';
export { Visitor } from './visitor';
