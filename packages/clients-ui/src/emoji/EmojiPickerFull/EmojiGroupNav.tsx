/*
 * Draws a button for each group and marks the active one. It holds no state: the parent says which
 * group is active and receives the id of the one clicked.
 */
import { createBlock } from '../../className';
import type { EmojiGroup } from './emojiGroups';

type EmojiGroupNavButtonProps = { icon: string; label: string; active: boolean; onClick: () => void };

type EmojiGroupNavProps = {
  groups: readonly EmojiGroup[];
  /**
   * A group without a title, or with an empty one, is named by its id, such as "food".
   */
  groupLabels?: Readonly<Record<string, string>>;
  activeGroupId?: string;
  onClick: (groupId: string) => void;
};

const block = createBlock('emoji-picker-full');

/**
 * `aria-current` is left out unless the button is active, because React would write `false` as
 * text and the attribute would be on every button.
 */
function EmojiGroupNavButton({ icon, label, active, onClick }: EmojiGroupNavButtonProps) {
  return (
    <button
      type="button"
      className={block.element('nav-btn', { active })}
      aria-label={label}
      aria-current={active || undefined}
      title={label}
      onClick={onClick}
    >
      {icon}
    </button>
  );
}

/** One icon for each group of the picker. */
export function EmojiGroupNav({ groups, groupLabels, activeGroupId, onClick }: EmojiGroupNavProps) {
  return (
    <nav className={block.element('nav')}>
      {groups.map(({ id, icon }) => (
        <EmojiGroupNavButton
          key={id}
          icon={icon}
          label={groupLabels?.[id] || id}
          active={id === activeGroupId}
          onClick={() => onClick(id)}
        />
      ))}
    </nav>
  );
}
