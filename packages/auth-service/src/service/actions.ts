import type { AbortableRequest } from '@pelora/async';
import type { DebugLogger } from '@pelora/features';
import { AsyncExecutableAction } from '@pelora/framework';
import { runInAction } from 'mobx';

import type { AuthorizationActionResult } from '../contracts';
import type { AuthorizationOperationService } from '../flows/AuthorizationOperationService';
import { createAuthorizationLogger } from '../log';
import type { ProcessStateGuard, ProfileWish, Verdict } from './guards';

type ActionContext = { services: { authorizationOperationService: AuthorizationOperationService } };

type Definition<Parameters> = {
  name: string;
  guard: { check(parameters: Parameters): Verdict };
  perform(
    service: AuthorizationOperationService,
    parameters: Parameters,
  ): AuthorizationActionResult | Promise<AuthorizationActionResult>;
};

/** A wish that its guard admits and the operation service carries out. `cancel` stops nothing; newer wishes do. */
export class AuthorizationAction<Parameters> extends AsyncExecutableAction<
  ActionContext,
  Parameters,
  AuthorizationActionResult
> {
  readonly #log;

  constructor(
    context: ActionContext,
    private readonly definition: Definition<Parameters>,
  ) {
    super(context);
    this.#log = createAuthorizationLogger(definition.name);
  }

  override canExecute(parameters: Parameters): boolean {
    const verdict = this.definition.guard.check(parameters);
    this.#log('validate', verdict);
    return verdict.allowed;
  }

  protected run(parameters: Parameters): AbortableRequest<AuthorizationActionResult> {
    this.#log('executeCommand');
    // One action up to the first request: the way back to `authorized` leads through `ready`, and nobody shall see it.
    const promise = runInAction(async () =>
      this.definition.perform(this.services.authorizationOperationService, parameters),
    );
    return { promise, abort: () => {} };
  }
}

type TokenWish = ProfileWish & { signal: AbortSignal };

const logTokenRequest = createAuthorizationLogger('RequestProfileAccessToken');

/** A failed refresh holds its request, token and all, so it goes to the logger that takes secrets out by name. */
const sanitizingDebug: DebugLogger = Object.assign(
  (message: unknown, ...values: unknown[]) => logTokenRequest(message, ...values),
  {
    resolveDebugByMessage:
      (message: string) =>
      (...values: unknown[]) =>
        logTokenRequest(message, ...values),
  },
);

export class RequestProfileAccessToken extends AsyncExecutableAction<
  ActionContext & { guards: { processStateGuard: ProcessStateGuard } },
  TokenWish,
  string | undefined
> {
  protected override get debug(): DebugLogger {
    return sanitizingDebug;
  }

  override canExecute({ signal }: TokenWish): boolean {
    return signal instanceof AbortSignal && this.guards.processStateGuard.check().allowed;
  }

  override cancel(): void {
    this.services.authorizationOperationService.cancelTokenRequests();
  }

  protected run({ authorizationKey, signal }: TokenWish): AbortableRequest<string | undefined> {
    return this.services.authorizationOperationService.requestProfileAccessToken(authorizationKey, signal);
  }
}
