/*
 * Draws command sections as cards in an ARIA grid and marks one cell as active. The active command
 * comes in through `activeId` and choices go out through `onSelect`; the components keep no state
 * of their own. The focus can stay in the search field, because that field names the active cell
 * by the id from `getCellId`.
 */
import { Card, Icon, LayoutGrid, LayoutGridCell, LayoutGridInner } from '@pelora/clients-ui';
import { useEffect, useRef } from 'react';

import type { Command, CommandSection } from './contracts';

type Props = {
  id: string;
  label: string;
  sections: readonly CommandSection[];
  activeId: string | undefined;
  onSelect: (id: string) => void;
};

type CardProps = { id: string; command: Command; hasHeading: boolean; isActive: boolean; onSelect: () => void };

/**
 * The cell and the field's `aria-activedescendant` must build the id the same way: grid 'g1' and
 * command 'help' give 'g1-help'.
 */
export const getCellId = (gridId: string, commandId: string) => `${gridId}-${commandId}`;

/**
 * Without a heading above it the card names its group in the tooltip.
 */
function CommandCard({ id, command, hasHeading, isActive, onSelect }: CardProps) {
  const cellRef = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The arrow keys change the active cell without moving the focus, so the browser wouldn't
    // scroll by itself; 'nearest' leaves a cell that is in view where it is.
    if (isActive) cellRef.current?.scrollIntoView({ block: 'nearest' });
  }, [isActive]);
  return (
    <LayoutGridCell spanDesktop={4} spanTablet={4} spanPhone={4}>
      <div
        ref={cellRef}
        id={id}
        className="command-palette__cell"
        role="gridcell"
        aria-label={command.label}
        aria-selected={isActive}
      >
        <Card
          response
          variant="flat"
          active={isActive}
          media={<Icon icon={command.icon ?? 'widgets'} isOutlined />}
          title={command.label}
          tooltip={hasHeading ? undefined : command.group}
          onClick={onSelect}
        />
      </div>
    </LayoutGridCell>
  );
}

/**
 * The index keeps the keys of sections apart when their groups are equal or absent.
 */
export function CommandGrid({ id, label, sections, activeId, onSelect }: Props) {
  return (
    <div id={id} className="command-palette__grid" role="grid" aria-label={label}>
      {sections.map(({ group, commands }, index) => (
        <div key={`${index}:${group}`} role="rowgroup" aria-label={group}>
          {group && (
            <div className="command-palette__heading" aria-hidden>
              {group}
            </div>
          )}
          <div role="row">
            <LayoutGrid>
              <LayoutGridInner>
                {commands.map((command) => (
                  <CommandCard
                    key={command.id}
                    id={getCellId(id, command.id)}
                    command={command}
                    hasHeading={group !== undefined}
                    isActive={command.id === activeId}
                    onSelect={() => onSelect(command.id)}
                  />
                ))}
              </LayoutGridInner>
            </LayoutGrid>
          </div>
        </div>
      ))}
    </div>
  );
}
