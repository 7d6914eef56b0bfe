/*
 * Connects the contacts feature to the rest of the application: the presence of numbers, the
 * synchronization of contacts and address book, the planning of group calls, and the side panels.
 * The services are created first, and separate functions then resume the contact synchronization,
 * register its pause for shutdown and start the address book. The panels go through createPanel,
 * which gathers the ports and leaves loading the screens to a late view. Panels that start a group
 * call or add participants are also wrapped in the regular authorization guard. Contact data is
 * requested through the settings server API, while group calls and added participants use the one
 * bound to the user connection.
 */
import { msPerHour, msPerMinute } from '@pelora/utils';
import type { ComponentType } from 'react';

import {
  type AddParticipantsToConference,
  applyAddressBookORMA,
  type ContactsPorts,
  type ContactsSync,
  createGroupCallPlanner,
  createScheduledTemporaryConference,
  createStatusSynchronization,
  defineBehaviorAddressBook,
  type EntityProps,
  type GetContactsWithoutUser,
  type GroupCallPlanner,
  isOwnNumberExcluded,
  type PeerToPeerPorts,
  resolveAddParticipantsToConference,
  startContactsSync,
  type StatusSynchronization,
} from '../../contacts';
import { removeTemporaryConference } from '../../live-conference';
import type { RoutedProps } from '../../navigation';
import { createLateView } from '../../shared';
import type { Needs } from '../parts';

declare module '../parts' {
  interface Parts {
    /** The presence of the numbers that dialogs show. The two lists follow their own. */
    statusSynchronizationApi: StatusSynchronization;
    contactsSync: ContactsSync;
    getContactsWithoutUser: GetContactsWithoutUser;
    GroupCallPlanner: GroupCallPlanner;
    addParticipantsToConference: AddParticipantsToConference;
  }
}

/**
 * Derived from the dynamic import, which gives the pickers below full types without a static
 * import of the screens.
 */
type Screens = Awaited<ReturnType<typeof loadScreens>>;

/**
 * The module system caches the import, so the panels share one loaded module however many of them
 * are opened.
 */
const loadScreens = () => import('../../contacts/late');

/**
 * What createPanel spreads into the ports of its screens. A panel with further needs adds them in
 * its own signature.
 */
type PanelNeeds =
  | 'contactsStore'
  | 'addressBookStore'
  | 'navigationStore'
  | 'navigation'
  | 'notificator'
  | 'actionsOrchestrator'
  | 'connectionSettingsStore'
  | 'profileStore'
  | 'hasBusyOutgoingCall'
  | 'getContactsWithoutUser'
  | 'callToServerByNumberWithConditionalConfirm'
  | 'navigateToGroupCall';

export function createPresence({
  constructOwned,
  settingsServerApi,
  connectionSettingsStore,
}: Needs<'constructOwned' | 'settingsServerApi' | 'connectionSettingsStore'>): Needs<'statusSynchronizationApi'> {
  // The URL is passed as a function and not as a value, so it can be asked for again after the
  // server changes. It is detached from its store and therefore has to work without it as
  // receiver.
  const ports = { serverApi: settingsServerApi, getServerUrl: connectionSettingsStore.getSipServerUrl };
  return { statusSynchronizationApi: constructOwned(() => createStatusSynchronization(ports)) };
}

export function createContactServices(
  parts: Needs<
    | 'contactsStore'
    | 'notificator'
    | 'connectionSettingsStore'
    | 'configuration'
    | 'settingsServerApi'
    | 'hasCompletedInitialSetup'
    | 'hasAvailableRegularAuth'
    | 'getRegularTokenId'
    | 'profileStore'
    | 'userServerApi'
    | 'userConnectionStateStore'
    | 'describeTemporaryConference'
  >,
): Needs<'contactsSync' | 'getContactsWithoutUser' | 'GroupCallPlanner' | 'addParticipantsToConference'> {
  const { notificator, profileStore, userServerApi } = parts;
  // The own number, the account name and the authorization are passed as functions, because the
  // profile can change after these services are created. The interval falls back to one minute
  // only when it is null or undefined; a configured 0 is kept.
  return {
    contactsSync: startContactsSync({
      contactsStore: parts.contactsStore,
      notificator,
      serverApi: parts.settingsServerApi,
      requestInterval: parts.configuration.INTERVAL_SYNC_CONTACTS_STATUSES ?? msPerMinute,
      authorization: {
        // Both conditions must hold. Until the initial setup is complete, the authorization is not
        // even asked for.
        hasServer: () => parts.hasCompletedInitialSetup() && parts.hasAvailableRegularAuth(),
        getKey: parts.getRegularTokenId,
      },
      // Without a current profile, or with one that has no name, this is an empty string.
      getAccountName: () => parts.connectionSettingsStore.currentConnectionProfile?.profileName ?? '',
    }),
    getContactsWithoutUser: isOwnNumberExcluded(() => profileStore.state.data.authUserNumber),
    GroupCallPlanner: createGroupCallPlanner({
      connection: parts.userConnectionStateStore.state,
      serverApi: userServerApi,
      describeTemporaryConference: parts.describeTemporaryConference,
      addConferenceModeratePermissions: (conference) =>
        profileStore.executableActions.addConferenceModeratePermissions.execute(conference),
    }),
    addParticipantsToConference: resolveAddParticipantsToConference({ serverApi: userServerApi, notificator }),
  };
}

export function synchronizeContacts({ contactsSync }: Needs<'contactsSync'>): void {
  // The promise is dropped on purpose, so the startup goes on without waiting for the contacts.
  void contactsSync.resume();
}

export function pauseContactsAtShutdown(parts: Needs<'addShutdownHook' | 'contactsSync'>): void {
  // Handed over as a bare function, so pause must not rely on being called on contactsSync.
  parts.addShutdownHook(parts.contactsSync.pause);
}

/**
 * The address book has two sources that exclude each other: a configuration supplied by the shell,
 * or periodic requests to the settings server that run behind the authorization toggle.
 */
export function synchronizeAddressBook(
  parts: Needs<
    | 'effect'
    | 'shellApi'
    | 'addressBookStore'
    | 'regularAuthToggle'
    | 'appState'
    | 'profileStore'
    | 'settingsServerApi'
    | 'configuration'
  >,
): void {
  const { addressBookStore } = parts;
  const addressBookORMA = parts.shellApi.configORMA?.addressBook;
  // A supplied address book is applied once and the function ends. Without the return the server
  // requests would start as well and work on the same store.
  if (addressBookORMA) {
    applyAddressBookORMA({ addressBookStore, addressBookORMA });
    return;
  }
  // Only described here; it is handed to the toggle inside the effect below. The interval is one
  // hour unless the configuration gives another.
  const behavior = defineBehaviorAddressBook({
    addressBookStore,
    appStateStore: parts.appState,
    profileStore: parts.profileStore,
    serverApi: parts.settingsServerApi,
    requestInterval: parts.configuration.INTERVAL_ADDRESS_BOOK_REQUEST ?? msPerHour,
  });
  // By itself the gate would end after the store that it empties. A pause ends it too, so each run makes its own.
  parts.effect(() => parts.regularAuthToggle(behavior).dispose);
}

/**
 * Common base of the panels. The ports are put together at once, when the panel is created, while
 * the create callback waits until the screens are loaded.
 */
function createPanel(
  parts: Needs<PanelNeeds>,
  create: (screens: Screens, ports: ContactsPorts) => ComponentType<RoutedProps>,
): ComponentType<RoutedProps> {
  // The spread copies the parts as they are at creation. The two functions after it look into
  // their stores at each call, so a screen gets the current registration and the current
  // permission for group calls.
  const ports: ContactsPorts = {
    ...parts,
    isRegisteredUser: () => parts.connectionSettingsStore.isRegisteredUser,
    hasAllowGroupCall: () => parts.profileStore.state.data.hasAllowGroupCall(),
  };
  return createLateView(async () => create(await loadScreens(), ports));
}

/** A panel that takes the parameters of its route as they are. */
const routed = (pick: (screens: Screens) => ComponentType<EntityProps>) => (parts: Needs<PanelNeeds>) =>
  createPanel(parts, (screens, ports) => {
    // The pick can only run here, after loading, which is why the panels below pass a function and
    // not the component.
    const View = pick(screens);
    // The ports come after the route parameters, so a parameter of the same name cannot replace
    // them.
    return ({ params }) => <View {...params} ports={ports} />;
  });

/**
 * This panel and the nine after it differ only in the screen they pick. None of them adds the
 * authorization guard here.
 */
export const createContactsPanel = routed((screens) => screens.ContactsAsideContent);
export const createContactPanel = routed((screens) => screens.AsideContentContactInfo);
export const createAddContactPanel = routed((screens) => screens.AddContactAsideContent);
export const createEditContactPanel = routed((screens) => screens.EditContactAsideContent);
export const createGroupsPanel = routed((screens) => screens.GroupsAsideContent);
export const createGroupPanel = routed((screens) => screens.GroupDetail);
export const createAddGroupPanel = routed((screens) => screens.AddGroupForm);
export const createEditGroupPanel = routed((screens) => screens.EditGroupForm);
export const createAddressBookPanel = routed((screens) => screens.AddressBookAsideContent);
export const createAddressBookContactPanel = routed((screens) => screens.AsideContentAddressBookContactInfo);

/**
 * Not built with routed, because the screen needs more than parameters and ports: it takes the
 * numbers from the route and two ways to create a temporary conference, now or scheduled.
 */
export function createGroupCallPanel(
  parts: Needs<
    PanelNeeds | 'withRegularAuthGuard' | 'GroupCallPlanner' | 'getLocale' | 'createTemporaryConferenceAndCall'
  >,
) {
  const { notificator, getLocale, navigation } = parts;
  // Bound here once, so the screen only has to supply the call itself. The prop below has the name
  // of the imported function but takes one argument instead of two.
  const scheduler = { plan: parts.GroupCallPlanner, notificator, getLocale, toDialpad: navigation.toDialpad };
  return parts.withRegularAuthGuard(
    createPanel(parts, ({ GroupCallAside }, ports) => ({ params }) => (
      <GroupCallAside
        ports={ports}
        numbers={params.numbers}
        createScheduledTemporaryConference={(call) => createScheduledTemporaryConference(scheduler, call)}
        createTemporaryConferenceAndCall={parts.createTemporaryConferenceAndCall}
      />
    )),
  );
}

type AddNeeds = PanelNeeds | 'withRegularAuthGuard' | 'addParticipantsToConference' | 'userConnectionStateStore';

/**
 * The part in which adding to a call and adding to a stream differ: who is already there, which
 * conference is meant, and which list to return to. The conference is undefined when there is none
 * at the moment.
 */
type Conference = {
  getParticipants: () => readonly { readonly number: string }[];
  getConference: () => string | undefined;
  toParticipants: () => void;
};

/**
 * The server URL comes from the user connection in both variants, also for a stream. It is passed
 * as a function, like the members of the conference, so the view reads it when it needs it.
 */
const createAddParticipantsPanel = (parts: Needs<AddNeeds>, conference: Conference) =>
  parts.withRegularAuthGuard(
    createPanel(parts, ({ AddParticipantsAsideView }, ports) => () => (
      <AddParticipantsAsideView
        {...conference}
        ports={ports}
        getServerUrl={parts.userConnectionStateStore.state.getSipServerUrl}
        addParticipantsToConference={parts.addParticipantsToConference}
      />
    )),
  );

export const createAddCallParticipantsPanel = (parts: Needs<AddNeeds | 'participantsStore'>) =>
  createAddParticipantsPanel(parts, {
    // Wrapped in an arrow because allParticipants is a property; passing it directly would fix the
    // list at the moment the panel is created.
    getParticipants: () => parts.participantsStore.allParticipants,
    getConference: parts.userConnectionStateStore.state.getRoom,
    toParticipants: parts.navigation.toParticipants,
  });

export const createAddStreamParticipantsPanel = (
  parts: Needs<AddNeeds | 'streamParticipantsStore' | 'getActiveStreamNumber'>,
) =>
  createAddParticipantsPanel(parts, {
    // The stream keeps its participants in a store of its own, and its conference is the active
    // stream number and not the room of the connection.
    getParticipants: () => parts.streamParticipantsStore.allParticipants,
    getConference: parts.getActiveStreamNumber,
    toParticipants: parts.navigation.toParticipantsStream,
  });

type PeerToPeerNeeds =
  | PanelNeeds
  | 'userConnectionStateStore'
  | 'userServerApi'
  | 'describeTemporaryConference'
  | 'createTemporaryConferenceAndCallParticipants'
  | 'handleErrorCallParticipantsFromConference';

/**
 * The keys after the spread give some parts the names that the ports expect; for example,
 * handleErrorCallParticipantsFromConference becomes callStatusNotificator. The connection is
 * passed as its state, so actions on it are offered as separate functions.
 */
const toPeerToPeerPorts = (parts: Needs<PeerToPeerNeeds>): PeerToPeerPorts => ({
  ...parts,
  connection: parts.userConnectionStateStore.state,
  serverApi: parts.userServerApi,
  callStatusNotificator: parts.handleErrorCallParticipantsFromConference,
  // Needs the whole store, unlike the connection port above, which carries only the state.
  removeConference: (conference) => removeTemporaryConference(parts.userConnectionStateStore, conference),
  addConferenceModeratePermissions: (conference) =>
    parts.profileStore.executableActions.addConferenceModeratePermissions.execute(conference),
  resetGroupCallNumbers: () => parts.userConnectionStateStore.executableActions.resetGroupCallNumbers.execute(),
});

/**
 * Shows the participants without the authorization guard; the panel for adding them, below, has
 * it.
 */
export function createPeerToPeerParticipantsPanel(parts: Needs<PeerToPeerNeeds>) {
  const call = toPeerToPeerPorts(parts);
  return createPanel(parts, ({ AsideContentParticipantsPeerToPeer }, ports) => () => (
    <AsideContentParticipantsPeerToPeer ports={ports} call={call} />
  ));
}

export function createAddPeerToPeerParticipantsPanel(parts: Needs<PeerToPeerNeeds | 'withRegularAuthGuard'>) {
  const call = toPeerToPeerPorts(parts);
  // The guard wraps the finished panel, so the ports and the call object exist before it decides
  // anything.
  return parts.withRegularAuthGuard(
    createPanel(parts, ({ AddParticipantsPeerToPeerView }, ports) => () => (
      <AddParticipantsPeerToPeerView ports={ports} call={call} />
    )),
  );
}
