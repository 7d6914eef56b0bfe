/*
 * Draws one row of a popup menu with an icon and a translated label, and passes the disabled state
 * and click handler on to the row.
 */
import { Icon, ListItem } from '@pelora/clients-ui';
import type { MessageDescriptor } from '@pelora/translations';

import { useMessages } from '../../shared';

type Props = { icon: string; label: MessageDescriptor; disabled?: boolean; onClick?: () => void };

export function MenuEntry({ icon, label, ...row }: Props) {
  const formatMessage = useMessages();
  return (
    <ListItem variant="popup" graphic={<Icon icon={icon} />} {...row}>
      {formatMessage(label)}
    </ListItem>
  );
}
