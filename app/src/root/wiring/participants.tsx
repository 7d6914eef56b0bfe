/*
 * Keeps four participant lists, for the user's call, the user's conference, the session's
 * conference and the stream, and builds the panels and caption forms that show or change them.
 * Each list has its own store and its own action set. A follow function passes both to a starter,
 * which runs under an authorization gate inside an effect, and a panel later reads the same store.
 * Stores and actions therefore have to exist before the follow functions and the panels, and a
 * store must always be combined with the actions of the same room.
 */
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import type { ConnectionState } from '../../connection';
import { routes } from '../../navigation';
import {
  type CaptionContext,
  createParticipantsActions,
  createParticipantsStore,
  defineStartConferenceParticipants,
  defineStartParticipants,
  defineStartParticipantsFromStream,
  getParticipantsCountInfo,
  type ModerationTabSources,
  ParticipantCaptionFormHost,
  type ParticipantsActions,
  type ParticipantsPanelSlots,
  type ParticipantsStoreInstance,
  startWordRequestNotifications,
} from '../../participants';
import type { ServerFeatures } from '../../server-features';
import {
  createAsideContentObserver,
  createLateView,
  openCallCaptionModal,
  openRemoteBrowser,
  openStreamCaptionModal,
  subscribeOpenChangeWatermark,
  withNextActionPriority,
} from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { Needs, Parts } from '../parts';
import { createRenderGuard } from '../stores/renderGuards';

/** The first serves the user's call while the user moderates it, the second while not. */
type StoreId =
  | 'participantsStore'
  | 'ConferenceParticipantsStore'
  | 'SessionConferenceParticipantsStore'
  | 'streamParticipantsStore';

/** One for each store, in the same order. */
type ActionsId =
  | 'userParticipantsActions'
  | 'userConferenceParticipantsActions'
  | 'sessionConferenceParticipantsActions'
  | 'streamParticipantsActions';

/**
 * Both records are spread into `Parts`, so a new name in `StoreId` or `ActionsId` becomes a
 * required part and the matching factory below stops compiling until it supplies it.
 */
declare module '../parts' {
  interface Parts extends Record<StoreId, ParticipantsStoreInstance>, Record<ActionsId, ParticipantsActions> {}
}

const PANEL_IDS = TOUR_TEST_IDS.participants.panel;

export function createParticipantsActionSets(
  parts: Needs<'constructOwned' | 'notificator' | 'userServerApi' | 'sessionServerApi' | 'settingsServerApi'>,
): Needs<ActionsId> {
  // Each call makes a separate set, so the two user sets share a server API but have a disposal
  // each. The wrapper object exists to give the owner a `destroy`; callers get just the `actions`
  // inside it.
  const create = (serverApi: Parts['settingsServerApi']) =>
    parts.constructOwned(() => {
      const actions = createParticipantsActions({ serverApi, notificator: parts.notificator });
      return { actions, destroy: actions.disposeParticipantsFromWorker };
    }).actions;
  return {
    userParticipantsActions: create(parts.userServerApi),
    userConferenceParticipantsActions: create(parts.userServerApi),
    sessionConferenceParticipantsActions: create(parts.sessionServerApi),
    streamParticipantsActions: create(parts.settingsServerApi),
  };
}

/**
 * Four separate instances, so filling one list leaves the others as they are. The return type ties
 * the keys to `StoreId`, and a forgotten store fails to compile.
 */
export function createParticipantsStores(): Needs<StoreId> {
  return {
    participantsStore: createParticipantsStore(),
    ConferenceParticipantsStore: createParticipantsStore(),
    SessionConferenceParticipantsStore: createParticipantsStore(),
    streamParticipantsStore: createParticipantsStore(),
  };
}

type Following = 'effect' | 'profileStore' | 'notificator';
/**
 * Adds to `Following` what the notifications about requests to speak need: the user's connection,
 * the way to the panel and the shell window.
 */
type Announcing = Following | 'userConnectionStateStore' | 'navigation' | 'shellApi';

/**
 * Joins a starter to its gate for as long as the effect lasts. The gate receives the starter
 * uncalled, so it is the gate that decides when to run it.
 */
function follow(
  { effect }: Needs<'effect'>,
  gate: Parts['regularAuthToggle'],
  starter: ReturnType<typeof defineStartParticipants>,
): void {
  effect(() => {
    // The gate is opened inside the effect, so each run has its own guard and the cleanup disposes
    // exactly that one. A guard made outside would be shared between runs.
    const guard = gate(starter);
    return () => guard.dispose();
  });
}

/**
 * Picks the inputs that the starters share. Of the actions it takes `getParticipantsFromWorker`
 * alone. Nothing here checks that the store and the actions belong to the same room: their types
 * are equal for all four, so a mix-up would compile.
 */
const toFill = (
  { profileStore, notificator }: Needs<Following>,
  participantsStore: ParticipantsStoreInstance,
  { getParticipantsFromWorker }: ParticipantsActions,
) => ({ profileStore, notificator, participantsStore, getParticipantsFromWorker });

/**
 * The `room` argument decides whose list is watched, which room counts as active and where the
 * notification leads. The connection is the user's in both uses, for the stream as well as for the
 * call.
 */
function announceHands(
  { effect, profileStore, notificator, userConnectionStateStore, shellApi }: Needs<Announcing>,
  room: Pick<
    Parameters<typeof startWordRequestNotifications>[0],
    'participantsStore' | 'getActiveRoom' | 'toParticipants'
  >,
): void {
  effect(() =>
    startWordRequestNotifications({
      ...room,
      profileStore,
      notificator,
      connectionStateStore: userConnectionStateStore,
      // Wrapped in an arrow so that the starter can call it without arguments while the shell
      // still gets its options.
      sendShowWindow: () => shellApi.sendShowWindow({ isByUser: true }),
    }),
  );
}

export function followUserCallParticipants(
  parts: Needs<Announcing | 'userServerAuthToggle' | 'participantsStore' | 'userParticipantsActions'>,
): void {
  const { participantsStore, userConnectionStateStore: connectionStateStore } = parts;
  // The store and the actions of the user's call go in together. The connection is added
  // separately, because the stream starter takes a streams store in its place.
  const inputs = toFill(parts, participantsStore, parts.userParticipantsActions);
  follow(parts, parts.userServerAuthToggle, defineStartParticipants({ ...inputs, connectionStateStore }));
  // Uses the store filled just above, so requests to speak are announced from the list of the
  // user's call, and the notification leads to the panel of that call.
  announceHands(parts, {
    participantsStore,
    getActiveRoom: connectionStateStore.state.getRoom,
    toParticipants: parts.navigation.toParticipants,
  });
}

export function followUserConferenceParticipants(
  parts: Needs<
    | Following
    | 'userServerAuthToggle'
    | 'userConnectionStateStore'
    | 'ConferenceParticipantsStore'
    | 'userConferenceParticipantsActions'
  >,
): void {
  // Runs under the same gate and on the same connection as the list of the user's call. Nothing
  // here chooses between the two: that choice lies in the starters. This list gets no
  // notifications about requests to speak.
  const starter = defineStartConferenceParticipants({
    ...toFill(parts, parts.ConferenceParticipantsStore, parts.userConferenceParticipantsActions),
    connectionStateStore: parts.userConnectionStateStore,
  });
  follow(parts, parts.userServerAuthToggle, starter);
}

export function followSessionConferenceParticipants(
  parts: Needs<
    | 'effect'
    | 'notificator'
    | 'sessionServerAuthToggle'
    | 'sessionConnectionStateStore'
    | 'SessionConferenceParticipantsStore'
    | 'sessionConferenceParticipantsActions'
  >,
): void {
  // Listed by hand and not through `toFill`, because that helper also requires a `profileStore`,
  // which the session's list is not given.
  const starter = defineStartConferenceParticipants({
    notificator: parts.notificator,
    participantsStore: parts.SessionConferenceParticipantsStore,
    getParticipantsFromWorker: parts.sessionConferenceParticipantsActions.getParticipantsFromWorker,
    connectionStateStore: parts.sessionConnectionStateStore,
  });
  follow(parts, parts.sessionServerAuthToggle, starter);
}

export function followStreamParticipants(
  parts: Needs<
    | Announcing
    | 'regularAuthToggle'
    | 'streamsStore'
    | 'getActiveStreamNumber'
    | 'streamParticipantsStore'
    | 'streamParticipantsActions'
  >,
): void {
  const { streamParticipantsStore: participantsStore, streamsStore } = parts;
  const inputs = toFill(parts, participantsStore, parts.streamParticipantsActions);
  // The stream is gated by `regularAuthToggle` and follows `streamsStore`, where the user's lists
  // use the user's server gate and connection state.
  follow(parts, parts.regularAuthToggle, defineStartParticipantsFromStream({ ...inputs, streamsStore }));
  // The active stream number stands where a call has its room, so the announcement code is the
  // same for both.
  announceHands(parts, {
    participantsStore,
    getActiveRoom: parts.getActiveStreamNumber,
    toParticipants: parts.navigation.toParticipantsStream,
  });
}

export function createCaptionModals(
  parts: Needs<
    | 'actionsOrchestrator'
    | 'serverApiInstance'
    | 'notificator'
    | 'profileStore'
    | 'connectionSettingsStore'
    | 'userConnectionStateStore'
    | 'getActiveStreamNumber'
    | 'userServerFeaturesStore'
    | 'settingsServerFeaturesStore'
    | 'participantsStore'
    | 'streamParticipantsStore'
  >,
): ComponentType {
  const call = parts.userConnectionStateStore.state;
  // Gives a context only when the address, the conference, the moderator right and the server
  // feature are all there. The checks run from left to right, so the profile is asked only about a
  // conference that is known. For conference "100" with an address but no moderator right, the
  // result is `undefined`, whatever the server supports.
  const toContext = (features: ServerFeatures, serverUrl?: string, conference?: string): CaptionContext | undefined =>
    serverUrl &&
    conference &&
    parts.profileStore.state.hasModerator(conference) &&
    features.hasAvailableChangeWatermark()
      ? { serverUrl, conference }
      : undefined;
  // A peer-to-peer call gives no context, even if the connection reports a server address and a
  // room.
  const getCallContext = () =>
    call.hasCallActive() && !call.hasPeerToPeerCall()
      ? toContext(parts.userServerFeaturesStore, call.getSipServerUrl(), call.getRoom())
      : undefined;
  // The address comes from the connection settings and the features from the settings server, not
  // from the user's call, so a stream can have a context while no call is active.
  const getStreamContext = () =>
    toContext(
      parts.settingsServerFeaturesStore,
      parts.connectionSettingsStore.getSipServerUrl(),
      parts.getActiveStreamNumber(),
    );
  // Made once for both forms, outside the component, so a new render does not wrap the
  // orchestrator again and both forms share the wrapped one.
  const common = {
    subscribeOpenChangeWatermark,
    notificator: parts.notificator,
    participantsAPI: parts.serverApiInstance.participantsAPI,
    actionsOrchestrator: withNextActionPriority(parts.actionsOrchestrator),
  };
  // Both forms are mounted together and subscribe through the same function, so `scope` is what
  // distinguishes them. Each one looks a participant up in the store of its own room.
  return () => (
    <>
      <ParticipantCaptionFormHost
        {...common}
        scope="call"
        getContext={getCallContext}
        getParticipant={parts.participantsStore.getParticipantByNumber}
      />
      <ParticipantCaptionFormHost
        {...common}
        scope="stream"
        getContext={getStreamContext}
        getParticipant={parts.streamParticipantsStore.getParticipantByNumber}
      />
    </>
  );
}

type Navigating = 'navigation' | 'navigationStore';
/**
 * `hasAvailable` is a function because the answer changes during a call, while the menu entry is
 * built once per load.
 */
type Adding = { hasAvailable: () => boolean; open: () => void };

/**
 * The route must be known and available, and a call must be in progress. A route that is not found
 * gives `undefined`, which the strict comparison turns into false.
 */
const addingToCall = ({ navigation, navigationStore }: Needs<Navigating>, { state }: ConnectionState): Adding => ({
  hasAvailable: () =>
    navigationStore.getRouteById(routes.ADD_PARTICIPANTS_ROUTE.id)?.available === true && state.hasCallInProgress(),
  open: navigation.toAddParticipants,
});

/** The views, and the menu of a panel's header. */
async function loadViews(slots: ParticipantsPanelSlots, adding: Adding) {
  // The entry for adding participants is created by the loaded module, so the menu cannot be put
  // together before the import resolves.
  const views = await import('../../participants/late');
  const addParticipants = views.createAddParticipantsEntry(adding);
  // The menu receives the entries in this order. Three come ready from the slots, and the third in
  // the row is made here for the room in question.
  const entries = [slots.inviteByEmail, slots.fastCall, addParticipants, slots.addSurfoParticipant];
  // The spread lets a panel take its tab or list and the menu from a single `await`. `entries` is
  // built once, so rendering the menu again passes the same array.
  return { ...views, HeaderMenu: () => <views.ParticipantsPanelMenu entries={entries} /> };
}

/**
 * Passes the store's getters and not their results, so the tab asks for the participants when it
 * needs them and does not keep the list of the moment when the panel was wired.
 */
const toSources = (store: ParticipantsStoreInstance, { hasAvailableOpenRemoteBrowser }: ParticipantsPanelSlots) => ({
  getParticipants: store.getAllParticipants,
  getPurgatoryParticipants: store.getPurgatoryParticipants,
  hasAvailableOpenRemoteBrowser,
  openRemoteBrowser,
});

/**
 * The title has placeholders for totals, and `getTitleValues` fills them. It has to get the same
 * store as the panel's content, or the header would count another room.
 */
const frameWithTotals = (store: ParticipantsStoreInstance) => ({
  title: messagesDescriptors.participantsWithTotalMax,
  getTitleValues: getParticipantsCountInfo(store),
  isIndentationContainer: false,
});

export function createUserParticipantsPanel(
  parts: Needs<
    | Navigating
    | 'userConnectionStateStore'
    | 'participantsStore'
    | 'userParticipantsActions'
    | 'userConferenceStore'
    | 'userServerFeaturesStore'
  >,
  slots: ParticipantsPanelSlots,
): ComponentType {
  // Built at wiring time, outside the loader: it needs nothing from the late module, and its
  // functions read the stores when called.
  const sources: ModerationTabSources = {
    ...toSources(parts.participantsStore, slots),
    // The arrow keeps `userConferenceStore` as the receiver of the call.
    hasEnabledStream: () => parts.userConferenceStore.hasEnabledStream(),
    hasAvailableChangeWatermark: parts.userServerFeaturesStore.hasAvailableChangeWatermark,
    openChangeWatermark: openCallCaptionModal,
  };
  return createLateView(async () => {
    const adding = addingToCall(parts, parts.userConnectionStateStore);
    // `STATUS_ACTIVE` comes from the late module together with the tab, so the default filter
    // needs no import of its own that would load that module early.
    const { HeaderMenu, ModerationParticipantsTab, STATUS_ACTIVE } = await loadViews(slots, adding);
    return createAsideContentObserver({
      ...frameWithTotals(parts.participantsStore),
      testid: PANEL_IDS.moderation,
      HeaderContent: HeaderMenu,
      Content: () => (
        <ModerationParticipantsTab
          isIndentFilter
          sources={sources}
          actions={parts.userParticipantsActions}
          defaultStatusFilter={STATUS_ACTIVE}
        />
      ),
    });
  });
}

export function createStreamParticipantsPanel(
  parts: Needs<
    | Navigating
    | 'streamsStore'
    | 'streamParticipantsStore'
    | 'streamParticipantsActions'
    | 'settingsServerFeaturesStore'
  >,
  slots: ParticipantsPanelSlots,
): ComponentType {
  const { navigationStore, streamsStore } = parts;
  // Has the same shape as the sources of the user's call, with the stream's store, the settings
  // server's features and the caption form for the stream.
  const sources: ModerationTabSources = {
    ...toSources(parts.streamParticipantsStore, slots),
    hasEnabledStream: () => streamsStore.hasEnabledStream(),
    hasAvailableChangeWatermark: parts.settingsServerFeaturesStore.hasAvailableChangeWatermark,
    openChangeWatermark: openStreamCaptionModal,
  };
  // Serves both the menu entry and the guard around the header. Even with the route available, the
  // answer is false while no stream is active.
  const hasAvailable = () =>
    navigationStore.getRouteById(routes.ADD_STREAM_PARTICIPANTS_ROUTE.id)?.available === true &&
    streamsStore.isActiveStream;
  // The guard wraps the whole header menu and not just one entry. When adding is not possible, the
  // invitation and fast call entries are withheld too, whereas the panel of the user's call puts
  // no such guard around its menu.
  const withGuard = createRenderGuard({ guardName: 'AddStreamParticipants', shouldContainerBeRendered: hasAvailable });
  return createLateView(async () => {
    const adding = { hasAvailable, open: parts.navigation.toAddParticipantsStream };
    const { HeaderMenu, ModerationParticipantsTab, STATUS_ACTIVE } = await loadViews(slots, adding);
    return createAsideContentObserver({
      ...frameWithTotals(parts.streamParticipantsStore),
      testid: PANEL_IDS.stream,
      HeaderContent: withGuard(HeaderMenu),
      Content: () => (
        <ModerationParticipantsTab
          sources={sources}
          actions={parts.streamParticipantsActions}
          defaultStatusFilter={STATUS_ACTIVE}
        />
      ),
    });
  });
}

/**
 * Shared by both conference panels, which differ in store, test id and menu. The rest parameter
 * takes its type from `loadViews`, so a change to that function's arguments shows up at both
 * callers. The title here has no totals, so no title values are needed.
 */
function createListPanel(store: ParticipantsStoreInstance, testid: string, ...menu: Parameters<typeof loadViews>) {
  return createLateView(async () => {
    const { HeaderMenu, ConferenceParticipantsList } = await loadViews(...menu);
    return createAsideContentObserver({
      testid,
      title: messagesDescriptors.participants,
      isIndentationContainer: false,
      HeaderContent: HeaderMenu,
      Content: () => <ConferenceParticipantsList participantsStore={store} />,
    });
  });
}

export function createUserConferenceParticipantsPanel(
  parts: Needs<Navigating | 'userConnectionStateStore' | 'ConferenceParticipantsStore'>,
  slots: ParticipantsPanelSlots,
): ComponentType {
  // Created before the views are loaded, which is harmless because its answer is worked out at
  // each call.
  const adding = addingToCall(parts, parts.userConnectionStateStore);
  return createListPanel(parts.ConferenceParticipantsStore, PANEL_IDS.user, slots, adding);
}

export function createSessionConferenceParticipantsPanel(
  parts: Needs<Navigating | 'sessionConnectionStateStore' | 'SessionConferenceParticipantsStore'>,
  slots: ParticipantsPanelSlots,
): ComponentType {
  // The session's connection decides whether adding is possible, so a call on the user connection
  // alone does not enable the entry here.
  const adding = addingToCall(parts, parts.sessionConnectionStateStore);
  return createListPanel(parts.SessionConferenceParticipantsStore, PANEL_IDS.session, slots, adding);
}
