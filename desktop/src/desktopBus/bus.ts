import { existsSync } from 'node:fs';
import { join } from 'node:path';

import type { interface as busInterface, MessageBus, Variant } from 'dbus-next';

export interface BusObject {
  destination: string;
  path: string;
  interface: string;
}

/** An object of our own that others on the bus may ask and call. */
export interface PublishedObject {
  path: string;
  interface: string;
  properties: Record<string, { signature: string; read(): unknown }>;
  /** A method with several results gives them as a list. */
  methods: Record<string, { takes?: string; gives?: string; run(...values: never[]): unknown }>;
  /** Name and signature of what `emit` may send. */
  signals: Record<string, string>;
}

export const BUS_ITSELF: BusObject = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

/** One message bus of the desktop. */
export interface DesktopBus {
  /** `signature` describes the values, letter by letter as D-Bus does. */
  call(object: BusObject, member: string, signature?: string, ...values: unknown[]): Promise<unknown[]>;
  /** Signals of that object alone, whoever else sends one by that name. */
  listen(object: BusObject, member: string, listener: (...values: unknown[]) => void): Promise<void>;
  publish(object: PublishedObject): { emit(signal: string, ...values: unknown[]): void };
  claimName(name: string): Promise<void>;
  /** A value that says what type it is, as some messages want it. */
  variant(signature: string, value: unknown): Variant;
  close(): void;
}

/** Where the bus of the user's session listens, if there is one. */
export function findSessionBus(environment: NodeJS.ProcessEnv): string | undefined {
  const { DBUS_SESSION_BUS_ADDRESS: address, XDG_RUNTIME_DIR: folder } = environment;
  if (address) return address;
  return folder && existsSync(join(folder, 'bus')) ? `unix:path=${join(folder, 'bus')}` : undefined;
}

/** Undefined when nobody answers. `busAddress` is that of a session bus; without it the system's bus is meant. */
export async function connectToBus(warn: (text: string) => void, busAddress?: string): Promise<DesktopBus | undefined> {
  // The library takes long to load, so it is left alone until a bus is needed.
  const { default: dbus } = await import('dbus-next');
  let bus: MessageBus;
  try {
    bus = busAddress === undefined ? dbus.systemBus() : dbus.sessionBus({ busAddress });
    await new Promise<void>((resolve, reject) => {
      bus.on('connect', resolve);
      bus.on('error', reject);
    });
  } catch (error) {
    warn(`No ${busAddress === undefined ? 'system' : 'session'} bus: ${String(error)}`);
    return undefined;
  }

  const call: DesktopBus['call'] = async (object, member, signature = '', ...body) => {
    const { destination, path, interface: name } = object;
    const message = new dbus.Message({ destination, path, interface: name, member, signature, body });
    return (await bus.call(message))?.body ?? [];
  };

  return {
    call,

    async listen({ destination, path, interface: name }, member, listener) {
      // Signals carry the sender's number, not its name; the bus itself keeps strangers out by the rule.
      bus.on('message', (message) => {
        if (message.type !== dbus.MessageType.SIGNAL || message.member !== member) return;
        if (message.path !== path || message.interface !== name) return;
        // Whoever waits for an answer that came just before it deals with that first.
        setImmediate(() => listener(...(message.body as unknown[])));
      });
      const rule = `type='signal',sender='${destination}',path='${path}',interface='${name}',member='${member}'`;
      await call(BUS_ITSELF, 'AddMatch', 's', rule);
    },

    publish(object) {
      const { path, interface: name, signals } = object;
      bus.export(path, createInterface(dbus.interface.Interface, object));
      return {
        emit: (signal, ...body) => bus.send(dbus.Message.newSignal(path, name, signal, signals[signal] ?? '', body)),
      };
    },

    async claimName(name) {
      await bus.requestName(name, 0);
    },

    variant: (signature, value) => new dbus.Variant(signature, value),
    close: () => bus.disconnect(),
  };
}

/** The library wants a class; ours are described as data. */
function createInterface(
  Interface: typeof busInterface.Interface,
  { interface: name, properties, methods, signals }: PublishedObject,
): busInterface.Interface {
  class Published extends Interface {}
  const members = Published.prototype as unknown as Record<string, unknown>;
  for (const [key, { read }] of Object.entries(properties)) Object.defineProperty(members, key, { get: read });
  for (const [key, { run }] of Object.entries(methods)) members[key] = run;
  for (const key of Object.keys(signals)) members[key] = () => {};
  Published.configureMembers({
    properties: Object.fromEntries(
      Object.entries(properties).map(([key, { signature }]) => [key, { signature, access: 'read' as const }]),
    ),
    methods: Object.fromEntries(
      Object.entries(methods).map(([key, { takes = '', gives = '' }]) => [
        key,
        { inSignature: takes, outSignature: gives },
      ]),
    ),
    signals: Object.fromEntries(Object.entries(signals).map(([key, signature]) => [key, { signature }])),
  });
  return new Published(name);
}
