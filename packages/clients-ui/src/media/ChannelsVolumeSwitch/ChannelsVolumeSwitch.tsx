/*
 * Dresses a checkbox as a switch whose state belongs to its owner. `checked` sets both the box and
 * the modifiers of the block, and a change reports the wanted value through `onChange`.
 */
import './ChannelsVolumeSwitch.css';

import { noop, resolveEventHandler, resolveGetBemMods } from '@pelora/utils';
import type { ChangeEvent } from 'react';

import { createBlock } from '../../className';
import { blurUnlessByKey } from '../../clicks';
import { Icon } from '../../icons/Icon/Icon';

export type ChannelsVolumeSwitchProps = {
  checked?: boolean;
  disabled?: boolean;
  /** What it switches. */
  title?: string;
  /**
   * Unless the owner answers with a new `checked`, the box stays as it was, since React restores a
   * controlled input.
   */
  onChange?: (checked: boolean) => void;
};

const block = createBlock('channels-volume-switch');
const getModifiers = resolveGetBemMods<ChannelsVolumeSwitchProps>({ settings: ['checked', 'disabled'] });
/**
 * Takes the owner's handler first and the event later, so that `onChange` gets a boolean and no
 * event.
 */
const onChecked = resolveEventHandler((event: ChangeEvent<HTMLInputElement>) => event.currentTarget.checked);

/** Which of two audio channels is the louder one. */
export function ChannelsVolumeSwitch({
  checked = false,
  disabled = false,
  title,
  onChange = noop,
}: ChannelsVolumeSwitchProps) {
  return (
    <div className={block(getModifiers({ checked, disabled }))} title={title}>
      <label className={block.element('label')}>
        <input
          type="checkbox"
          className={block.element('input')}
          aria-label={title}
          checked={checked}
          disabled={disabled}
          onChange={onChecked(onChange)}
          onFocus={blurUnlessByKey}
        />
        <span className={block.element('track')} />
        <span className={block.element('indicator')}>
          <Icon icon="volume_up" size="smallest" />
        </span>
      </label>
    </div>
  );
}
