export { defineAutoPictureInPicture } from './defineAutoPictureInPicture';
