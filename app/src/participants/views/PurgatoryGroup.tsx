/*
 * Draws those who wait as a group with the same search and paging as the others, and gives each a
 * button to let in and one to turn away. An answer goes to `moderation` with the number of the
 * entry. The row doesn't remove itself: it stays until the list from `moderation` comes without
 * it.
 */
import { ListItemAvatar, UserAvatar, useTimedFlag } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { getInitialsFromName } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import type { PurgatoryParticipant } from '../contracts';
import type { Moderation } from '../moderation/ParticipantsPanelPresenter';
import { ACTION_LOADING_MS, RowButton } from './buttons';
import { ParticipantsGroupSection } from './ParticipantsGroupSection';
import { ParticipantName, row } from './rowParts';

const SEARCH_FIELDS = ['name', 'number'] as const;
/**
 * `action` is both the method of Moderation to call and the key of the button's text, so a further
 * answer needs both under one name.
 */
const ANSWERS = [
  { action: 'connectUserToConference', icon: 'done', color: 'green' },
  { action: 'disconnectUserFromPurgatory', icon: 'close', color: 'error' },
] as const;

function PurgatoryRow({
  entry: { name, number },
  moderation,
}: {
  entry: PurgatoryParticipant;
  moderation: Moderation;
}) {
  // One flag for both buttons: after either answer neither can be clicked until the time is up, so
  // no second answer follows the first.
  const [isPending, begin] = useTimedFlag(false, ACTION_LOADING_MS);
  // Tells which button shows the wait. It is not reset afterwards, and means something only while
  // `isPending` holds.
  const [chosen, choose] = useState<string>();
  const buttons = ANSWERS.map(({ action, ...look }) => (
    <RowButton
      {...look}
      key={action}
      title={texts[action]}
      disabled={isPending}
      isPending={isPending && chosen === action}
      onClick={() => {
        choose(action);
        begin();
        moderation[action](number);
      }}
    />
  ));
  return (
    <ListItemAvatar
      graphic={<UserAvatar>{getInitialsFromName(name)}</UserAvatar>}
      secondaryText={<span className={row.element('line')}>{number}</span>}
      meta={buttons}
    >
      <ParticipantName name={name} />
    </ListItemAvatar>
  );
}

/** Those who wait to be let in. */
export const PurgatoryGroup = observer(function PurgatoryGroup({
  moderation,
  filter,
}: {
  moderation: Moderation;
  filter: string;
}) {
  if (!moderation.hasExistPurgatory()) return null;
  return (
    <ParticipantsGroupSection
      isAccented
      title={texts.waitForConnection}
      items={moderation.getPurgatoryParticipants()}
      filter={filter}
      searchFields={SEARCH_FIELDS}
      renderRow={(entry) => <PurgatoryRow entry={entry} moderation={moderation} />}
    />
  );
});
