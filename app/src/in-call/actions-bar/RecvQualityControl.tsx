/*
 * Lets the viewer pick the quality of the received conference from a menu. A store per control
 * instance follows the quality of one connection from mount to unmount; the badge and the list are
 * drawn from its state, and a pick goes back through it. While there is no current quality,
 * nothing is drawn.
 */
import { Badge, CircularProgress, Divider, Icon, IconButton, List, ListItem, Menu } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import { useMessages } from '../../shared';
import { getConnection, type OfConnection } from '../stores';
import { RecvQualityStore } from './RecvQualityStore';

const QUALITIES = [
  ['low', 'Low'],
  ['medium', 'Medium'],
  ['high', 'High'],
  ['auto', 'Auto'],
] as const;

export const RecvQualityControl = observer(function RecvQualityControl({ stores, kind }: OfConnection) {
  const formatMessage = useMessages();
  const [isOpen, setIsOpen] = useState(false);
  // Built once from the first `kind`: a later change of that prop would not be followed, so a
  // control for another connection has to be a separate instance.
  const [store] = useState(() => {
    const { changeRecvQualityError } = stores.notificator.recvQuality.errors;
    return new RecvQualityStore(getConnection(stores, kind).executableActions, changeRecvQualityError);
  });
  useEffect(() => store.start(), [store]);

  const { current, isChanging } = store.state;
  // This return has to stay below the hooks, as the store must start even while there is nothing
  // to draw.
  if (!current) return null;
  // The chosen and the effective quality can differ: for `auto` and `medium` the badge reads
  // `med`, the check stands at `auto`, and its label is `Auto (medium)`.
  const { quality, effectiveQuality } = current;
  return (
    <Menu
      placement="top-end"
      offsetAlong={20}
      parentOpen={isOpen}
      setParentOpen={setIsOpen}
      renderAnchor={({ toggle }) => (
        <IconButton
          size="medium"
          icon="settings"
          title={formatMessage(texts.qualitySettings)}
          badge={
            <Badge square size="extra-small" color="blue">
              {effectiveQuality === 'medium' ? 'med' : effectiveQuality}
            </Badge>
          }
          disabled={isChanging}
          loader={isChanging && <CircularProgress active size="small" alignment="center" />}
          onClick={toggle}
        />
      )}
    >
      <div className="call-bar__caption">{formatMessage(texts.quality)}</div>
      <Divider />
      <List compact>
        {QUALITIES.map(([value, label]) => (
          <ListItem
            key={value}
            meta={value === quality && <Icon icon="check" color="primary" />}
            onClick={() => {
              setIsOpen(false);
              void store.setRecvQuality(value);
            }}
          >
            {value === 'auto' && quality === 'auto' ? `${label} (${effectiveQuality})` : label}
          </ListItem>
        ))}
      </List>
    </Menu>
  );
});
