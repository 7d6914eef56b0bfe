/*
 * Draws one settings row: a switch, the help beside it and a note below. The row keeps no value of
 * its own: it reads `state.isActive` while rendering and reports changes through `state.onChange`.
 * As an observer it redraws by itself when `state` is a MobX store.
 */
import { observer } from 'mobx-react-lite';
import { type ReactNode, useId } from 'react';

import { AlignContainer } from '../../blocks/AlignContainer/AlignContainer';
import { createBlock } from '../../className';
import { hasContent } from '../../content';
import { HelpPopover } from '../../menus/HelpPopover/HelpPopover';
import { ToggleSwitch } from '../ToggleSwitch/ToggleSwitch';

export type SettingsToggleItemProps = {
  /**
   * Not read by the row itself; the list around it uses it as the React key.
   */
  id: string;
  title?: ReactNode;
  /** Behind a question mark. */
  description?: ReactNode;
  helpLabel?: string;
  isDisabled?: boolean;
  /** Stands below the switch: why it is disabled, say. */
  note?: ReactNode;
  /** May be a store: it is read where it is shown. */
  state: { isActive: boolean; onChange: (checked: boolean) => void };
};

const block = createBlock('settings-toggle-item');

/** A switch with its explanation. */
export const SettingsToggleItem = observer(function SettingsToggleItem({
  title,
  description,
  helpLabel,
  isDisabled,
  note,
  state,
}: SettingsToggleItemProps) {
  // `ToggleSwitch` uses the name as a DOM id, so it must be unique on the page, even where two
  // groups hold items with equal ids.
  const name = useId();
  return (
    <>
      <AlignContainer vertical="center">
        <div className={block.element('switch')}>
          <ToggleSwitch
            name={name}
            label={title}
            checked={state.isActive}
            disabled={isDisabled}
            onChange={(checked) => state.onChange(checked)}
          />
        </div>
        <div className={block.element('help')}>
          {hasContent(description) && <HelpPopover description={description} label={helpLabel} />}
        </div>
      </AlignContainer>
      {hasContent(note) && <div className={block.element('note')}>{note}</div>}
    </>
  );
});
