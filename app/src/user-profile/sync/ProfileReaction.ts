/*
 * Turns changes of the core API into calls on the profile: registration sets the authorized flag,
 * and the connection with its authorization drives the lifecycle service.
 */
import { compareShallow, reaction } from 'mobx';

import { reactOnTrue, StoreReaction } from '@pelora/framework';

import type { ProfileContext } from '../context';
import type { ProfileLifecycleService } from './ProfileLifecycleService';

/** Keeps the profile in step with the user connection and the authorization. */
export class ProfileReaction extends StoreReaction<
  ProfileContext & { services: { lifecycle: ProfileLifecycleService } }
> {
  protected run() {
    const { coreApi } = this.dependencies;
    const { data } = this.instance;
    this.addDisposer(
      reaction(coreApi.getIsRegistered, (holds) => data.setIsAuthorized(holds), { fireImmediately: true }),
    );
    this.addDisposer(reactOnTrue(data.hasAllowGroupCall, coreApi.hideGroupCallErrors));
    // The key isn't passed on, but a new one must still trigger `follow` when connection and
    // authorization look the same. Shallow comparison is needed because each run builds a new
    // array.
    return reaction(
      () => [coreApi.getConnection(), coreApi.hasAvailableAuth(), coreApi.getAuthorizationKey()] as const,
      ([connection, hasAuth]) => this.services.lifecycle.follow(connection, hasAuth),
      { equals: compareShallow, fireImmediately: true },
    );
  }
}
