import { descriptorsOf } from '../catalogue';
import { en } from './en';

const { sipServerURL, ...descriptors } = descriptorsOf(en);

export const termsMessagesDescriptors = {
  ...descriptors,
  serverURL: sipServerURL,
  // Has no text in any language, and no screen shows it.
  imageSettings: { id: 'imageSettings' },
};
