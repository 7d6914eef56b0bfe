/*
 * Builds the store of the moderator's panel: a small state tree, two participant lists held beside
 * it, a table of commands and a subscription to the core. Data comes in through the core's change
 * callbacks, which fill the lists, and goes out through getters. Commands go the other way: a view
 * executes an action, which passes numbers or a target to the server or the core. An action does
 * not touch the lists itself; they change only through the next fill.
 */
import { AsyncExecutableAction, Store, StoreReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';
import { type Instance, types } from 'mobx-state-tree';

import type { ModerationParticipant } from './ModerationParticipant';
import {
  excludeLeadAndLecturer,
  ModerationParticipantsList,
  ModerationPurgatoryList,
  numbersOf,
  selectTargetsForMoveToSpectators,
} from './ModerationParticipantsList';
import type { ModerationDependencies, ModerationTabServerApi } from './ports';

/**
 * The stream counts as disabled until the core reports otherwise.
 */
const ModerationDataDependencies = types
  .model('ModerationDataDependencies', { isEnabledStream: false })
  .actions((self) => ({
    // The tree may be changed only inside an action. This one works through `self` and not `this`,
    // so it can be handed over as a bare callback.
    setIsEnabledStream(isEnabled: boolean) {
      self.isEnabledStream = isEnabled;
    },
  }));

// The lists lie outside the tree: a node for each of a thousand people would cost more than the poll itself.
const ParticipantsModerationModel = types
  .model('ParticipantsModerationModel', { dataDependencies: types.optional(ModerationDataDependencies, {}) })
  .volatile(() => ({
    participantFields: new ModerationParticipantsList(),
    purgatoryFields: new ModerationPurgatoryList(),
  }));

type Context = { instance: Instance<typeof ParticipantsModerationModel>; dependencies: ModerationDependencies };
/**
 * Sorted by name alone: an operation whose name ends in `All` belongs to `forMany` and `forGroup`,
 * and any other to `forOne`. The compiler rejects a mix-up in the table below.
 */
type BulkOperation = keyof ModerationTabServerApi & `${string}All`;
type SingleOperation = Exclude<keyof ModerationTabServerApi, BulkOperation>;

/** A command that was sent can't be called back. */
class ModerationAction<Parameters> extends AsyncExecutableAction<Context, Parameters> {
  /**
   * May be synchronous or return a promise; `run` accepts both.
   */
  readonly #send: (parameters: Parameters) => void | Promise<void>;

  constructor(context: Context, send: (parameters: Parameters) => void | Promise<void>) {
    super(context);
    this.#send = send;
  }

  /**
   * `Promise.resolve` turns a plain return into a settled promise and passes on a pending or
   * rejected one, so the framework gets a promise either way.
   */
  protected run(parameters: Parameters) {
    return { promise: Promise.resolve(this.#send(parameters)), abort: noop };
  }
}

/**
 * The operation is taken off `serverApi` when the action is created and later called without that
 * object, so it must not depend on `this`.
 */
const forOne = (operation: SingleOperation) => (context: Context) =>
  new ModerationAction(context, context.dependencies.serverApi[operation]);
const forMany = (operation: BulkOperation) => (context: Context) =>
  new ModerationAction(context, context.dependencies.serverApi[operation]);
/** The targets are those of the moment at which it runs. */
const forGroup =
  (operation: BulkOperation, select: (list: ModerationParticipantsList) => readonly ModerationParticipant[]) =>
  (context: Context) => {
    // Only the list object is fetched here; the selection waits for the call. Selecting at this
    // point would fix the targets as they were when the action was created. An empty group still
    // sends a command, with an empty array.
    const list = context.instance.participantFields;
    return new ModerationAction<void>(context, () =>
      context.dependencies.serverApi[operation](numbersOf(select(list))),
    );
  };

/**
 * The keys become the names of the public actions, and the presenter turns them into callbacks of
 * the same name. Entries made by `forOne` and `forMany` take their target from the caller, while
 * those by `forGroup` take none. Group commands that mute or move people to the spectators leave
 * out the lead and the lecturer; those that enable microphones address the whole group.
 */
const executableActionFactories = {
  call: forOne('call'),
  disconnect: forOne('disconnect'),
  remove: forOne('remove'),
  enableMicrophone: forOne('enableMicrophone'),
  disableMicrophone: forOne('disableMicrophone'),
  enableCamera: forOne('enableCamera'),
  disableCamera: forOne('disableCamera'),
  enableModerationRights: forOne('enableModerationRights'),
  disableModerationRights: forOne('disableModerationRights'),
  confirmRequestWord: forOne('confirmRequestWord'),
  rejectRequestWord: forOne('rejectRequestWord'),
  moveToParticipants: forOne('moveToParticipants'),
  moveToSpectators: forOne('moveToSpectators'),
  moveToStream: forOne('moveToStream'),
  showOnMosaic: forOne('showOnMosaic'),
  hideOnMosaic: forOne('hideOnMosaic'),
  connectUserToConference: forOne('connectUserToConference'),
  disconnectUserFromPurgatory: forOne('disconnectUserFromPurgatory'),
  // This goes to the core and not to the server API, so `forOne` can't build it.
  openRemoteBrowser: (context: Context) =>
    new ModerationAction(context, context.dependencies.coreApi.openRemoteBrowser),

  callAll: forMany('callAll'),
  confirmRequestWordAll: forMany('confirmRequestWordAll'),
  rejectRequestWordAll: forMany('rejectRequestWordAll'),
  enableMicrophoneAll: forMany('enableMicrophoneAll'),
  disableMicrophoneAll: forMany('disableMicrophoneAll'),
  moveToParticipantsAll: forMany('moveToParticipantsAll'),
  moveToSpectatorsAll: forMany('moveToSpectatorsAll'),

  callAllOfflineParticipants: forGroup('callAll', (list) => list.getOfflineTargetsForCall()),
  confirmRequestWordAllRequestedWordParticipants: forGroup('confirmRequestWordAll', (list) =>
    list.getRequestedWordGroup(),
  ),
  rejectRequestWordAllRequestedWordParticipants: forGroup('rejectRequestWordAll', (list) =>
    list.getRequestedWordGroup(),
  ),
  enableMicrophoneAllModeratorsParticipants: forGroup('enableMicrophoneAll', (list) => list.getModeratorsGroup()),
  enableMicrophoneAllOnlineParticipants: forGroup('enableMicrophoneAll', (list) => list.getOnlineGroup()),
  enableMicrophoneAllSurfoParticipants: forGroup('enableMicrophoneAll', (list) => list.getSurfoGroup()),
  disableMicrophoneAllModeratorsParticipants: forGroup('disableMicrophoneAll', (list) =>
    excludeLeadAndLecturer(list.getModeratorsGroup()),
  ),
  disableMicrophoneAllOnlineParticipants: forGroup('disableMicrophoneAll', (list) =>
    excludeLeadAndLecturer(list.getOnlineGroup()),
  ),
  disableMicrophoneAllSurfoParticipants: forGroup('disableMicrophoneAll', (list) =>
    excludeLeadAndLecturer(list.getSurfoGroup()),
  ),
  moveToSpectatorsAllModeratorsParticipants: forGroup('moveToSpectatorsAll', (list) =>
    selectTargetsForMoveToSpectators(list.getModeratorsGroup()),
  ),
  moveToSpectatorsAllOnlineParticipants: forGroup('moveToSpectatorsAll', (list) =>
    selectTargetsForMoveToSpectators(list.getOnlineGroup()),
  ),
  moveToParticipantsAllSpectatorsParticipants: forGroup('moveToParticipantsAll', (list) => list.getSpectatorsGroup()),
};

/**
 * Connects the core's three sources to the state and registers what each subscription returns for
 * disposal. The returned function empties both lists, so that nobody from the ended subscription
 * stays on the panel.
 */
class SourcesSubscription extends StoreReaction<Context> {
  protected run() {
    const { coreApi } = this.dependencies;
    const { participantFields, purgatoryFields, dataDependencies } = this.instance;
    // `fill` is a field holding a closure, so it keeps its list when passed on without it.
    this.addDisposer(coreApi.onChangeParticipants(participantFields.fill));
    this.addDisposer(coreApi.onChangePurgatoryParticipants(purgatoryFields.fill));
    this.addDisposer(coreApi.onChangeEnabledStream(dataDependencies.setIsEnabledStream));
    return () => {
      participantFields.fill([]);
      purgatoryFields.fill([]);
    };
  }
}

/** The store behind the moderator's panel. It knows neither a connection nor a conference. */
export function createParticipantsModerationModule(dependencies: ModerationDependencies) {
  // A factory and not an instance, so the tree and its lists are made when the store calls for
  // them.
  return new Store(() => ParticipantsModerationModel.create(), {
    dependencies,
    executableActionFactories,
    reactions: [(context) => new SourcesSubscription(context)],
    // Hands out getters instead of values. A view that calls one while rendering under MobX
    // depends on just that derivation and is told when its result changes.
    instanceToPublicAPI: ({ participantFields: list, purgatoryFields, dataDependencies }) => ({
      getRequestedWordGroup: list.getRequestedWordGroup,
      getRecentlySpokeGroup: list.getRecentlySpokeGroup,
      getModeratorsGroup: list.getModeratorsGroup,
      getOnlineGroup: list.getOnlineGroup,
      getSurfoGroup: list.getSurfoGroup,
      getSpectatorsGroup: list.getSpectatorsGroup,
      getOfflineGroup: list.getOfflineGroup,
      // Filtered at each call, so the array is new every time even if the members are the same;
      // the group it starts from is a derived list.
      getRecentlySpokeTargetsForDisableMicrophone: () => excludeLeadAndLecturer(list.getRecentlySpokeGroup()),
      // Besides the lead and the lecturer, this leaves out remote browsers.
      getRecentlySpokeTargetsForMoveToSpectators: () => selectTargetsForMoveToSpectators(list.getRecentlySpokeGroup()),
      hasOfflineTargetsForCall: () => list.getOfflineTargetsForCall().length > 0,
      getCountActiveAllParticipants: list.getCountActiveAllParticipants,
      getCountDisconnectedAllParticipants: list.getCountDisconnectedAllParticipants,
      getCountOnlineAllModerators: list.getCountOnlineAllModerators,
      getCountOnlineParticipantsAvailableForRoleChange: list.getCountOnlineParticipantsAvailableForRoleChange,
      getPurgatoryParticipants: purgatoryFields.getParticipants,
      hasExistPurgatory: () => purgatoryFields.getParticipants().length > 0,
      // Wrapped in a function so that the flag is read at the call. Copying it here would keep the
      // initial `false`.
      hasEnabledStream: () => dataDependencies.isEnabledStream,
      hasAvailableOpenRemoteBrowser: dependencies.coreApi.hasAvailableOpenRemoteBrowser,
    }),
  }).getPublicAPI();
}

/**
 * Inferred from the result, so a new getter or command reaches the presenter's types without being
 * declared twice.
 */
export type ParticipantsModerationModule = ReturnType<typeof createParticipantsModerationModule>;
