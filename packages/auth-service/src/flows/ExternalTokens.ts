import { assertOrCancel } from '../cancellation';
import type { ExternalOAuthTokens } from '../contracts';
import type { AuthorizationRegistration } from '../registries/AuthorizationProfileRegistry';
import { createProfileToken } from '../tokens/regularToken';
import type { AuthorizationTarget } from './AuthorizationTarget';
import type { FlowContext } from './flowContext';

/** Takes in the tokens of a sign-in at the identity provider, which runs outside the service. */
export class ExternalTokens {
  constructor(
    private readonly context: FlowContext,
    private readonly target: AuthorizationTarget,
  ) {}

  /** The profile becomes the active one, signed in. */
  complete(registration: AuthorizationRegistration, external: ExternalOAuthTokens): void {
    const { operations, tokens, model } = this.context;
    this.#write(registration, (advanced) => {
      const { authorizationKey } = advanced;
      const regular = createProfileToken(advanced.profile, external);
      this.target.select(advanced);
      operations.stop();
      this.target.cancelWaiters();
      if (!this.context.registrations.hasCurrent(advanced)) return;
      tokens.setRegularToken(regular);
      if (this.target.isCurrent(advanced)) tokens.activateRegularToken(authorizationKey);
      if (this.target.isCurrent(advanced))
        model.send({ type: 'ACTIVE_TOKEN_AVAILABLE', activeAuthorizationKey: authorizationKey, regular });
    });
  }

  /** The active profile stays the one it is. If it is this one, the machine learns of the token from the collection. */
  save(registration: AuthorizationRegistration, external: ExternalOAuthTokens): void {
    const { operations, tokens } = this.context;
    this.#write(registration, (advanced) => {
      if (operations.getRunning()?.profile.authorizationKey === advanced.authorizationKey) {
        operations.stop();
        if (this.target.is(advanced)) this.target.select(advanced);
      }
      if (this.context.registrations.hasCurrent(advanced))
        tokens.setRegularToken(createProfileToken(advanced.profile, external));
    });
  }

  /** Every refresh and token request of the profile that began earlier ends here. */
  #write(registration: AuthorizationRegistration, commit: (advanced: AuthorizationRegistration) => void): void {
    const { tokenWrites, registrations, tokenRequests } = this.context;
    const { authorizationKey } = registration;
    const isNested = tokenWrites.has(authorizationKey);
    tokenWrites.add(authorizationKey);
    try {
      const advanced = registrations.advance(registration);
      assertOrCancel(advanced);
      tokenRequests.cancelRegistration(advanced);
      commit(advanced);
    } finally {
      if (!isNested) tokenWrites.delete(authorizationKey);
    }
  }
}
