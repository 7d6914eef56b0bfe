/*
 * Checks the configuration, builds one `SdkCore` from it and the optional host, and hands out
 * selected parts of that core in frozen groups. Calls go on to the core and its parts, which hold
 * the state; nothing is kept here.
 */
import type { Lifecycle } from '../contracts/lifecycle';
import { assertValidConfiguration, type ApplicationSdkConfig, type ApplicationSdkHost } from './configuration';
import { SdkCore } from './SdkCore';

/** The page's one owner of lifetime. Everything that lives long registers with it and is ended by it. */
export function createApplicationSdk(configuration: ApplicationSdkConfig, host?: ApplicationSdkHost) {
  // Comes first, so a bad configuration throws before a core exists.
  assertValidConfiguration(configuration);
  const { applicationId, variant } = configuration;
  const core = new SdkCore(configuration, host);
  const { bindings, commands, lifecycle, root, storage } = core;
  return {
    root,
    storage: storage?.facade,
    start: core.start,
    shutdown: core.shutdown,
    destroy: core.destroy,
    commands: Object.freeze({ execute: commands.execute, run: commands.run }),
    bindings: Object.freeze({
      effect: bindings.effect,
      bindServerApi: bindings.bindServerApi,
      createStoreReference: bindings.createStoreReference,
      bindStore: bindings.bindStore,
      waitFor: bindings.waitFor,
      whenAlways: bindings.whenAlways,
      reactionGuard: bindings.reactionGuard,
    }),
    services: Object.freeze({ createRequestSignal: core.createRequestSignal }),
    lifecycle: Object.freeze<Lifecycle & Pick<SdkCore, 'suspend'>>({
      suspend: core.suspend,
      onSuspend: core.onSuspend,
      onStart: (callback) => lifecycle.onStart(callback),
      own: (disposer) => lifecycle.own(disposer),
      onShutdown: (callback, options) => lifecycle.onShutdown(callback, options),
      onShutdownSync: (callback) => lifecycle.onShutdownSync(callback),
    }),
    state: Object.freeze({
      applicationId,
      variant,
      // A getter, since a plain property would keep the phase of the moment when this object was
      // made.
      get phase() {
        return core.phase;
      },
      /** Observable. */
      get isSuspended() {
        return lifecycle.isSuspended;
      },
      /** The report of the last shutdown that ended. */
      get lastShutdown() {
        return core.lastShutdown;
      },
    }),
  };
}

/**
 * Derived from the returned object, so a change to the members above also changes what the facade
 * classes can use.
 */
export type ApplicationSdk = ReturnType<typeof createApplicationSdk>;
