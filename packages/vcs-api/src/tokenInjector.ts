import { has401Error } from '@pelora/fetch-json';

/** The page's tokens, as far as requests need them. */
export type ActiveTokens = {
  /** The token that the given server takes now. */
  getActiveAccessToken(serverUrl: string): string | undefined;
  /** Told of each token with which the server has refused a request. */
  handleRefusedToken?(token: string): void;
};

/** The members of a table of operations as plain functions. */
export type Injected<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (...values: infer Values) => infer Answer
    ? (...values: Values) => Answer
    : Operations[Name];
};

/** Fills the token into calls that name a server and no token, anew for each call. */
export class TokenInjector {
  constructor(private readonly tokenCollection: ActiveTokens) {}

  injectToken<Values extends unknown[], Answer>(
    operation: (...values: Values) => Answer,
  ): (...values: Values) => Answer {
    return (...values) => {
      const [call, ...rest] = values;
      const token = this.#findToken(call);
      if (token === undefined) return operation(...values);
      return this.#reportRefusal(operation(...([{ ...(call as object), token }, ...rest] as Values)), token);
    };
  }

  /** A copy of `namespace` in which the named functions get their token. */
  wrapNamespaceWithInjectToken<Namespace extends object>(
    namespace: Namespace,
    names: readonly (keyof Namespace)[] = Object.keys(namespace) as (keyof Namespace)[],
  ): Injected<Namespace> {
    const functions = names.flatMap((name) => {
      const member = namespace[name];
      return typeof member === 'function' ? [[name, this.injectToken(member as () => unknown)]] : [];
    });
    return { ...namespace, ...Object.fromEntries(functions) } as Injected<Namespace>;
  }

  #findToken(call: unknown): string | undefined {
    if (typeof call !== 'object' || call === null || Array.isArray(call)) return undefined;
    const { serverUrl, token } = call as { serverUrl?: unknown; token?: unknown };
    if (token !== undefined || typeof serverUrl !== 'string') return undefined;
    return this.tokenCollection.getActiveAccessToken(serverUrl);
  }

  /** The same answer. Whoever sent the request hears of the refusal all the same. */
  #reportRefusal<Answer>(answer: Answer, token: string): Answer {
    const report = (error: unknown) => {
      if (has401Error(error)) this.tokenCollection.handleRefusedToken?.(token);
      throw error;
    };
    if (answer instanceof Promise) return answer.catch(report) as Answer;
    const { promise } = (answer ?? {}) as { promise?: unknown };
    return promise instanceof Promise ? { ...answer, promise: promise.catch(report) } : answer;
  }
}
