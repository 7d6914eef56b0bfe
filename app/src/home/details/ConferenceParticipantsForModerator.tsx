/*
 * Lists the participants of a conference for its moderator, who needn't be in it, and lets them be
 * managed from there. The outer component starts the poll and picks between a spinner, a hint and
 * the list, by the state of the store that the poll fills. The list is a tab made for moderation
 * elsewhere, and gets what it needs from that store and the inputs through one record of
 * functions.
 */
import './details.css';

import { Button, CircularProgress, ScrollContent, Text } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';

import type { ModerationTabSources } from '../../participants';
import { alwaysTrue, createLateView, useMessages } from '../../shared';
import type { WithInputs } from '../contracts';
import { WidgetCentre } from '../Widget';
import { type ConferenceParticipantsSource, useConferenceParticipantsSource } from './useConferenceParticipantsSource';

type OfConference = WithInputs & { conference: string };

/**
 * Behind a dynamic import, so loading this module doesn't pull in the code of the tab.
 */
const ModerationParticipantsTab = createLateView(
  async () => (await import('../../participants/late')).ModerationParticipantsTab,
);

/**
 * Actions are required here, so the caller has to rule out the first render, which has none.
 */
function ModerationTabWithCaptionForm({
  inputs,
  conference,
  store,
  actions,
}: OfConference & Required<ConferenceParticipantsSource>) {
  // Memoised so that the tab gets the same record when a poll renders the parent again. It holds
  // functions and not lists, so it needn't change with the participants.
  const sources = useMemo<ModerationTabSources>(
    () => ({
      getParticipants: store.getAllParticipants,
      getPurgatoryParticipants: store.getPurgatoryParticipants,
      hasEnabledStream: alwaysTrue,
      hasAvailableOpenRemoteBrowser: inputs.hasAvailableOpenRemoteBrowser,
      openRemoteBrowser: inputs.openRemoteBrowser,
      // Asked anew at each call: a conference without a caption context has no watermark to
      // change.
      hasAvailableChangeWatermark: () => inputs.getParticipantCaptionContext(conference) !== undefined,
      openChangeWatermark: (number) => inputs.openChangeWatermark(conference, number),
    }),
    [inputs, conference, store],
  );
  return (
    <>
      <ModerationParticipantsTab isInsideModal sources={sources} actions={actions} />
      <inputs.ChangeParticipantCaptionForm conference={conference} getParticipant={store.getParticipantByNumber} />
    </>
  );
}

function ParticipantsCountTitle({ count }: { count: number }) {
  const formatMessage = useMessages();
  return <Text type="smallest">{formatMessage(texts.participantsWithCount, { count })}</Text>;
}

export const ConferenceParticipantsForModerator = observer(function ConferenceParticipantsForModerator({
  inputs,
  conference,
  onClickAddFromContacts,
}: OfConference & { onClickAddFromContacts: () => void }) {
  const formatMessage = useMessages();
  // The last argument tells the requester that the user moderates. The picker that adds
  // participants leaves it false.
  const { store, actions } = useConferenceParticipantsSource(inputs, conference, true);
  const addButton = (
    <Button size="small" color="blue" icon="group_add" onClick={onClickAddFromContacts}>
      {formatMessage(texts.addFromContacts)}
    </Button>
  );

  // The store becomes available when the poll starts and active when it connects, hence the
  // spinner for the former. Missing actions lead here too, but only in the first render: the
  // layout effect sets them, and React renders again before the browser paints.
  if (store.isAvailable || store.isEmpty || !actions) {
    return (
      <div className="listed-participants">
        {store.isAvailable ? (
          <WidgetCentre>
            <CircularProgress active size="large" color="primary" />
          </WidgetCentre>
        ) : (
          <WidgetCentre>
            <Text centered color="hint">
              {formatMessage(texts.noParticipantsInConference)}
            </Text>
            {addButton}
          </WidgetCentre>
        )}
      </div>
    );
  }
  return (
    <div className="listed-participants">
      <div className="listed-participants__header">
        <ParticipantsCountTitle count={store.allCount} />
        {addButton}
      </div>
      <ScrollContent overflowXHidden>
        <ModerationTabWithCaptionForm {...{ inputs, conference, store, actions }} />
      </ScrollContent>
    </div>
  );
});
