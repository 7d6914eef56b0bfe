import { descriptorsOf } from '../catalogue';
import { en } from './en';

export const messageDescriptors = {
  ...descriptorsOf(en),
  // These two have no text in any language, and no screen shows them.
  or: { id: 'or' },
  maybeOpenDesktopClient: { id: 'maybeOpenDesktopClient' },
};
