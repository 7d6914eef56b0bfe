/*
 * Offers a menu entry that saves the current statistics to a file. The store is read at the moment
 * of the click, so the file holds the figures of that time.
 */
import { Icon, List, ListItem } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { AsideMenu, saveFile, useMessages } from '../../shared';
import { exportCallStatistics } from '../exportCallStatistics';
import type { CallStatisticsStore } from '../model/CallStatistics';

const log = createDebugLogger('StatisticsHeaderAsideContent');

export const StatisticsHeaderAsideContent = observer(function StatisticsHeaderAsideContent({
  store,
  hasAvailableStatistics,
}: {
  store: CallStatisticsStore;
  hasAvailableStatistics: () => boolean;
}) {
  const formatMessage = useMessages();
  // The check runs during the observed render, so a change in observable state that it reads shows
  // or hides the menu. The hook above has to come before this return.
  if (!hasAvailableStatistics()) return null;

  const save = () => {
    // A failed export ends in the debug log and doesn't reach the click handler's caller.
    try {
      exportCallStatistics(store, saveFile);
    } catch (error) {
      log('error', error);
    }
  };
  return (
    <AsideMenu>
      <List dense>
        <ListItem variant="popup" graphic={<Icon icon="download" color="gray" />} onClick={save}>
          {formatMessage(texts.saveCurrentStatistics)}
        </ListItem>
      </List>
    </AsideMenu>
  );
});
