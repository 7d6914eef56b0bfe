import { runInAction } from 'mobx';

import type { ContactsStore } from '../store/ContactsStore';
import { type ContactsEngine, setSyncInProgress } from './engine';
import { type LocalEngineOptions, resolveSynWithLocal } from './resolveSynWithLocal';
import { resolveSyncWithServer, type ServerEngineOptions } from './resolveSyncWithServer';

export interface SourceController {
  /** Loads anew. Fails when that does. */
  resume(): Promise<void>;
  /** Fails when something could not be saved. */
  pause(): Promise<void>;
  /** Empties the store. Only once a pause has begun, or the emptiness would be saved. */
  stop(): void;
}

function defineSource(contactsStore: ContactsStore, createEngine: () => ContactsEngine): SourceController {
  let engine: ContactsEngine | undefined;
  let pausing: Promise<void> | undefined;
  return {
    async resume() {
      engine = createEngine();
      await engine.request();
    },
    async pause() {
      if (engine) {
        pausing = engine.pause().finally(() => {
          pausing = undefined;
        });
        engine = undefined;
        // Nothing can be edited that nobody would save.
        runInAction(() => setSyncInProgress(contactsStore));
      }
      await pausing;
    },
    stop() {
      contactsStore.resetToInitialState();
      setSyncInProgress(contactsStore);
    },
  };
}

export const defineSyncLocalContacts = (options: LocalEngineOptions) =>
  defineSource(options.contactsStore, () => resolveSynWithLocal(options));

export const defineSyncServerContacts = (options: ServerEngineOptions) =>
  defineSource(options.contactsStore, () => resolveSyncWithServer(options));
