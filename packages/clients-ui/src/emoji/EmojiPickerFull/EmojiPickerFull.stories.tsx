/*
 * Shows the full picker in an open menu, divided by lines and then with titles, which only some of
 * the groups have.
 */
import { MenuPanel } from '../../menus/MenuPanel/MenuPanel';
import { EmojiPickerFull } from './EmojiPickerFull';

const ignore = () => {};
const labels = { recent: 'Recent', smileys: 'Smileys', people: 'People', animals: 'Animals and nature' };

export const Plain = () => (
  <MenuPanel open>
    <EmojiPickerFull onSelect={ignore} />
  </MenuPanel>
);

export const WithTitles = () => (
  <MenuPanel open>
    <EmojiPickerFull groupLabels={labels} onSelect={ignore} />
  </MenuPanel>
);
