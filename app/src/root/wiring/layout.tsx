/*
 * Puts together the main window: the navigation bar with the account menu and counters, the aside
 * with its panels, and the workspace slots. The inner components are created once per layout and
 * then passed to MainLayout as component types. Stores are read through small functions, so a view
 * that observes them picks up changes without the layout being built again.
 */
import type { ComponentType } from 'react';

import {
  type Account,
  AccountAvatar,
  AccountNavigationMenu,
  type AsidePanels,
  AsideRouter,
  type BarSlots,
  MainLayout,
  NavigationBar,
  type WorkspaceSlots,
} from '../../layout';
import { formatAccountAddress, formatAccountDisplayName, startFullTour } from '../../shared';
import type { Needs } from '../parts';
import { createAllowRenderContainer } from '../stores/renderGuards';

type MenuNeeds = Needs<'connectionSettingsStore' | 'getOwnName' | 'profileStore' | 'navigation' | 'storeMap'>;
type BarNeeds = MenuNeeds & Needs<'configuration'>;

/**
 * The avatar, the username and the connection info all derive from getAccount, so they can't
 * disagree about who is signed in.
 */
function createAccountMenu({
  connectionSettingsStore,
  getOwnName,
  profileStore,
  navigation,
  storeMap,
}: MenuNeeds): ComponentType {
  // Collects the account afresh at every call instead of caching it. The connection's user comes
  // first and the profile's number fills in: with no user on the connection and the profile number
  // "1042", the name becomes "1042".
  const getAccount = (): Account => {
    const { sipServerUrl, isRegisteredUser, isReadyForConnection } = connectionSettingsStore;
    const { authUserNumber } = profileStore.state.data;
    const connection = storeMap.userConnectionStateStore.state;
    return {
      displayName: getOwnName(),
      name: connection.getUser() || authUserNumber,
      authUserNumber,
      sipServerUrl,
      isRegisteredUser,
      isConnected: connection.hasFurtherConnected(),
      isReadyForConnection,
    };
  };
  return () => (
    <AccountNavigationMenu
      UserAvatar={<AccountAvatar getAccount={getAccount} />}
      getUsername={() => formatAccountDisplayName(getAccount())}
      getConnectionInfo={() => formatAccountAddress(getAccount())}
      getNotificationsCount={() => storeMap.notificationsStore.countNotifications}
      hasAvailableSettingsConnectionProfiles={navigation.hasAvailableConnectionProfilesRoute}
      hasAvailableSettings={navigation.hasAvailableSettingsRoute}
      hasAvailableNotifications={navigation.hasAvailableNotificationsRoute}
      activateSettingsConnectionProfiles={navigation.toSettingsConnectionProfiles}
      activateSettingsEditOrAddCurrentConnectionProfile={navigation.activateEditOrAddCurrentConnectionProfileRoute}
      activateSettings={navigation.toSettings}
      activateNotifications={navigation.toNotificationsRoute}
      onStartFullTour={startFullTour}
    />
  );
}

/**
 * The account menu is created here, outside the returned component, so its type stays stable and
 * an open menu isn't remounted when the bar renders.
 */
function createNavigationBar(parts: BarNeeds, slots: BarSlots): ComponentType {
  const { configuration, navigation, storeMap } = parts;
  const AccountMenuElement = createAccountMenu(parts);
  // Functions and not numbers, so the bar reads the stores while it renders. The participant
  // counters show requests for the floor, not the number of people, while the streams counter is
  // the length of the whole list.
  const counters = {
    participants: () => storeMap.participantsStore.requestedWordGroupCount,
    conferenceParticipants: () => storeMap.ConferenceParticipantsStore.requestedWordGroupCount,
    sessionConferenceParticipants: () => storeMap.SessionConferenceParticipantsStore.requestedWordGroupCount,
    streamParticipants: () => storeMap.streamParticipantsStore.requestedWordGroupCount,
    streams: () => storeMap.streamsStore.allStreams.length,
  };
  return () => (
    <NavigationBar
      {...slots}
      AccountNavigationMenu={AccountMenuElement}
      navigationStore={storeMap.navigationStore}
      counters={counters}
      svgLogo={configuration.LOGO_SQUARE_SVG_WHITE ?? ''}
      activateRouteOrHomeById={navigation.activateRouteOrHomeById}
    />
  );
}

/**
 * Takes the bar and the panels out of the slots; what remains in workspace goes to MainLayout
 * unchanged. Props written after that spread win over a slot of the same name.
 */
export function createMainLayout(
  parts: BarNeeds & Needs<'appSettingsState' | 'appSettingsCommands'>,
  { bar, panels, ...workspace }: WorkspaceSlots & { bar: BarSlots; panels: AsidePanels },
): ComponentType {
  const { appSettingsState, appSettingsCommands } = parts;
  const { navigationStore, mediaDevicesStore } = parts.storeMap;
  const Navbar = createNavigationBar(parts, bar);
  const Aside = () => <AsideRouter navigationStore={navigationStore} panels={panels} />;
  // The condition is a function, so the guard can check the mode again later; a plain boolean
  // would fix the answer at creation.
  const NotCompactGuard = createAllowRenderContainer({
    shouldContainerBeRendered: () => !appSettingsState.isCompactOrSuperCompactMode,
  });
  // Holds the content back during a deep link, during the initial setup and until the device
  // request has left its initial status. A failed request passes too, so the content doesn't
  // depend on having devices. The display name overlay requires the deep link mode, so the two
  // conditions never hold together.
  const DevicesReadyGuard = createAllowRenderContainer({
    shouldContainerBeRendered: () =>
      !appSettingsState.isDeepLinkMode &&
      !appSettingsState.isInitialSetupMode &&
      mediaDevicesStore.state.systemDevices.getStatus() !== 'initial',
  });
  return () => (
    <MainLayout
      {...workspace}
      Navbar={Navbar}
      Aside={Aside}
      ContentAppIsNotCompactMode={NotCompactGuard}
      ContentCompletedInitialSetup={DevicesReadyGuard}
      navigationStore={navigationStore}
      appSettingsState={appSettingsState}
      setWidthAside={appSettingsCommands.setWidthAside}
    />
  );
}
