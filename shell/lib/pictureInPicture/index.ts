export { type AutoPictureInPicture, defineAutoPictureInPicture } from './defineAutoPictureInPicture';
