import type { SettingsToggleGroupProps } from '@pelora/clients-ui';
import type { MessageDescriptor } from '@pelora/translations';

import { useMessages } from '../shared';

type ToggleItem = SettingsToggleGroupProps['items'][number];
type ToggleItemOptions = ToggleItem['state'] & {
  id: string;
  title: MessageDescriptor;
  hint: MessageDescriptor;
  isDisabled?: boolean;
  note?: MessageDescriptor;
};

/** Makes the items of `SettingsToggleGroups`. The question mark beside a switch is called as the switch is. */
export function useToggleItem(): (options: ToggleItemOptions) => ToggleItem {
  const formatMessage = useMessages();
  return ({ id, title, hint, isDisabled, note, ...state }) => ({
    id,
    title: formatMessage(title),
    helpLabel: formatMessage(title),
    description: formatMessage(hint),
    isDisabled,
    note: note && formatMessage(note),
    state,
  });
}
