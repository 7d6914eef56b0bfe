/*
 * Holds what the server says of the account together with the session and channels of the call,
 * inside a model that also tracks whether the data is synced. A loaded record passes through
 * `finishSync`, which marks the sync as begun, fills the data and only then declares it synced.
 * Forgetting an account takes the same path through `fill` with a nearly empty record, so absent
 * fields have to mean "cleared", with the permissions as the one exception.
 */
import { types, type Instance } from 'mobx-state-tree';

import { createSyncedDataModel, resolveSetter } from '@pelora/framework';
import { EPermissionTypes, type ConnectedProfile } from '@pelora/vcs-api';

import type { AnnouncedChannel } from '../contracts';
import { ChannelsSettingsModel } from './ChannelsSettingsModel';

export type ProfileRecord = ConnectedProfile['profile'] & Partial<Omit<ConnectedProfile, 'profile'>>;

const PermissionsModel = types
  .model('Permissions')
  .volatile((): { conferenceNumbers: readonly string[] } => ({ conferenceNumbers: [] }))
  .views((self) => ({
    get moderatePermission() {
      // A copy, so a caller that changes the result leaves the stored rights alone.
      return { conferenceNumbers: [...self.conferenceNumbers] };
    },
    canModerateIn: (conference: string | undefined) =>
      conference !== undefined && self.conferenceNumbers.includes(conference),
  }))
  .actions((self) => ({
    updateModeratePermissions(conferences: readonly (string | number | null | undefined)[]) {
      // Empty values must go before the conversion, which would turn null into 'null' and 0 into
      // '0'. ['100', '', 300] becomes ['100', '300'].
      self.conferenceNumbers = conferences.filter(Boolean).map(String);
    },
    addConferenceModeratePermissions(conference: string | number) {
      // Compared as strings, so 1005 and '1005' add one entry. The array is replaced, not pushed
      // to, because volatile state is observed by reference. The next list from the server
      // overwrites what was added here.
      if (conference && !self.canModerateIn(String(conference)))
        self.conferenceNumbers = [...self.conferenceNumbers, String(conference)];
    },
  }));

const UserProfileDataModel = types
  .model('UserProfile', {
    isAuthorized: false,
    isInterpreter: false,
    isAllowGroupCall: false,
    isUsingPrivateChannel: false,
    privateAudioChannelId: types.maybe(types.string),
    sessionId: types.maybe(types.string),
    identityNumber: types.maybe(types.string),
    channelsSettings: types.optional(ChannelsSettingsModel, {}),
    permissions: types.optional(PermissionsModel, {}),
  })
  // No snapshot holds it.
  .volatile((): { registrationPassword: string | undefined } => ({ registrationPassword: undefined }))
  .views((self) => ({
    get authUserNumber() {
      return self.identityNumber;
    },
    get privateAudioChannel() {
      // The id stays stored for a user who isn't an interpreter; it just gives no channel.
      return self.isInterpreter ? self.channelsSettings.findChannel(self.privateAudioChannelId) : undefined;
    },
    hasAllowGroupCall: () => self.isAllowGroupCall,
    hasInterpreter: () => self.isInterpreter,
  }))
  .actions((self) => {
    // Has to run after a channel list was updated. The id survives if either list still holds it.
    const forgetRemovedPrivateChannel = () => {
      self.privateAudioChannelId = self.channelsSettings.findChannel(self.privateAudioChannelId)?.id;
    };
    return {
      fill({ allowGroupCall, identity, interpreter, permissions, registrationPassword }: ProfileRecord) {
        self.isAllowGroupCall = Boolean(allowGroupCall);
        self.isInterpreter = Boolean(interpreter);
        self.identityNumber = identity;
        self.registrationPassword = registrationPassword;
        // A record without permissions leaves the present rights in place, while an empty list
        // takes them all away. That is why clearing the account passes `permissions: []`.
        if (!permissions) return;
        self.permissions.updateModeratePermissions(
          permissions
            .filter(({ type }) => type === EPermissionTypes.TYPE_MODERATE)
            .flatMap(({ conferenceNumbers }) => conferenceNumbers),
        );
      },
      updateChannels(channels: readonly AnnouncedChannel[]) {
        self.channelsSettings.updateChannels(channels);
        forgetRemovedPrivateChannel();
      },
      updatePrivateChannels(channels: readonly AnnouncedChannel[]) {
        self.channelsSettings.updatePrivateChannels(channels);
        forgetRemovedPrivateChannel();
      },
      setIsAuthorized: resolveSetter(self)('isAuthorized'),
      setIsUsingPrivateChannel: resolveSetter(self)('isUsingPrivateChannel'),
      setPrivateAudioChannel: resolveSetter(self)('privateAudioChannelId'),
      setSessionId: resolveSetter(self)('sessionId'),
    };
  });

export const UserProfileModel = createSyncedDataModel(UserProfileDataModel)
  .views((self) => ({
    hasModerator: (room?: string) => self.data.permissions.canModerateIn(room),
  }))
  .actions((self) => ({
    /** From whichever status: the profile is loaded again and again. */
    beginSync() {
      self.setNotSynced();
      self.setSyncInProgress();
    },
    /** Forgets what the server said of the account. The call's session and channels stay. */
    reset() {
      self.fill({ permissions: [] });
    },
  }))
  .actions((self) => ({
    finishSync(record: ProfileRecord) {
      // Begun here too, since a user without authorization is finished with no request before it.
      // `setSynced` comes last, after the data is filled.
      self.beginSync();
      self.fill(record);
      self.setSynced();
    },
  }));

export type UserProfileInstance = Instance<typeof UserProfileModel>;
