/*
 * Shows the user's past calls as cards, or a hint when there are none. The store hands over the
 * calls already grouped; the list cuts them to a length that grows with scrolling, and a click on
 * a card calls back through the inputs. The components are observers, so a call that is added to
 * the history renders them again.
 */
import './CallHistoryWidget.css';

import { createBlock, List, ScrollContent, useSliceOnScroll } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';

import { CallHistoryRow } from '../../call-history';
import { useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithInputs } from '../contracts';
import { Widget, WidgetHint } from '../Widget';
import { createHomeCallHistoryCard } from './HomeCallHistoryCard';

/**
 * Of seven groups five are shown at first. A scroll to the bottom allows four more, and all seven
 * stand there.
 */
const SLICING = { MIN_ITEMS_LIMIT: 5, ITEMS_PER_SCROLL: 4, BOTTOM_SCROLL_MARGIN: 100, THROTTLING_THRESHOLD: 50 };
/** Up to so many cards leave room below them, so a line closes the list. */
const SHORT_LIST = 3;

const block = createBlock('home-history');

/**
 * Apart from the widget, so it is unmounted while the history is empty and the slicing then starts
 * from the beginning.
 */
const CallHistoryCards = observer(function CallHistoryCards({ inputs }: WithInputs) {
  const { connectionSettingsStore, profileStore } = inputs;
  const { sliceOnScroll, slicingThreshold } = useSliceOnScroll(SLICING);
  // A card made anew in each render would be another component type to React, which would then
  // unmount and rebuild all the cards.
  const Card = useMemo(() => createHomeCallHistoryCard(profileStore.executableActions), [profileStore]);
  // The cut comes after the grouping, so the limit counts cards and not calls.
  const groups = inputs.callHistoryStore.groupedItems.slice(0, slicingThreshold);
  // Only a busy outgoing call is passed on as such; any other reason against calling leaves the
  // flag false.
  const kind = inputs.getKindOfCall();

  return (
    <ScrollContent overflowXHidden onScroll={sliceOnScroll}>
      <div className={block({ short: groups.length <= SHORT_LIST })}>
        <List compact>
          {groups.map(({ lastCallItem, size }) => (
            <CallHistoryRow
              key={lastCallItem.id}
              callInfo={lastCallItem}
              groupSize={size}
              user={inputs.connectionStateStore.state.getUser()}
              displayName={inputs.getOwnName()}
              serverUrlUser={connectionSettingsStore.sipServerUrl}
              isBusyOutgoingCall={!kind.isPossibleCall && kind.reason === 'busyOutgoingCall'}
              callToServer={inputs.callToServerByHistoryItemWithFullConfirmation}
              ItemCallHistory={Card}
            />
          ))}
        </List>
      </div>
    </ScrollContent>
  );
});

export const CallHistoryWidget = observer(function CallHistoryWidget({ inputs }: WithInputs) {
  const formatMessage = useMessages();
  return (
    <Widget title={formatMessage(texts.callHistory)} testid={TOUR_TEST_IDS.home.callHistoryWidget}>
      {inputs.callHistoryStore.isEmptyHistory ? (
        <WidgetHint icon="history">{formatMessage(texts.noCallHistory)}</WidgetHint>
      ) : (
        <CallHistoryCards inputs={inputs} />
      )}
    </Widget>
  );
});
