import { createCancelableDelay } from '@pelora/async';
import { createDebugLogger } from '@pelora/features';
import { compareStructural, reaction, runInAction } from 'mobx';

import type { SourceController } from './sourceControllers';

type Selection = { server: boolean; key?: string };

type Options = {
  local: SourceController;
  server: SourceController;
  /** Observable. */
  select: () => Selection;
  setSource: (isServer: boolean) => void;
  /** A load has failed. */
  onError: (error: unknown) => void;
  /** A switch has left changes behind that could not be saved. */
  onUnsaved: (error: unknown) => void;
};

/** How long the end of the client waits for a server that doesn't answer, in ms. */
const PAUSE_PATIENCE = 5000;

const debug = createDebugLogger('selectContactsSource');

/** Runs the source that is selected. A switch waits for the last writes of the source before, but never for its load. */
export function selectContactsSource({ local, server, select, setSource, onError, onUnsaved }: Options) {
  let stopWatching: (() => void) | undefined;
  let generation = 0;
  let lastSwitch = Promise.resolve();

  const pauseBoth = () => Promise.all([local.pause(), server.pause()]);

  async function switchTo(selection: Selection) {
    generation += 1;
    const own = generation;
    const lastWrites = pauseBoth().then(
      () => undefined,
      (error: unknown) => ({ error }),
    );
    // At once: those writes have their own copy, and the next user must not see these contacts while one hangs.
    const source = selection.server ? server : local;
    runInAction(() => {
      source.stop();
      setSource(selection.server);
    });
    const unsaved = await lastWrites;
    if (own !== generation) return;
    if (unsaved) onUnsaved(unsaved.error);
    await source.resume().catch((error: unknown) => {
      if (own === generation) onError(error);
    });
  }

  return {
    /** Ends with the first load, whose failure has been reported. */
    resume(): Promise<void> {
      stopWatching ??= reaction(
        select,
        (selection) => {
          lastSwitch = switchTo(selection);
        },
        { fireImmediately: true, equals: compareStructural },
      );
      return lastSwitch;
    },
    /** Never fails: the client has to end all the same. */
    async pause(): Promise<void> {
      stopWatching?.();
      stopWatching = undefined;
      generation += 1;
      const patience = createCancelableDelay(PAUSE_PATIENCE);
      await Promise.race([pauseBoth(), patience])
        .catch((error: unknown) => debug('pause: error', error))
        .finally(() => patience.cancel());
    },
  };
}
