/*
 * Draws one source as a radio card with a thumbnail or an icon, and reports its id when chosen.
 */
import { Icon, RadioCard } from '@pelora/clients-ui';
import { useRef } from 'react';

type Props = {
  id: string;
  label: string;
  /** May be empty: `icon` then stands in. */
  thumbnail: string;
  /**
   * Without a thumbnail and without an icon the card shows its label alone.
   */
  icon?: string;
  selectedId: string | undefined;
  nameRadio: string;
  onSelect: (id: string) => void;
};

export function ShareSourceTile({ id, label, thumbnail, icon, selectedId, nameRadio, onSelect }: Props) {
  const card = useRef<HTMLDivElement>(null);
  const handleChange = (isChecked: boolean) => {
    // Only the card that becomes checked reports; being unchecked means another one was chosen.
    if (!isChecked) return;
    onSelect(id);
    // "nearest" scrolls no further than needed, so a card already in full view stays where it is.
    card.current?.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  };
  return (
    <RadioCard
      ref={card}
      name={nameRadio}
      label={label}
      title={label}
      checked={id === selectedId}
      onChange={handleChange}
    >
      {thumbnail ? (
        <img className="share-dialog__thumbnail" src={thumbnail} alt="" />
      ) : (
        icon && <Icon icon={icon} size="big" />
      )}
    </RadioCard>
  );
}
