/*
 * Checks RouteTable with plain strings as values: which pattern wins, what the params hold, and
 * that clashing patterns throw.
 */
import { expect, test } from 'vitest';

import { RouteTable } from './routeTable';

/**
 * Both patterns of the first table fit "GET /conference/new"; the named one stands first, so
 * insertion order alone would give 'one'.
 */
const table = new RouteTable<string>([
  { 'GET /conference/:number': 'one', 'GET /conference/new': 'new' },
  { '/room/:id/ws/': 'socket' },
]);

test.each([
  ['GET /conference/new', { value: 'new', params: {} }],
  ['GET /conference/a%2Fb', { value: 'one', params: { number: 'a/b' } }],
  ['POST /conference/1', undefined],
  ['/room/7/ws', { value: 'socket', params: { id: '7' } }],
])('%s', (path, found) => {
  expect(table.find(path)).toEqual(found);
});

test('refuses two answers for one path', () => {
  expect(() => new RouteTable([{ 'GET /a/:b': 1 }, { 'GET /a/:c': 2 }])).toThrow('Two answers for GET /a/:c');
});
