/*
 * Mounts small views in a real page to check where they get their stores from and when the render
 * guards let them through. The views print plain text, so one comparison of textContent covers
 * both what is shown and what is not.
 */
import { mount } from '@pelora/clients-ui/testing';
import { observable, runInAction } from 'mobx';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';

import { createNavigationStore, type NavigationStore } from '../../navigation';
import { createRenderGuards } from './renderGuards';
import { selectStoreNavigation } from './storeMap';
import { StoresProvider } from './StoresProvider';
import { defineContainer, withStores } from './withStores';

/**
 * Makes a store that can be recognized by its active route.
 */
function storeAt(id: string) {
  const store = createNavigationStore();
  store.activateRoute(id);
  return store;
}

/**
 * The brackets keep the outputs of neighbouring views apart.
 */
const Where = ({ navigationStore }: { navigationStore: NavigationStore }) => <>[{navigationStore.activeRoute?.id}]</>;
const ById = withStores('navigationStore')(Where);

test('a view gets the nearest store; its own property wins over an id, but not over a selector', () => {
  // Resolves its store through a selector, while ById above goes by the id.
  const Container = defineContainer({
    createContainer: () => Where,
    resolveStoresToContainer: (select: typeof selectStoreNavigation) => (stores) => ({
      navigationStore: select(stores),
    }),
  })(undefined, selectStoreNavigation);
  const own = storeAt('streams');

  const { container } = mount(
    <>
      <ById navigationStore={own} />
      <StoresProvider stores={{ navigationStore: storeAt('contacts') }}>
        <StoresProvider stores={{}}>
          <ById />
        </StoresProvider>
        <StoresProvider stores={{ navigationStore: storeAt('settings') }}>
          <Container navigationStore={own} />
        </StoresProvider>
      </StoresProvider>
    </>,
  );
  // The first view has no provider and takes its own property. The second looks through the empty
  // provider to 'contacts'. The third has `own` as well, but its selector finds 'settings', the
  // nearest store.
  expect(container.textContent).toBe('[streams][contacts][settings]');
});

test('a store that nobody offers is named', async () => {
  // With no error boundary around the view, React hands the render error to this callback, which
  // resolves the promise with it.
  const error = await new Promise((onUncaughtError) => {
    createRoot(document.createElement('div'), { onUncaughtError }).render(<ById />);
  });
  expect(error).toHaveProperty('message', "Store 'navigationStore' is not available in StoresProvider");
});

test('each guard shows its view only while its own condition holds', () => {
  // Setup mode is on but nothing is loaded, so the empty text expected first shows that one of the
  // two conditions is not enough.
  const state = observable({ regular: false, user: false, session: false, isInitialSetupMode: true, isLoaded: false });
  const guards = createRenderGuards({
    hasAvailableRegularAuth: () => state.regular,
    hasAnyAuthForUserServer: () => state.user,
    hasReserveAuthForSessionServer: () => state.session,
    appSettingsState: state,
    appState: state,
  });
  // Each view prints the name of its own guard.
  const views = Object.entries(guards).map(([name, guard]) => {
    const Guarded = guard(({ text }: { text: string }) => text);
    return <Guarded key={name} text={name} />;
  });
  const { container } = mount(views);
  const shownAfter = (change: Partial<typeof state>) => {
    // runInAction applies all the changes before observers react, and flushSync has React update
    // the page before the text is read.
    flushSync(() => runInAction(() => Object.assign(state, change)));
    return container.textContent;
  };

  expect(container.textContent).toBe('');
  expect(shownAfter({ isLoaded: true })).toBe('withInitialSetupGuard');
  expect(shownAfter({ isInitialSetupMode: false, regular: true })).toBe('withRegularAuthGuard');
  expect(shownAfter({ regular: false, user: true })).toBe('withUserCallGuard');
  expect(shownAfter({ user: false, session: true })).toBe('withSessionCallGuard');
});
