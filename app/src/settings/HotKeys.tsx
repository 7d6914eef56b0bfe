/*
 * Shows the hot keys of the application as a description list, with the key combination as the
 * term and its translated explanation as the definition. `HotKeys` is an observer, so the list
 * follows changes of the observable settings state.
 */
import './HotKeys.css';

import { createBlock, useLabels } from '@pelora/clients-ui';
import type { Hotkey } from '@pelora/sdk';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { Fragment } from 'react';

import { SettingsScreen, useMessages } from '../shared';

type HotKeysProps = { appSettingsState: { readonly hotkeys: readonly Hotkey[] }; toSettings(): void };

const block = createBlock('hot-keys');

/**
 * Splits at each plus sign and drops the spaces around it: "Ctrl + Space" gives "Ctrl" and
 * "Space", of which the second is shown in the user's language. The parts also serve as React
 * keys, so a combination must not name a key twice.
 */
function Keys({ combination }: { combination: string }) {
  const { space } = useLabels();
  return combination.split(/\s*\+\s*/).map((key, index) => (
    <Fragment key={key}>
      {index > 0 && '+'}
      <kbd className={block.element('key')}>{key === 'Space' ? space : key}</kbd>
    </Fragment>
  ));
}

export const HotKeys = observer(function HotKeys({ appSettingsState, toSettings }: HotKeysProps) {
  const formatMessage = useMessages();
  return (
    <SettingsScreen title={formatMessage(messagesDescriptors.hotkeys)} hasDone={false} onBack={toSettings}>
      <dl className={block()} tabIndex={0}>
        {appSettingsState.hotkeys.map(({ id, name, description }) => (
          <div key={id} className={block.element('row')}>
            <dt className={block.element('keys')}>
              <Keys combination={name} />
            </dt>
            <dd className={block.element('description')}>{formatMessage(description)}</dd>
          </div>
        ))}
      </dl>
    </SettingsScreen>
  );
});
