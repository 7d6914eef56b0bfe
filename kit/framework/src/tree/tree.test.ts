/*
 * Exercises the helpers for models on a small tree: a Room with a map of Person entries, a list
 * and a title. The first tests check how data is written, by map sync, setters and keyed lists;
 * the next ones record in `heard` what action, middleware and patch listeners are told, and when.
 * Each test creates its own tree, so no state passes between them. The last one covers properties
 * that hold functions.
 */
import { getSnapshot, types } from 'mobx-state-tree';
import { expect, test, vi } from 'vitest';

import { createFunctionType } from './functionType';
import { keyByField, resolveMapSync } from './mapSync';
import { resolveReplacer, resolveSetter } from './setters';
import { treeEventFilters } from './treeEventFilters';

const Person = types
  .model({ id: types.identifier, name: '', isMuted: false })
  .actions((self) => ({ setName: resolveSetter(self)('name') }));

/**
 * `setName` writes the title here and the name in Person, so an action's name alone doesn't tell
 * which model it changes.
 */
const Room = types
  .model({ title: '', people: types.map(Person), order: types.array(types.string) })
  .actions((self) => ({
    setTitle: resolveSetter(self)('title'),
    setName: resolveSetter(self)('title'),
    assignOrder: resolveSetter(self)('order'),
    replaceOrder: resolveReplacer(self)('order'),
    sync: resolveMapSync(self)('people'),
  }))
  .actions((self) => ({
    // Makes `setName` an inner call, which the middleware test relies on. An unknown id does
    // nothing.
    rename(id: string, name: string) {
      self.people.get(id)?.setName(name);
    },
  }));

test('a map follows a list: entries go, stay with the fields that the list leaves out, and come', () => {
  const room = Room.create({ people: { '1': { id: '1' }, '2': { id: '2', name: 'Bo', isMuted: true } } });
  const bo = room.people.get('2');
  // Entry '1' is missing from the list and gets destroyed. Entry '2' is merged from its snapshot
  // and the item, so `isMuted` stays true. The long id is text because as a number it would round
  // to 9007199254740992.
  room.sync([
    { id: '2', name: 'Bob' },
    { id: '9007199254740993', name: 'Cleo' },
  ]);
  expect(getSnapshot(room.people)).toEqual({
    '2': { id: '2', name: 'Bob', isMuted: true },
    '9007199254740993': { id: '9007199254740993', name: 'Cleo', isMuted: false },
  });
  // `toBe` asks for the same instance: the merged snapshot has the same identifier, so the tree
  // updates the entry instead of replacing it, and references held elsewhere stay alive.
  expect(room.people.get('2')).toBe(bo);
  room.sync([]);
  expect(room.people.size).toBe(0);
});

test('a list that is assigned whole earns a warning, one that is replaced does not', () => {
  // Also keeps the expected warning out of the test output.
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const room = Room.create({});
  room.replaceOrder(['a']);
  expect(warn).not.toHaveBeenCalled();
  // The setter warns but still assigns, as the check of `order` shows.
  room.assignOrder(['b']);
  expect(warn).toHaveBeenCalledOnce();
  expect([...room.order]).toEqual(['b']);
  warn.mockRestore();
});

test('items are keyed by a field, the later one of a pair winning', () => {
  const calls = [
    { number: 7, name: 'old' },
    { number: 7, name: 'new' },
  ];
  // The number 7 becomes the key '7', and the second item overwrites the first under it.
  expect(keyByField(calls, { fieldName: 'number', parser: ({ name }) => name })).toEqual({ '7': 'new' });
});

test('an action listener hears outermost calls only, with the argument itself, and of failed calls nothing', () => {
  const heard: unknown[] = [];
  const Holder = types.model({ room: types.optional(Room, {}) }).actions((self) => ({
    // Sets the title before it may throw, so the listener can prove by 'from load' that it ran
    // after the action's body.
    load(_answer: { fail?: boolean; parse(): void }) {
      self.room.setTitle('from load');
      if (_answer.fail) throw new Error('unreadable');
    },
  }));
  const holder = Holder.create({});
  const { onAction } = treeEventFilters;
  onAction(holder, (answer) => heard.push(['load', answer, holder.room.title]), {
    actionName: 'load',
    isRootPath: true,
    isAttachAfter: true,
  });
  // Hears the direct `setTitle` but not the one inside `load`, which is an inner call.
  onAction(holder, (title) => heard.push(['setTitle', title]), { actionName: 'setTitle', targetPath: '/room' });
  // `setTitle` runs on the room, not on the holder where this listener is attached, so asking for
  // the root path shuts it out.
  onAction(holder, (title) => heard.push(['never', title]), { actionName: 'setTitle', isRootPath: true });

  const answer = { parse() {} };
  holder.load(answer);
  holder.room.setTitle('direct');
  expect(() => holder.load({ ...answer, fail: true })).toThrow('unreadable');
  expect(heard).toEqual([
    ['load', answer, 'from load'],
    ['setTitle', 'direct'],
  ]);
  // `toEqual` above would accept a copy; this demands the very object that was passed, with its
  // `parse` method.
  expect((heard[0] as unknown[])[1]).toBe(answer);
});

test('a middleware listener also hears inner calls, before they run', () => {
  const room = Room.create({ people: { '1': { id: '1', name: 'Ann' } } });
  const heard: unknown[] = [];
  // Reads the name at the moment of the call: 'Ann' next to the argument 'Anna' proves that the
  // change hasn't happened yet.
  const listen = (name: string) => heard.push([name, room.people.get('1')?.name]);
  const stop = treeEventFilters.onMiddleware(room, listen, { actionName: 'setName', type: 'action' });
  room.rename('1', 'Anna');
  // The second rename still takes effect, but nothing is recorded for it.
  stop();
  room.rename('1', 'Joanna');
  expect(heard).toEqual([['Anna', 'Ann']]);
  expect(room.people.get('1')?.name).toBe('Joanna');
});

test('a patch listener hears the paths that match as a whole', () => {
  const room = Room.create({ people: { '1': { id: '1' } } });
  const heard: unknown[] = [];
  const listen = (value: unknown) => heard.push(value);
  treeEventFilters.onPatch(room, listen, { operationName: 'replace', pathRegExp: /^\/people\/\d+\/name$/ });
  treeEventFilters.onPatch(room, listen, { operationName: 'replace', pathRegExp: /^\/people\/(\d+)\/name$/ });
  room.rename('1', 'Ann');
  room.setTitle('x');
  // Both patterns fit /people/1/name and differ just in the capturing group, yet a single 'Ann' is
  // expected, so one listener of the two fires. The change of /title fits neither.
  expect(heard).toEqual(['Ann']);
});

test('a function property calls what it was given and refuses everything else', () => {
  const Button = types.model({ press: createFunctionType() });
  const press = vi.fn(() => 'ignored');
  const button = Button.create({ press });
  // `press` returns 'ignored', and the wrapper drops it while passing both arguments on.
  expect(button.press('a' as never, 'b' as never)).toBeUndefined();
  expect(press).toHaveBeenCalledWith('a', 'b');
  expect(() => Button.create({ press: 'text' as never })).toThrow("'text' doesn't look like a valid function");
});
