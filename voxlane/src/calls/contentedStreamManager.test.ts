/*
 * Drives the manager through a real event set and checks both what listeners are told and what
 * state remains.
 */
import { expect, test } from 'vitest';

import { API_EVENT_NAMES, type ApiEvents } from '../bus/apiEvents';
import { EventSet } from '../bus/eventSet';
import { ContentedStreamManager } from './contentedStreamManager';

test('every word of the server on its presentation is passed on, except the end of none', () => {
  const apiEvents = new EventSet<ApiEvents>(API_EVENT_NAMES);
  const manager = new ContentedStreamManager();
  manager.subscribeToApiEvents(apiEvents);
  const told: unknown[] = [];
  manager.on('available', ({ codec }) => told.push(codec));
  manager.on('not-available', () => told.push('none'));
  // Nothing is available at the start, so this first end changes no state and 'none' is not
  // recorded for it.
  apiEvents.trigger('contented-stream:not-available');
  apiEvents.trigger('contented-stream:available', { codec: 'VP8' });
  // A second offer without an end in between has to reach listeners too, because the codec may
  // have changed.
  apiEvents.trigger('contented-stream:available', { codec: 'H264' });
  expect(manager.getStateInfo()).toEqual({ isAvailable: true, codec: 'H264' });
  apiEvents.trigger('contented-stream:not-available');
  // The state is already not available here, so the reset adds no second 'none'.
  manager.reset();
  expect(told).toEqual(['VP8', 'H264', 'none']);
  expect(manager.getStateInfo()).toEqual({ isAvailable: false, codec: undefined });
});
