/*
 * Shows the row of reactions in an open menu; picking does nothing.
 */
import { MenuPanel } from '../../menus/MenuPanel/MenuPanel';
import { EmojiPicker } from './EmojiPicker';

const ignore = () => {};

export const InMenu = () => (
  <MenuPanel open>
    <EmojiPicker onSelect={ignore} />
  </MenuPanel>
);
