/*
 * Signs a profile in with credentials from a provider callback. The start hands ServerWait a
 * continuation, which asks for the credentials, logs in, stores and activates the token, and then
 * tells the model. An error for which saysNothing holds leads back to polling and another try; any
 * other ends the flow. The operation is checked again after each step that lets other code run, so
 * an overtaken sign-in changes nothing more.
 */
import { isInvalidCredentialsFailure, saysNothing } from '@pelora/fetch-json';

import type { AuthorizationActionResult, GetLoginPasswordTokens } from '../contracts';
import type { AuthorizationRegistration } from '../registries/AuthorizationProfileRegistry';
import type { AuthorizationOperation } from '../registries/OperationRegistry';
import { createProfileToken } from '../tokens/regularToken';
import { createErrorResult, createSuccessResult, log, type FlowContext } from './flowContext';
import type { ServerWait } from './ServerWait';

/** Gets a profile its first token. */
export class LoginPasswordSignIn {
  constructor(
    private readonly context: FlowContext,
    private readonly serverWait: ServerWait,
  ) {}

  async start(registration: AuthorizationRegistration): Promise<AuthorizationActionResult> {
    const { providers, operations, model } = this.context;
    const { authorizationKey: activeAuthorizationKey, serverUrl } = registration.profile;
    const provider = providers.get(activeAuthorizationKey);
    // Checked before an operation exists, so a missing provider sends the model no event.
    if (!provider) return createErrorResult('MISSING_TOKEN_PROVIDER');
    const operation = operations.createOrReplace(registration);
    model.send({ type: 'CHECK_SERVER', activeAuthorizationKey, authorizationStrategy: 'loginPassword', serverUrl });
    await this.serverWait.checkServerAvailability(
      { operation, onServerAvailable: () => this.#authorize(operation, provider) },
      () => model.send({ type: 'SERVER_UNAVAILABLE' }),
    );
    // Also returned after a refused login, which the model learns of through AUTHORIZATION_FAILED.
    return createSuccessResult();
  }

  /**
   * Counts the earlier tries that brought no clear answer. After the first, troubles is 0 and
   * polling starts without a pause; the next try gets 1, and if it fails the same way, polling
   * pauses first.
   */
  async #authorize(operation: AuthorizationOperation, provider: GetLoginPasswordTokens, troubles = 0): Promise<void> {
    const { model, serverApi, tokens, providers } = this.context;
    const { profile } = operation;
    const { authorizationKey, serverUrl } = profile;
    model.send({ type: 'SERVER_AVAILABLE' });
    if (!operation.isCurrent) return;
    let regular;
    try {
      // Asked anew on each try, so changed credentials are picked up. A provider that throws is
      // handled like a failed login.
      const credentials = provider({ authorizationKey, serverUrl, reason: 'initialAuthorization' });
      regular = createProfileToken(profile, await serverApi.login(profile, credentials));
    } catch (error) {
      log('authorizeLoginPassword error', error);
      if (!operation.isCurrent) return;
      if (saysNothing(error)) {
        // Nobody may be there to try again by hand.
        model.send({ type: 'SERVER_UNAVAILABLE' });
        const onServerAvailable = () => this.#authorize(operation, provider, troubles + 1);
        this.serverWait.startServerAvailabilityPolling({ operation, onServerAvailable }, { pausesFirst: troubles > 0 });
        return;
      }
      // A later start without a new provider then gives MISSING_TOKEN_PROVIDER instead of
      // repeating the failed login.
      providers.delete(authorizationKey);
      const authorizationError = isInvalidCredentialsFailure(error) ? 'INVALID_CREDENTIALS' : 'UNKNOWN';
      model.send({ type: 'AUTHORIZATION_FAILED', authorizationError });
      return;
    }
    // Listeners of the collection run within each of these steps, and may overtake the operation.
    if (operation.isCurrent) tokens.setRegularToken(regular);
    if (operation.isCurrent) tokens.activateRegularToken(authorizationKey);
    // Sent last, so that the model reports success when the collection already holds the token.
    if (operation.isCurrent)
      model.send({ type: 'AUTHORIZATION_SUCCESS', activeAuthorizationKey: authorizationKey, regular });
  }
}
