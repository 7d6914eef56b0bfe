/*
 * Assembles the store of the user profile from a model, two services, a reaction and a table of
 * actions, and gives out its public side. Most actions are one synchronous change of the model,
 * made through `onData` or `onChannels`. Copying and sending run as cancellable operations, since
 * they may still be waiting when they are no longer wanted. Subscribing and refreshing are passed
 * to the lifecycle service, and the temporary hiding of the channel settings to a service of its
 * own.
 */
import { runInAction } from 'mobx';

import { actionOf, Store, SyncExecutableAction } from '@pelora/framework';

import { copyConnectionLink, copyText, sendInvitation } from '../invitations';
import { CancellableOperationAction } from './CancellableOperationAction';
import { ChannelSettingsHiding } from './ChannelSettingsHiding';
import type { ProfileContext, ProfileDependencies } from './context';
import type { AnnouncedChannel, ChosenChannel, UserProfile, UserProfileActions } from './contracts';
import { UserProfileModel, type UserProfileInstance } from './model/UserProfileModel';
import { ProfileLifecycleService } from './sync/ProfileLifecycleService';
import { ProfileReaction } from './sync/ProfileReaction';

type Context = ProfileContext & { services: { lifecycle: ProfileLifecycleService; hiding: ChannelSettingsHiding } };
type Data = UserProfileInstance['data'];

/** Calls `onChange` after each change of what `read` finds in the profile. */
class SubscribeAction<Parameters extends { onChange: () => void }> extends SyncExecutableAction<
  Context,
  Parameters,
  () => void
> {
  /**
   * Set by executed runs alone. Whoever calls `subscribe` directly has to end that subscription
   * with the function returned, because `cancel` doesn't know of it.
   */
  private endLastRun?: () => void;

  constructor(
    context: Context,
    private readonly read: (profile: UserProfileInstance, parameters: Parameters) => unknown,
  ) {
    super(context);
  }

  subscribe(parameters: Parameters): () => void {
    // The reading is passed on as a function, not as a value, so that `watch` can repeat it and
    // notice a difference.
    return this.services.lifecycle.watch(() => this.read(this.instance, parameters), parameters.onChange);
  }

  override cancel(): void {
    this.endLastRun?.();
  }

  protected run(parameters: Parameters): () => void {
    // The caller and `cancel` get the same function, so either can end the subscription. After
    // runs A and B, `cancel` ends B, while A lasts until its own function is called.
    return (this.endLastRun = this.subscribe(parameters));
  }
}

/**
 * The transaction holds observers back until `work` has returned. An action that changes several
 * fields is therefore seen as one change, never half done.
 */
const onData = <Parameters = void>(work: (data: Data, parameters: Parameters) => void) =>
  actionOf<Context, Parameters>(({ instance }, parameters) => runInAction(() => work(instance.data, parameters)));
const onChannels = <Parameters = void>(work: (channels: Data['channelsSettings'], parameters: Parameters) => void) =>
  onData<Parameters>((data, parameters) => work(data.channelsSettings, parameters));

/**
 * The mapped type asks for a factory under each name of `UserProfileActions`, with fitting
 * parameters and result. An action added to the contract doesn't compile until it has its entry
 * here.
 */
const executableActionFactories: {
  [Name in keyof UserProfileActions]: (context: Context) => UserProfileActions[Name];
} = {
  addConferenceModeratePermissions: onData((data, conference: string | number) =>
    data.permissions.addConferenceModeratePermissions(conference),
  ),
  setSessionId: onData((data, id: string | undefined) => data.setSessionId(id)),
  invalidate: actionOf(({ instance }: Context) => instance.setNotSynced()),
  refresh: actionOf(({ services }: Context) => services.lifecycle.refresh()),
  subscribeModeratorPermissions: (context) =>
    new SubscribeAction(context, ({ data }) => data.permissions.moderatePermission.conferenceNumbers),
  // The room is asked for within the reading, not once at the start, so each evaluation judges the
  // room that is current at that moment.
  subscribeRoomModeration: (context) =>
    new SubscribeAction<{ getCurrentRoom: () => string | undefined; onChange: () => void }>(
      context,
      (profile, { getCurrentRoom }) => profile.hasModerator(getCurrentRoom()),
    ),
  copyConnectionLink: (context) =>
    new CancellableOperationAction(context, (parameters, isActive) => {
      // Looked up at each run, not when the action is made: the ports behind `coreApi` may come
      // later, and a `loadError` taken too early would stay undefined.
      const { instance, dependencies } = context;
      const { invitationServer: serverApi, coreApi } = dependencies;
      const ports = { serverApi, hasModerator: instance.hasModerator, loadError: coreApi.loadError };
      return copyConnectionLink(ports, parameters, isActive);
    }),
  sendInvitation: (context) =>
    new CancellableOperationAction(context, (parameters, isActive) => {
      const { invitationServer, coreApi } = context.dependencies;
      // This calls the getters of `coreApi`, so a run keeps the ports that it began with, even if
      // others are configured while it waits.
      const { openExternalUrl, loadError } = coreApi;
      const ports = { serverApi: invitationServer, openExternalUrl, loadError };
      return sendInvitation(ports, parameters, isActive);
    }),
  // `copyText` takes the parameters and `isActive` in just this order and needs nothing of the
  // context, so it serves as the operation itself.
  copyText: (context) => new CancellableOperationAction(context, copyText),

  setChannelsAvailable: onChannels((channels) => channels.setStatus('AVAILABLE')),
  setChannelsRequested: onChannels((channels) => channels.setStatus('REQUESTED')),
  setChannelsNotAvailable: onChannels((channels) => channels.setStatus('NOT_AVAILABLE')),
  updateChannels: onData((data, list: readonly AnnouncedChannel[]) => data.updateChannels(list)),
  updatePrivateChannels: onData((data, list: readonly AnnouncedChannel[]) => data.updatePrivateChannels(list)),
  setInputChannels: onChannels((channels, list: readonly ChosenChannel[]) => channels.setInputChannels(list)),
  setOutputChannels: onChannels((channels, list: readonly ChosenChannel[]) => channels.setOutputChannels(list)),
  setAudioChannels: onData((data, choice) => {
    // All three belong to one transaction. As separate actions they would let an observer see the
    // new inputs beside the old outputs or the old use of the private channel.
    data.channelsSettings.setInputChannels(choice.inputChannelsConfigurable);
    data.channelsSettings.setOutputChannels(choice.outputChannelsConfigurable);
    data.setIsUsingPrivateChannel(choice.isUsingPrivateChannel);
  }),
  resetOutputChannels: onChannels((channels) => channels.setOutputChannels([])),
  setQuieterActiveChannel: onChannels((channels, isQuieter: boolean) => channels.setQuieterActiveChannel(isQuieter)),
  setChannelsSettingsVisible: onChannels((channels, isVisible: boolean) =>
    channels.setIsVisibleChannelsSettings(isVisible),
  ),
  setPrimaryTranslationDirection: onChannels((channels, id: string | undefined) =>
    channels.setPrimaryTranslationDirection(id),
  ),
  setSecondaryTranslationDirection: onChannels((channels, id: string | undefined) =>
    channels.setSecondaryTranslationDirection(id),
  ),
  setPrivateAudioChannel: onData((data, id: string | undefined) => data.setPrivateAudioChannel(id)),
  setIsUsingPrivateChannel: onData((data, isUsing: boolean) => {
    // Only going from true to false counts here; false to false and true to true skip it. The
    // comparison needs the old value, so it has to come before the setter.
    if (data.isUsingPrivateChannel && !isUsing) data.channelsSettings.hearWithoutPartner();
    data.setIsUsingPrivateChannel(isUsing);
  }),
  temporaryHideChannelSettings: actionOf(({ services }: Context, key: unknown) => services.hiding.hide(key)),
};

/** It loads nothing before `coreApi` has its ports and a connection. */
export function createUserProfileModule(dependencies: ProfileDependencies): UserProfile {
  return new Store(() => UserProfileModel.create(), {
    dependencies,
    services: {
      // The names of these services are those that `Context` declares, and the actions above reach
      // them as `services.hiding` and `services.lifecycle`.
      hiding: (context: ProfileContext) => new ChannelSettingsHiding(context),
      lifecycle: (context: ProfileContext) => new ProfileLifecycleService(context),
    },
    executableActionFactories,
    reactions: [(context) => new ProfileReaction(context)],
    // This returns the model itself, not a copy. It is the `UserProfile` type that keeps users of
    // the store to reading and to the listed actions.
    instanceToPublicAPI: (model) => model,
  }).getPublicAPI();
}
