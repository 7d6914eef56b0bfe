import { loadFonts } from '@pelora/clients-ui/testing';
import { startOwnServer, type OwnServer } from '@pelora/practice-server/page';
import { startDesktopPage } from '@pelora/sdk';
import type { ShellApi } from '@pelora/shell-bridge';
import { noop } from '@pelora/utils';
import type { ReactNode } from 'react';
import { expect, onTestFinished } from 'vitest';
import { page } from 'vitest/browser';

import { composeRoot, type Root, type RootInputs } from '../root';
import { createTestShell, TEST_VERSION, type TestShell } from './createTestShell';
import { emptyStorage } from './emptyStorage';
import { storeAccount, waitUntilSignedIn, type PracticeLogin } from './signIn';
import { watchProblems } from './watchProblems';

export interface TestPageOptions {
  /** Starts in the workspace with a stored profile of that account, and waits until the server has said who that is. */
  signedInAs?: PracticeLogin;
  /** What an earlier run has stored, by the name of each store: `{ appSettingsStore: { themeMode: 'light' } }`. */
  stored?: Record<string, unknown> | ((server: OwnServer) => Record<string, unknown>);
  /** Begins with the tour. Without it the user has run this version before, unless `stored` names another. */
  isFirstStart?: boolean;
  /** What the shell gives or answers in this test. */
  shellApi?: Partial<ShellApi>;
  /** Takes the place of a reload after a screen has failed. */
  startAnew?: RootInputs['startAnew'];
}

export interface TestPage {
  root: Root;
  shell: TestShell;
  /** No other test uses it. */
  server: OwnServer;
  /** Draws one screen inside the root's providers, or else the whole page. */
  show(element?: ReactNode): void;
  /** Ends the application in order and starts it again on what it has stored. */
  restart(): Promise<TestPage>;
}

/** For `stored`: an installation whose first run is over. */
export const IN_WORKSPACE = {
  appSettingsStore: { mode: 'WORKSPACE' },
  userConnectionSettingsStore: { displayName: 'Gus Guest' },
};

/**
 * Runs the real kernel and the real root on emptied storage, in a window of 1280 x 800: another size is to be set
 * afterwards. At the test's end it shuts down, and fails the test unless that was completed with nothing unhandled and no
 * text missing.
 */
export async function startTestPage(options: TestPageOptions = {}): Promise<TestPage> {
  const { signedInAs, stored = {}, isFirstStart, shellApi, startAnew = async () => {} } = options;
  const [server] = await Promise.all([startOwnServer(), emptyStorage(), page.viewport(1280, 800), loadFonts()]);
  localStorage.setItem('cacheVersion', '14');
  const given = typeof stored === 'function' ? stored(server) : stored;
  for (const [name, snapshot] of Object.entries(signedInAs ? storeAccount(given, server, signedInAs) : given)) {
    localStorage.setItem(`14:${name}`, JSON.stringify(snapshot));
  }

  const stopWatching = watchProblems();
  let end = async () => {};
  onTestFinished(async () => {
    await end().finally(() => expect(stopWatching()).toEqual([]));
  });

  async function start(): Promise<TestPage> {
    const shell = createTestShell({ assumedLastVersion: isFirstStart ? undefined : TEST_VERSION, ...shellApi });
    const root = await startRoot(shell.api, startAnew);
    end = () => endRoot(root, shell);
    const restart = async () => {
      await end();
      return start();
    };
    return { root, shell, server, show: root.show, restart };
  }
  const testPage = await start();
  if (signedInAs) {
    await waitUntilSignedIn(testPage.root);
    // That dialog would cover the page of every moderator who is first in a room.
    await testPage.root.notificator.inviteOrAddParticipants.autoOpenWindows.autoShow.deactivate();
  }
  return testPage;
}

function startRoot(shellApi: ShellApi, startAnew: RootInputs['startAnew']): Promise<Root> {
  // The loggers look for it there.
  globalThis.shellApi = shellApi;
  const container = document.body.appendChild(Object.assign(document.createElement('div'), { id: 'root' }));
  return new Promise((resolve, reject) => {
    const { applicationPage } = startDesktopPage({
      shellApi,
      loadMainModule: (page) => {
        try {
          resolve(composeRoot({ page, shellApi, container, hideInitialLoader: noop, startAnew }));
        } catch (error) {
          reject(error);
        }
      },
    });
    applicationPage.lifecycle.own(() => {
      container.remove();
      reject(new Error('The application ended before its root was made'));
    });
  });
}

async function endRoot({ applicationPage, unloadOrchestrator }: Root, shell: TestShell): Promise<void> {
  unloadOrchestrator.offAll();
  const { status, errors } = await applicationPage.shutdown();
  globalThis.shellApi = undefined;
  expect({ status, errors }).toEqual({ status: 'completed', errors: [] });
  expect(shell.logText().match(/\[Intl\].*/g)).toBeNull();
}
