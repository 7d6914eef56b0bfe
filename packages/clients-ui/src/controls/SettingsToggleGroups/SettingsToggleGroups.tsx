/*
 * Turns a list of groups into accordions of switches. The outer component only maps the groups;
 * the inner one decides whether its group has anything to show and spreads each item into a
 * `SettingsToggleItem`. Both are observers, so observable data read in their render redraws them.
 */
import './SettingsToggleGroups.css';

import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { Accordion } from '../../accordions/Accordion/Accordion';
import { IndentationContainer } from '../../blocks/IndentationContainer/IndentationContainer';
import { hasContent } from '../../content';
import { HelpPopover } from '../../menus/HelpPopover/HelpPopover';
import { Text } from '../../text/Text/Text';
import { SettingsToggleItem, type SettingsToggleItemProps } from './SettingsToggleItem';

export type SettingsToggleGroupProps = {
  /**
   * Serves as the React key, so it has to be unique among the groups.
   */
  id: string;
  title?: ReactNode;
  /** Behind a question mark beside the title. */
  description?: ReactNode;
  helpLabel?: string;
  items: readonly SettingsToggleItemProps[];
  /** Stands below the switches. */
  content?: ReactNode;
};

const SettingsToggleGroup = observer(function SettingsToggleGroup({
  title,
  description,
  helpLabel,
  items,
  content,
}: SettingsToggleGroupProps) {
  // A group with `items: []` still appears if it has content; with neither, even its title is left
  // out.
  if (items.length === 0 && !hasContent(content)) return null;
  // The description depends on the title: without a title no `HelpPopover` is made, and the
  // description is not shown.
  return (
    <IndentationContainer top={false} right={false} left={false}>
      <Accordion
        active
        expanded
        hasOpened={false}
        label={title && <Text color="hint">{title}</Text>}
        meta={title && description && <HelpPopover description={description} label={helpLabel} />}
      >
        {items.map((item) => (
          <SettingsToggleItem key={item.id} {...item} />
        ))}
        {content}
      </Accordion>
    </IndentationContainer>
  );
});

/** The switches of a settings screen. */
export const SettingsToggleGroups = observer(function SettingsToggleGroups({
  groups,
}: {
  groups: readonly SettingsToggleGroupProps[];
}) {
  return groups.map((group) => <SettingsToggleGroup key={group.id} {...group} />);
});
