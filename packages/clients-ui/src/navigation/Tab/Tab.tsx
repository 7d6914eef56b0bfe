/*
 * Draws rows of buttons that work as tabs. `TabBar` and `Tabs` only lay out their children and
 * keep no record of the chosen one: the owner sets `active` on a `Tab` and moves it in answer to
 * `onClick`. `TabSimple` hands its props on to `Tab` and differs in its type alone, which leaves
 * out `countBadge`.
 */
import './Tab.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';
import { Icon } from '../../icons/Icon/Icon';

export type TabBarProps = {
  children?: ReactNode;
  variant?: 'rounded';
  /** Otherwise labels begin with a capital. */
  isLabelCasePreserved?: boolean;
};

export type TabProps = {
  children?: ReactNode;
  icon?: string;
  countBadge?: ReactNode;
  active?: boolean;
  disabled?: boolean;
  onClick?: () => void;
};

const tabBar = createBlock('tab-bar');
const getBarModifiers = resolveGetBemMods<TabBarProps>({ settings: ['isLabelCasePreserved'], values: ['variant'] });
const tabs = createBlock('tabs');
const tab = createBlock('tab');
const getTabModifiers = resolveGetBemMods<TabProps>({ settings: ['active', 'disabled'] });

/** Holds a row of `Tab`. */
export function TabBar({ children, ...look }: TabBarProps) {
  // `children` has been taken out, so `look` holds just the props that decide the classes.
  return (
    <div className={tabBar(getBarModifiers(look))}>
      <div className={tabBar.element('layout')}>{children}</div>
    </div>
  );
}

/** The same without a look of its own. */
export function Tabs({ children }: { children?: ReactNode }) {
  return (
    <div className={tabs()}>
      <div className={tabs.element('layout')}>{children}</div>
    </div>
  );
}

export function Tab({ children, icon, countBadge, active = false, disabled = false, onClick }: TabProps) {
  // `type="button"` keeps a tab inside a form, such as the one `Modal` draws, from submitting it.
  // `onClick` is called without the event.
  return (
    <button
      type="button"
      className={tab(getTabModifiers({ active, disabled }))}
      disabled={disabled}
      aria-pressed={active}
      onClick={() => onClick?.()}
    >
      <span className={tab.element('content')}>
        {icon && (
          <span className={tab.element('icon')}>
            <Icon icon={icon} size="inherit" />
          </span>
        )}
        <span className={tab.element('text-label')}>{children}</span>
        {hasContent(countBadge) && <span className={tab.element('badge')}>{countBadge}</span>}
      </span>
    </button>
  );
}

export function TabSimple(props: Omit<TabProps, 'countBadge'>) {
  return <Tab {...props} />;
}
