/*
 * Draws a compact list whose rows have an icon, a translated label and a chevron. The click
 * handlers come from the caller, so the device settings and the additional settings share it.
 */
import { Icon, List, ListItem } from '@pelora/clients-ui';
import type { MessageDescriptor } from '@pelora/translations';

import { useMessages } from '../shared';

/**
 * The `id` of the label becomes the React key, so labels must differ within one list.
 */
type SettingsLink = { icon: string; label: MessageDescriptor; testid?: string; onClick(): void };

/** Rows that each lead to a screen of the settings. */
export function SettingsLinks({ links }: { links: readonly SettingsLink[] }) {
  const formatMessage = useMessages();
  return (
    <List compact>
      {links.map(({ icon, label, testid, onClick }) => (
        <ListItem
          key={label.id}
          testid={testid}
          graphic={<Icon icon={icon} isOutlined />}
          meta={<Icon icon="chevron_right" />}
          onClick={onClick}
        >
          {formatMessage(label)}
        </ListItem>
      ))}
    </List>
  );
}
