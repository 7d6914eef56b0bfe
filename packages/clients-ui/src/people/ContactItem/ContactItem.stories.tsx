/*
 * Shows contact rows in a narrow column: a plain one, a name too long for its width, one with a
 * button on hover, and one with its information beside the name.
 */
import { IconButton } from '../../buttons/IconButton/IconButton';
import { ContactItem } from './ContactItem';

/**
 * Shared by all rows, as a memoized row should get the same `onClick` each time.
 */
const ignore = () => {};

export const Rows = () => (
  <div style={{ width: 340 }}>
    <ContactItem name="Ann Lee" number="1001" status="registered" onClick={ignore} />
    <ContactItem name="Johannes Maximilian von Dornberg-Hohenstein" number="1002" status="inCall" onClick={ignore} />
    <ContactItem
      name="Maria Kern"
      number="1003"
      status="dnd"
      additionalInfo="Sales, third floor"
      hoverContent={<IconButton icon="person_add" title="Add to contacts" size="medium" />}
      onClick={ignore}
    />
    <ContactItem nearby name="Ole Berg" number="1004" additionalInfo="SUP" tooltip="On leave" onClick={ignore} />
  </div>
);
