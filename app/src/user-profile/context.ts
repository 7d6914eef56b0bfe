import type { InvitationServer } from '../invitations';
import type { UserProfileInstance } from './model/UserProfileModel';
import type { ProfileCoreApi } from './ProfileCoreApi';
import type { ProfileServerApi } from './ProfileServerApi';

export type ProfileDependencies = {
  coreApi: ProfileCoreApi;
  serverApi: Pick<ProfileServerApi, 'requestProfileConnected'>;
  /** Without it no link is copied and no invitation sent. */
  invitationServer?: InvitationServer;
};

/** What the parts of the profile store work with. */
export type ProfileContext = { instance: UserProfileInstance; dependencies: ProfileDependencies };
