import { useFormatMessage } from '../../translations/TranslationsContext';
import { Select, type SelectProps } from './Select';
import { SelectOption } from './SelectOption';

export type DeviceOption = {
  deviceId: string;
  label: string;
  /** The message that stands for the label, for what is no device by itself, such as the system's default. */
  translationId?: string;
};

export type DeviceSelectProps = Pick<SelectProps, 'title' | 'withoutLine'> & {
  items: readonly DeviceOption[];
  selectedId?: string;
  onChange?: (deviceId: string) => void;
};

/** Chooses a camera, microphone or speaker. With one device there is nothing to choose. */
export function DeviceSelect({ items, selectedId, ...select }: DeviceSelectProps) {
  const formatMessage = useFormatMessage();
  return (
    <Select {...select} value={selectedId} disabled={items.length <= 1}>
      {items.map(({ deviceId, label, translationId }) => (
        <SelectOption key={deviceId} value={deviceId}>
          {translationId ? formatMessage({ id: translationId }) : label}
        </SelectOption>
      ))}
    </Select>
  );
}
