/*
 * Joins a small icon button and a Menu: the button is the anchor, and a click on it toggles the
 * panel with the description. Whether the panel is open is left to Menu, so nothing is stored
 * here, and `label` serves as the button's title.
 */
import './HelpPopover.css';

import type { ReactNode } from 'react';

import { IndentationContainer } from '../../blocks/IndentationContainer/IndentationContainer';
import { IconButton } from '../../buttons/IconButton/IconButton';
import { Text } from '../../text/Text/Text';
import { Menu } from '../Menu/Menu';

export type HelpPopoverProps = { description?: ReactNode; label?: string };

/** A question mark that explains what it stands beside. */
export function HelpPopover({ description, label }: HelpPopoverProps) {
  return (
    <Menu
      placement="right-start"
      renderAnchor={({ toggle }) => (
        <IconButton icon="help_outline" size="small" title={label} blurAfterClick={false} onClick={toggle} />
      )}
    >
      <div className="help-popover">
        <IndentationContainer>
          <Text>{description}</Text>
        </IndentationContainer>
      </div>
    </Menu>
  );
}
