/*
 * Gives the call footer its fixed frame of three cells and draws groups of actions inside it.
 * Callers hand ready nodes to the named slots, and a slot left out simply stays empty. The groups
 * are plain data, and whether an action appears is asked anew on each render.
 */
import './CallActionsBar.css';

import { FooterWorkspaceGrid, FooterWorkspaceGridItem } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import type { FooterProps } from '../../layout';
import type { BarAction } from '../slots';

type Slots = Partial<Record<'leftSlot' | 'centerLeftSlot' | 'centerSlot' | 'centerRightSlot' | 'rightSlot', ReactNode>>;

export type ActionGroup = {
  key: string;
  /**
   * A function rather than a boolean: it is called while the groups render, so the observer there
   * tracks what it reads and can redraw the groups alone.
   */
  actions: { key: string; Component: BarAction; hasAvailableRender: () => boolean }[];
};

/**
 * `leftSlot` is wrapped in a row here, while `centerLeftSlot` is expected to bring its own, as the
 * action groups do.
 */
export function CallActionsBar({ leftSlot, centerLeftSlot, centerSlot, centerRightSlot, rightSlot }: Slots) {
  return (
    <FooterWorkspaceGrid>
      <FooterWorkspaceGridItem size="less-big" sizeTablet="less-big">
        <div className="call-bar__cell call-bar__cell--start">
          <div className="call-bar__row">{leftSlot}</div>
          {centerLeftSlot}
        </div>
      </FooterWorkspaceGridItem>
      <FooterWorkspaceGridItem size="small">
        <div className="call-bar__cell">
          {centerSlot}
          {centerRightSlot}
        </div>
      </FooterWorkspaceGridItem>
      <FooterWorkspaceGridItem size="less-big">
        <div className="call-bar__cell call-bar__cell--end">{rightSlot}</div>
      </FooterWorkspaceGridItem>
    </FooterWorkspaceGrid>
  );
}

/** The stylesheet draws the line between two groups, so that a group whose actions draw nothing has none. */
export const CallActionsGroups = observer(function CallActionsGroups({
  groups,
  callbacks,
}: {
  groups: ActionGroup[];
  callbacks: FooterProps;
}) {
  return (
    <div className="call-bar__row">
      {groups.map((group) => (
        <div key={group.key} className="call-bar__group">
          {group.actions.map(({ key, Component, hasAvailableRender }) =>
            hasAvailableRender() ? <Component key={key} {...callbacks} /> : null,
          )}
        </div>
      ))}
    </div>
  );
});
