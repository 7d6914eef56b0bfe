import type { ApplicationSdk } from '../application/createApplicationSdk';
import type { Subscribe } from '../application/facade/ports';
import { createMissingPieceError } from '../application/missingPiece';
import { createVisibilitySource, type VisibilitySource } from '../host/createVisibilitySource';
import { createManagedActionOrchestratorsFromDocumentEvents, type KeyboardActionsOrchestrator } from '../keyboard';

/** Tells at once whether the page is seen, and then each change. */
export function createVisibilitySubscription({ state, lifecycle }: ApplicationSdk): Subscribe<boolean> {
  let source: VisibilitySource | undefined;
  const getSource = () => {
    if (!source) {
      const created = createVisibilitySource(document, () => state.phase === 'starting' || state.phase === 'running');
      lifecycle.own(() => created.dispose());
      source = created;
    }
    return source;
  };
  return (listener) => {
    const { subscribe, getState } = getSource();
    const unsubscribe = subscribe(({ isVisible }) => listener(isVisible));
    try {
      listener(getState().isVisible);
    } catch (error) {
      unsubscribe();
      throw error;
    }
    return unsubscribe;
  };
}

/** What the page has to offer beside the kernel, while the application runs. */
export function createBrowserServices({ state, lifecycle }: ApplicationSdk) {
  const isRunning = () => state.phase === 'running' && !state.isSuspended;
  const assertRunning = () => {
    if (!isRunning()) throw new Error('Application SDK is not running');
  };
  let visibility: VisibilitySource | undefined;
  lifecycle.own(() => visibility?.dispose());
  let keyboard: KeyboardActionsOrchestrator | undefined;
  lifecycle.own(() => keyboard?.dispose());

  return Object.freeze({
    initNotify: async (): Promise<never> => {
      assertRunning();
      throw new Error('Managed notification worker is not configured');
    },
    getServiceChannel: (): never => {
      assertRunning();
      throw createMissingPieceError('the room service channel');
    },
    getKeyboardService: (): KeyboardActionsOrchestrator => {
      assertRunning();
      keyboard ??= createManagedActionOrchestratorsFromDocumentEvents({ document, isActive: isRunning });
      return keyboard;
    },
    /** One source for all, until somebody disposes it. */
    getVisibilitySource: (): VisibilitySource => {
      assertRunning();
      if (visibility) return visibility;
      const source = createVisibilitySource(document, isRunning);
      visibility = {
        ...source,
        dispose: () => {
          visibility = undefined;
          source.dispose();
        },
      };
      return visibility;
    },
  });
}
