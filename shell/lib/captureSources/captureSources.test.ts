/*
 * Sends requests for capture sources to the handler on a fake platform, as the window's page would
 * send them. `open` sets up one client with three sources and returns a function that reduces the
 * reply to names.
 */
import { FakePlatform } from '@pelora/desktop/fake';
import { expect, test } from 'vitest';

import { createTrustedIpc } from '../createTrustedIpc';
import { defineCaptureSources } from './defineCaptureSources';

const picture = 'data:image/png;base64,AA==';
/**
 * Zero by zero says that no picture is wanted, so sources without one stay in the list on Linux.
 */
const NONE = { width: 0, height: 0 };

function open({ isLinux = true, title = 'Client v1' } = {}) {
  const platform = new FakePlatform();
  const window = platform.createWindow({ title, width: 1, height: 1, page: {} });
  // A warning from the channel would fail the test.
  const ipc = createTrustedIpc(platform.messages, window, { warn: expect.unreachable });
  defineCaptureSources({ platform, window, ipc, osInfo: { isLinux } });
  platform.captureSources = [
    { id: '1', name: 'Screen', thumbnailDataURL: picture },
    { id: '2', name: 'Client v1', thumbnailDataURL: picture },
    { id: '3', name: 'Gone', thumbnailDataURL: '' },
  ];
  return async (options: unknown) => {
    const sender = { page: window.page, isMainFrame: true };
    const sources = await platform.messages.request(sender, 'sources-requested', options);
    return (sources as { name: string }[]).map(({ name }) => name);
  };
}

// The second source bears the default window title and drops out unless the title is empty. The
// third has no picture, which matters only on Linux.
test.each([
  ['on Linux, without those that give no picture', {}, undefined, ['Screen']],
  ['on Linux under high load, when no picture is wanted', {}, NONE, ['Screen', 'Gone']],
  ['elsewhere', { isLinux: false }, undefined, ['Screen', 'Gone']],
  ['of a client without a title', { isLinux: false, title: '' }, undefined, ['Screen', 'Client v1', 'Gone']],
])('lists what can be shared %s', async (_name, setup, thumbnailSize, expected) => {
  expect(await open(setup)({ types: ['screen', 'window'], thumbnailSize })).toEqual(expected);
});

// In turn: no options, a string in place of the list, an unknown type, and a size whose width is
// text.
test.each([undefined, { types: 'screen' }, { types: ['camera'] }, { types: [], thumbnailSize: { width: '1' } }])(
  'refuses %o',
  async (options) => {
    await expect(open()(options)).rejects.toThrow('Invalid options');
  },
);
