/** The page's tokens, as far as requests need them. */
export type ActiveTokens = {
  /** The token that the given server takes now. */
  getActiveAccessToken(serverUrl: string): string | undefined;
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
    return (...values) => operation(...(this.#addToken(values) as Values));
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

  #addToken(values: readonly unknown[]): readonly unknown[] {
    const [call, ...rest] = values;
    if (typeof call !== 'object' || call === null || Array.isArray(call)) return values;
    const { serverUrl, token } = call as { serverUrl?: unknown; token?: unknown };
    if (token !== undefined || typeof serverUrl !== 'string') return values;
    const activeToken = this.tokenCollection.getActiveAccessToken(serverUrl);
    return activeToken === undefined ? values : [{ ...call, token: activeToken }, ...rest];
  }
}
