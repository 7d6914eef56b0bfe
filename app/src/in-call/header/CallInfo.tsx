/*
 * Shows whom a call goes to and how long it has lasted, either as plain lines or inside a button
 * that toggles the statistics panel. The target comes from the call state through `getCallTarget`,
 * and its contact key is looked up in the contacts for a name. `CallInfo` wraps `CallInfoTitle`,
 * which can also stand alone where no statistics are offered.
 */
import { isByMouse } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

import { HOME_ROUTE, SESSION_STATISTICS_ROUTE, USER_STATISTICS_ROUTE } from '../../navigation';
import { useMessages } from '../../shared';
import { getConnection, type OfConnection } from '../stores';
import { getCallTarget } from './callTexts';
import { CallTimer } from './CallTimer';

const STATISTICS_ROUTES = { user: USER_STATISTICS_ROUTE, session: SESSION_STATISTICS_ROUTE };

export function TitleLines({ title, subtitle }: { title: ReactNode; subtitle: ReactNode }) {
  return (
    <span className="call-header__lines">
      <span className="call-header__title">{title}</span>
      {subtitle && <span className="call-header__subtitle">{subtitle}</span>}
    </span>
  );
}

export const CallInfoTitle = observer(function CallInfoTitle({ stores, kind }: OfConnection) {
  const formatMessage = useMessages();
  const { state } = getConnection(stores, kind);
  const { shownNumber, contactKey } = getCallTarget(state, stores.connectionSettingsStore.sipServerUrl);
  // An unknown contact gives an empty name, and the message then gets an empty `type` instead of
  // 'withName', so it can do without the name.
  const name = stores.getContactName(contactKey) ?? '';
  // A waiting room already reads as connected, but the timer below needs an active call and stays
  // away until then.
  const isConnected = state.hasCallActive() || state.hasPurgatoryActive();
  const title = formatMessage(isConnected ? texts.connectedTo : texts.connectionTo, {
    number: shownNumber,
    type: name ? 'withName' : '',
    sipServerUrl: state.getSipServerUrl() ?? '',
    name,
  });
  return <TitleLines title={title} subtitle={state.hasCallActive() && <CallTimer stores={stores} kind={kind} />} />;
});

/** Names the call, and opens and closes its statistics. */
export const CallInfo = observer(function CallInfo({ stores, kind }: OfConnection) {
  const formatMessage = useMessages();
  const { navigationStore } = stores;
  const { isCompactMode } = stores.appSettingsState;
  const route = STATISTICS_ROUTES[kind];
  const isActive = getConnection(stores, kind).state.hasCallActive();
  // A route that isn't found counts as closed. An open child panel counts as open, so a click from
  // there closes the statistics too.
  const isOpen = navigationStore.getRouteById(route.id)?.activeOrActiveChildren ?? false;
  const toggleText = isOpen ? texts.hideStatistics : texts.showStatistics;
  return (
    <button
      type="button"
      className="call-header__info"
      title={isActive ? formatMessage(isCompactMode ? texts.notAvailableInFullScreen : toggleText) : undefined}
      disabled={!isActive || isCompactMode}
      onClick={({ currentTarget, nativeEvent }) => {
        // After a click the space bar has to open the microphone, and not to press this button again.
        if (isByMouse(nativeEvent)) currentTarget.blur();
        // Closing means going to the home route; there is no separate way to close a panel here.
        navigationStore.activateRoute(isOpen ? HOME_ROUTE.id : route.id);
      }}
    >
      <CallInfoTitle stores={stores} kind={kind} />
    </button>
  );
});
