type Address = { get(): string | undefined };

const isPlainRecord = (value: unknown): value is Record<string, unknown> => {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === null || prototype === Object.prototype;
};

/**
 * The server's operations with the address of the current server filled in. A `serverUrl` given by the caller is replaced:
 * whoever means another server takes it from `atServerUrl`.
 */
export type ServerApiBinding<Api extends object> = WithoutServerUrl<Api> & {
  setServerUrl(url: string): void;
  getServerUrl(): string;
  /** The same operations at another server, whatever the current one is. */
  atServerUrl(url: string): WithoutServerUrl<Api> & { getServerUrl(): string };
};

type WithoutServerUrl<Api> = {
  [Name in keyof Api]: Api[Name] extends (parameters: infer Parameters, ...rest: infer Rest) => infer Result
    ? Parameters extends { serverUrl: unknown }
      ? (parameters: DistributiveOmit<Parameters, 'serverUrl'> & { serverUrl?: string }, ...rest: Rest) => Result
      : Api[Name]
    : Api[Name] extends abstract new (...parameters: never) => unknown
      ? Api[Name]
      : Api[Name] extends object
        ? WithoutServerUrl<Api[Name]>
        : Api[Name];
};
type DistributiveOmit<Value, Name extends PropertyKey> = Value extends unknown ? Omit<Value, Name> : never;

export function createServerApiBinding<Api extends object>(serverApi: Api, isOpen: () => boolean) {
  let boundUrl: string | undefined;
  const guard =
    <Parameters extends unknown[], Result>(run: (...parameters: Parameters) => Result) =>
    (...parameters: Parameters): Result => {
      if (!isOpen()) throw new Error('Application SDK binding is closed');
      return run(...parameters);
    };
  const requireUrl = (address: Address, property?: string) => {
    const url = address.get();
    if (url) return url;
    const where = property === undefined ? '' : ` Property: ${property}.`;
    throw new Error(`serverUrl is not set. Call setServerUrl(serverUrl) before request.${where}`);
  };
  const createView = (address: Address, operations: object) =>
    wrapObject(serverApi, { ...operations, getServerUrl: guard(() => requireUrl(address)) }, (method, name, target) => {
      const request = guard((first: unknown, ...rest: unknown[]) => {
        // What takes anything else asks no server, such as a test of an error.
        const parameters = isPlainRecord(first) ? { ...first, serverUrl: requireUrl(address, name) } : first;
        return method.call(target, parameters, ...rest);
      });
      // Only calls are changed: a class among the operations is still one.
      return new Proxy(method, { apply: (_method, _receiver, parameters: [unknown]) => request(...parameters) });
    });

  return createView(
    { get: () => boundUrl },
    {
      setServerUrl: guard((url: string) => {
        boundUrl = url;
      }),
      atServerUrl: guard((url: string) => createView({ get: () => url }, {})),
    },
  ) as ServerApiBinding<Api>;
}

type Method = (...parameters: unknown[]) => unknown;
type WrapMethod = (method: Method, name: string, target: object) => Method;

/** A live view of `root`, at any depth, with other functions in place of its own. */
function wrapObject(root: object, extras: Record<string, unknown>, wrapMethod: WrapMethod): object {
  const views = new WeakMap<object, object>();
  const wrap = (value: unknown, name: string, target: object): unknown => {
    if (typeof value === 'function') return wrapMethod(value as Method, name, target);
    return typeof value === 'object' && value !== null ? viewOf(value) : value;
  };
  const viewOf = (target: object, own: Record<string, unknown> = {}): object => {
    const known = views.get(target);
    if (known) return known;
    // An empty object stands in as the proxy's target: a frozen one would forbid other values than its own.
    const view = new Proxy<object>(
      {},
      {
        get: (_, name) => {
          if (typeof name === 'string' && Object.hasOwn(own, name)) return own[name];
          return wrap(Reflect.get(target, name, target), String(name), target);
        },
        set: (_, name, value) => Reflect.set(target, name, value, target),
        has: (_, name) => Reflect.has(target, name),
        deleteProperty: (_, name) => Reflect.deleteProperty(target, name),
        ownKeys: () => Reflect.ownKeys(target),
        getPrototypeOf: () => Reflect.getPrototypeOf(target),
        getOwnPropertyDescriptor: (_, name) => {
          const descriptor = Reflect.getOwnPropertyDescriptor(target, name);
          if (!descriptor) return undefined;
          const read = () => wrap(Reflect.get(target, name, target), String(name), target);
          return { ...descriptor, configurable: true, ...(descriptor.get ? { get: read } : { value: read() }) };
        },
      },
    );
    views.set(target, view);
    return view;
  };
  return viewOf(root, extras);
}
