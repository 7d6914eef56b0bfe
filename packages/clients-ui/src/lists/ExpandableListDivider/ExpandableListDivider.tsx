import './ExpandableListDivider.css';

import { resolveGetBemMods } from '@pelora/utils';
import { type MouseEvent, type ReactNode, useState } from 'react';

import { createBlock } from '../../className';
import { isClickInside } from '../../clicks';
import { Icon } from '../../icons/Icon/Icon';

export type ExpandableListDividerProps = {
  title?: ReactNode;
  /** Whether there is anything to show. The section opens by itself when there is, and can then be folded. */
  active?: boolean;
  accent?: boolean;
  /** Stands at the end of the title. */
  actions?: ReactNode;
  children?: ReactNode;
};

const block = createBlock('expandable-list-divider');
const getModifiers = resolveGetBemMods<ExpandableListDividerProps & { hidden: boolean }>({
  settings: ['hidden', 'active', 'accent'],
});

/** The title of a section of a list, and the section. */
export function ExpandableListDivider({
  title,
  active = false,
  accent = false,
  actions,
  children,
}: ExpandableListDividerProps) {
  const [hidden, setHidden] = useState(!active);
  const [wasActive, setWasActive] = useState(active);
  if (active !== wasActive) {
    setWasActive(active);
    setHidden(!active);
  }
  const toggle = (event: MouseEvent) => {
    if (active && isClickInside(event)) setHidden(!hidden);
  };
  return (
    <div className={block(getModifiers({ hidden, active, accent }))}>
      <div className={block.element('title')} onClick={toggle}>
        <Icon icon={hidden || !active ? 'expand_more' : 'expand_less'} size="small" />
        {/* The keyboard's way in: its click is the row's, too. */}
        <button type="button" className={block.element('titleText')} disabled={!active} aria-expanded={!hidden}>
          {title}
        </button>
        {actions}
      </div>
      <div className={block.element('content')}>{children}</div>
    </div>
  );
}
