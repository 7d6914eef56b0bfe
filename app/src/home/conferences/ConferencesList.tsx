/*
 * Shows the widget with the user's conferences, split into tabs and titled sections. The outer
 * component creates a store, which polls while the component is mounted, and chooses between a
 * failure hint, a spinner, an empty hint and the tabs. The tabs derive their sections from the
 * data and the active tab at each render. A conference that was just created is found through the
 * shared dialogs, brought into view by its row, and then forgotten there.
 */
import './ConferencesList.css';

import { CircularProgress, createBlock, List, ScrollContent, Tab, TabBar } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import type { ConferencesByRole } from '@pelora/vcs-api';
import { observer } from 'mobx-react-lite';
import { useEffect, useMemo } from 'react';

import { formatCountTitle, useMessages } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { WithInputs } from '../contracts';
import { ConferenceInformationModal } from '../lateDialogs';
import type { FormDialogs } from '../screen/FormDialogs';
import { useCloseWhenCovered } from '../useCloseWhenCovered';
import { Widget, WidgetCentre, WidgetHint } from '../Widget';
import { ConferenceListItem } from './ConferenceListItem';
import { type ConferencesListStore, createConferencesListStore } from './createConferencesListStore';
import { getSections, getSoleRole } from './sections';
import { type RowProps, useRowActions } from './useRowActions';

/**
 * "All" can be chosen at any time. When the user has a sole role, the tab of the other role is
 * disabled: with moderator as the sole role, "participant" cannot be clicked.
 */
const TABS = [
  { tab: 'all', label: texts.all },
  { tab: 'moderator', label: texts.management },
  { tab: 'participant', label: texts.participant },
] as const;

const block = createBlock('conferences-list');

const ConferencesTabs = observer(function ConferencesTabs({
  data,
  store,
  dialogs,
  actions,
}: Pick<RowProps, 'actions'> & { data: ConferencesByRole; store: ConferencesListStore; dialogs: FormDialogs }) {
  const formatMessage = useMessages();
  // Serves also as the key of the scroll area, so a change of tab mounts that area and its rows
  // anew.
  const activeTab = store.state.tab;
  const soleRole = getSoleRole(data);
  const sections = getSections(data, activeTab);

  // The number of the conference just made, or undefined, which matches no row. It is cleared as
  // soon as a row reports that it was shown.
  const { created } = dialogs;
  // Under "all" it may stand twice.
  const newRow = sections.flatMap(({ rows }) => rows).find(({ entry }) => entry.number === created);
  // The new conference has arrived in the data, but the active tab has no row for it. Switching to
  // "all" gives it one, and the next render finds it. Until a poll delivers the conference this
  // stays false, and the tab is left alone.
  const isInOtherTab = !newRow && data.moderator.some(({ number }) => number === created);
  useEffect(() => {
    if (isInOtherTab) store.setTab('all');
  }, [isInOtherTab, store]);
  return (
    <>
      <div className={block.element('tabs')}>
        <TabBar variant="rounded">
          {TABS.map(({ tab, label }) => (
            <Tab
              key={tab}
              active={tab === activeTab}
              disabled={tab !== 'all' && soleRole !== 'all' && tab !== soleRole}
              onClick={() => store.setTab(tab)}
            >
              {formatMessage(label)}
            </Tab>
          ))}
        </TabBar>
      </div>
      <ScrollContent key={activeTab} overflowXHidden>
        {sections.map(({ title, rows }) => (
          <div key={title} className={block.element('section')}>
            <h3 className={block.element('title')}>{formatCountTitle(formatMessage(texts[title]), rows.length)}</h3>
            <List compact>
              {rows.map((row) => (
                <ConferenceListItem
                  key={`${row.isModerator} ${row.entry.number}`}
                  {...row}
                  actions={actions}
                  isNew={row === newRow}
                  onShown={() => dialogs.setCreated(undefined)}
                />
              ))}
            </List>
          </div>
        ))}
      </ScrollContent>
    </>
  );
});

/** "My conferences". It polls for as long as it is mounted. */
export const ConferencesList = observer(function ConferencesList({
  inputs,
  dialogs,
}: WithInputs & { dialogs: FormDialogs }) {
  const formatMessage = useMessages();
  // New inputs or dialogs give a new store. The effect below then stops the old one before it
  // starts the new.
  const store = useMemo(() => createConferencesListStore(inputs, dialogs), [inputs, dialogs]);
  // The function that start returns is the cleanup of the effect, so unmounting ends the polling.
  useEffect(() => store.start(), [store]);
  useCloseWhenCovered(inputs, () => store.setDetailed(undefined));
  const actions = useRowActions(inputs, store, dialogs);

  const { data, isFailed, detailed } = store.state;
  const testid = TOUR_TEST_IDS.home.conferencesWidget;
  const title = formatMessage(texts.myConferences);

  // Must come before the test for data: a failure also clears the data, and the spinner would
  // otherwise hide the hint.
  if (isFailed) {
    return (
      <Widget title={title} testid={testid}>
        <WidgetHint icon="cloud_off">{formatMessage(texts.couldNotGetConferencesList)}</WidgetHint>
      </Widget>
    );
  }
  // Neither a failure nor an answer so far, as before the first poll has ended.
  if (!data) {
    return (
      <Widget testid={testid}>
        <WidgetCentre>
          <CircularProgress active size="large" color="primary" />
        </WidgetCentre>
      </Widget>
    );
  }
  // Counts entries, not rows: 2 as moderator and 3 as participant make 5, even if "all" lists one
  // of them in two sections.
  const count = data.moderator.length + data.participant.length;
  return (
    <Widget isGrowing title={count > 0 ? formatCountTitle(title, count) : title} testid={testid}>
      {count > 0 ? (
        <ConferencesTabs data={data} store={store} dialogs={dialogs} actions={actions} />
      ) : (
        <WidgetHint icon="groups">{formatMessage(texts.emptyConferencesInfo)}</WidgetHint>
      )}
      {detailed && (
        <ConferenceInformationModal
          conferenceData={detailed}
          actionsOrchestrator={inputs.actionsOrchestrator}
          actionsPriority={inputs.actionsPriority}
          onClickCall={() => actions.call(detailed)}
          onClose={() => store.setDetailed(undefined)}
        />
      )}
    </Widget>
  );
});
