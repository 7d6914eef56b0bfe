/*
 * Draws the moderator's list: the search field, those who wait, two status chips and a section for
 * each entry of GROUPS. The search text comes out of ParticipantsSearch through its render
 * function, while the status is kept in ParticipantsPanel, and both go down to each group. A group
 * reads its list from `moderation`, filters it by status and leaves the text search to
 * ParticipantsGroupSection. The parts here that read `moderation` while drawing are observers, so
 * a change redraws them without the whole panel. As long as it is mounted, the panel also keeps
 * dropStrayClicks running.
 */
import { createBlock, useFormatMessage } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';

import * as menus from '../moderation/menus';
import type { ModerationParticipant } from '../moderation/ModerationParticipant';
import type { Moderation } from '../moderation/ParticipantsPanelPresenter';
import {
  filterByStatus,
  type PresenceStatus,
  STATUS_ACTIVE,
  STATUS_DISCONNECTED,
  STATUS_FILTER_VISIBILITY,
  type StatusFilter,
  toggleStatus,
} from '../moderation/statusFilter';
import { dropStrayClicks } from './dropStrayClicks';
import { ActionsMenu } from './menus';
import { ParticipantRow } from './ParticipantRow';
import { PARTICIPANT_SEARCH_FIELDS, ParticipantsGroupSection } from './ParticipantsGroupSection';
import { ParticipantsNote, ParticipantsSearch } from './ParticipantsSearch';
import { PurgatoryGroup } from './PurgatoryGroup';

/**
 * The order here is the order on screen. `list` names the method of Moderation to call and is the
 * React key as well, so it must not occur twice. The literal names kept by `as const` let
 * `moderation[list]()` be type checked.
 */
const GROUPS = [
  { list: 'getRequestedWordGroup', title: texts.raisedHand, menu: menus.RequestedWordGroupMenu },
  { list: 'getRecentlySpokeGroup', title: texts.talkedInTheLastFifteenSeconds, menu: menus.RecentlySpokeGroupMenu },
  { list: 'getModeratorsGroup', title: texts.moderators, menu: menus.ModeratorsGroupMenu },
  { list: 'getOnlineGroup', title: texts.connectedParticipants, menu: menus.OnlineGroupMenu },
  { list: 'getSurfoGroup', title: texts.surfoParticipants, menu: menus.SurfoGroupMenu },
  { list: 'getSpectatorsGroup', title: texts.spectators, menu: menus.SpectatorsGroupMenu },
  { list: 'getOfflineGroup', title: texts.disconnectedParticipants, menu: menus.OfflineGroupMenu },
] as const;

/**
 * The keys are plain words, not the imported constants, and have to match the values of
 * StatusFilter for the lookup in StatusFilterEmpty.
 */
const STATUS_FILTER_EMPTY_TEXTS = {
  STATUS_ALL: texts.participantsAbsent,
  STATUS_ACTIVE: texts.activeParticipantsAbsent,
  STATUS_DISCONNECTED: texts.disconnectedParticipantsAbsent,
};

const block = createBlock('participants');

type Filtered = { moderation: Moderation; status: StatusFilter };
type OfGroup = { moderation: Moderation; group: (typeof GROUPS)[number]; isInsideModal: boolean };

const StatusFilterTabs = observer(function StatusFilterTabs({
  moderation,
  status,
  onChange,
}: Filtered & { onChange: (status: StatusFilter) => void }) {
  const formatMessage = useFormatMessage();
  // A chip looks pressed when the current filter lets its own status through. A click changes
  // nothing here: it hands the result of toggleStatus up to the panel, which holds the status.
  const chip = (own: PresenceStatus, label: string, count: number) => (
    <button
      type="button"
      className={block.element('chip')}
      aria-pressed={STATUS_FILTER_VISIBILITY[status][own]}
      onClick={() => onChange(toggleStatus(status, own))}
    >
      {label} <span className={block.element('chip-count')}>{count}</span>
    </button>
  );
  return (
    <div className={block.element('chips')}>
      {chip(STATUS_ACTIVE, formatMessage(texts.active), moderation.getCountActiveAllParticipants())}
      {chip(STATUS_DISCONNECTED, formatMessage(texts.disconnected), moderation.getCountDisconnectedAllParticipants())}
    </div>
  );
});

const StatusFilterEmpty = observer(function StatusFilterEmpty({ moderation, status }: Filtered) {
  const formatMessage = useFormatMessage();
  // Asks the same lists with the same status filter as the groups do, so the note comes just when
  // none of them is drawn. The search text is left out on purpose of the check: a search without a
  // match gets its note inside each group. Those who wait don't count here.
  if (GROUPS.some(({ list }) => filterByStatus(moderation[list](), status).length > 0)) return null;
  return <ParticipantsNote>{formatMessage(STATUS_FILTER_EMPTY_TEXTS[status])}</ParticipantsNote>;
});

const GroupActionsMenu = observer(function GroupActionsMenu({
  moderation,
  group,
  shown,
  isInsideModal,
}: OfGroup & { shown: readonly ModerationParticipant[] }) {
  // The menu is built in an observer of its own because ParticipantsGroupSection, which calls
  // `renderMenu`, is none, and what `group.menu` reads there would not be tracked. Without
  // sections the result is `false`, for which React draws nothing.
  const sections = group.menu(moderation, shown);
  return sections.length > 0 && <ActionsMenu icon="more_horiz" sections={sections} isInsideModal={isInsideModal} />;
});

const ModerationGroup = observer(function ModerationGroup({
  status,
  filter,
  ...props
}: OfGroup & Filtered & { filter: string }) {
  const { moderation, group, isInsideModal } = props;
  const participants = filterByStatus(moderation[group.list](), status);
  // A group that the status filter empties goes away with its heading. One that the search empties
  // stays, with a count of 0 and a note, because the search comes later, in the section.
  if (participants.length === 0) return null;
  return (
    <ParticipantsGroupSection
      title={group.title}
      items={participants}
      filter={filter}
      searchFields={PARTICIPANT_SEARCH_FIELDS}
      isAccented={group.list === 'getRequestedWordGroup'}
      renderMenu={(shown) => <GroupActionsMenu {...props} shown={shown} />}
      renderRow={(participant) => (
        <ParticipantRow
          participant={participant}
          moderation={moderation}
          isInsideModal={isInsideModal}
          hasCountdown={group.list === 'getRecentlySpokeGroup'}
        />
      )}
    />
  );
});

export type PanelLook = { defaultStatusFilter?: StatusFilter; isIndentFilter?: boolean; isInsideModal?: boolean };

/** The participants as a moderator sees them. */
export function ParticipantsPanel({
  moderation,
  defaultStatusFilter = 'STATUS_ALL',
  isIndentFilter = false,
  isInsideModal = false,
}: PanelLook & { moderation: Moderation }) {
  // The default counts for the first render alone. A later change of the prop leaves the chosen
  // status as it is.
  const [status, setStatus] = useState(defaultStatusFilter);
  // The function is itself the effect, and what it returns is the cleanup, so its listeners go
  // when the panel does. The empty list keeps them from being set anew at each render.
  useEffect(dropStrayClicks, []);
  return (
    <ParticipantsSearch isIndented={isIndentFilter}>
      {(filter) => (
        <>
          <PurgatoryGroup moderation={moderation} filter={filter} />
          <StatusFilterTabs moderation={moderation} status={status} onChange={setStatus} />
          {GROUPS.map((group) => (
            <ModerationGroup
              key={group.list}
              moderation={moderation}
              group={group}
              status={status}
              filter={filter}
              isInsideModal={isInsideModal}
            />
          ))}
          <StatusFilterEmpty moderation={moderation} status={status} />
        </>
      )}
    </ParticipantsSearch>
  );
}
