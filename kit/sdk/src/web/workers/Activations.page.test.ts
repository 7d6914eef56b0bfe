/*
 * Runs two pages through the cold import against real locks and a navigation gate, with only the
 * worker's `clients` stubbed. Neither page releases its seal, so `acquireCold` frees the first
 * one's and a plain `recover` the second's.
 */
import { expect, test, vi } from 'vitest';

import { answerRequest, COLD_CAPABILITY, COLD_IMPORT_LOCK } from '../activation/protocol';
import { Activations } from './Activations';
import type { WindowClient } from './scope';

const openPage = (id: string): WindowClient => ({
  id,
  url: `${origin}/`,
  postMessage: (data, ports) =>
    void answerRequest({ data, ports: ports as MessagePort[] }, () => ({ coldCapability: COLD_CAPABILITY })),
  navigate: async () => {},
  focus: async () => {},
});

test('a page that fails in its import and stays open keeps the others out no longer than it tries', async () => {
  const pages = [openPage('first')];
  vi.stubGlobal('clients', {
    get: async (id: string) => pages.find((page) => page.id === id),
    // Lists just the newest page, so `acquireCold` finds the second alone although `get` still
    // finds the first.
    matchAll: async () => pages.slice(-1),
  });
  const activations = new Activations({ scopeURL: `${origin}/`, scriptURL: `${origin}/worker.js`, buildId: '1' });
  const gate = await activations.getGate();
  /** One that doesn't say when it ends. */
  const tryImport = (page: WindowClient, meanwhile = async () => {}) =>
    navigator.locks.request(COLD_IMPORT_LOCK, async () => {
      await activations.acquireCold(page, page.id);
      await meanwhile();
    });

  await tryImport(pages[0]!, async () => {
    // The import lock is still held here, so the owner counts as at work and keeps its seal.
    await activations.recover();
    expect(await gate.readBlocked()).toBe(true);
  });
  // Another that was opened at the same time, and has waited for its turn.
  pages.push(openPage('second'));
  await tryImport(pages[1]!);
  expect(await gate.readRecovery()).toMatchObject({ seal: { ownerClientId: 'second' } });
  // The lock is free now, so the seal goes although its page is open.
  await activations.recover();
  expect(await gate.readBlocked()).toBe(false);
});
