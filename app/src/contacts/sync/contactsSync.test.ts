/*
 * Runs a whole sync against a fake server or fake local tables, and checks what is sent, which
 * messages appear and what the store then holds. `start` builds the world of one test: `answers`
 * decides by name how a request or a table replies, and may be altered midway, while `sent`,
 * `shown` and `onScreen` record the effects. A key stands for an account on the server, and
 * `undefined` for the local contacts. The clock is faked, so what waits on a timer stands still
 * until `settle` moves it; a test therefore changes the store or `answers` first, settles, and
 * then looks.
 */
import { createErrorByStatus, createNetworkError } from '@pelora/fetch-json';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

import type { Notificator } from '../../shared';
import { buildContactsExportFile } from '../file/contactsFile';
import { createContactsImporter } from '../file/createContactsImporter';
import { FAVORITES_GROUP_NAME } from '../records/values';
import { type ContactsStore, ContactsStoreModel } from '../store/ContactsStore';
import type { LocalTable } from './localTables';
import type { ContactsServerApi } from './serverPort';
import { startContactsSync } from './startContactsSync';

/**
 * The sync gets this as its `requestInterval`. A failing write is thus tried at 0, 60,000 and
 * 120,000 ms, so `settle(2 * INTERVAL)` covers three tries, not two.
 */
const INTERVAL = 60_000;
/**
 * Even with 0 ms the asynchronous form lets pending promise callbacks run, so `settle()` is enough
 * for a chain of requests that answer at once.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

// The fake clock has to be there before `start` runs: a timer made on the real one would be out of
// reach of `settle`.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The number has a part behind `#`, which is kept when the contact is saved but must not appear in
 * `asked`.
 */
const ANN = { uuid: 'a', name: 'Ann', number: '1#77' };
const FAVORITES = { uuid: 'f', name: FAVORITES_GROUP_NAME, contacts: [{ uuid: 'a' }] };

/** What a request or a table answers, by its name: a value, or else a function that makes the answer. */
type Answers = Record<string, unknown>;

/**
 * A key loads from the server and `undefined` from the tables. `given` replaces the defaults by
 * name, and a name without an answer resolves to `undefined`, which is how a write succeeds unless
 * a test says otherwise. Answers are looked up at each call, so a change to the returned `answers`
 * holds from the next request on.
 */
async function start(key: string | undefined, given: Answers = {}) {
  const answers: Answers = {
    getContactsFromServer: [ANN],
    getGroupsFromServer: [FAVORITES],
    'contacts.readAll': [{ uuid: 'l', name: 'Local', number: '9' }],
    'groups.readAll': [{ ...FAVORITES, contacts: [{ uuid: 'l' }] }],
    ...given,
  };
  const sent: [name: string, values: unknown][] = [];
  const asked: string[][] = [];
  const shown: string[] = [];
  const answer = (name: string) => async (values?: unknown) => {
    // Reads are left out by their names. A write is noted before its answer is made, so a try that
    // fails or is still waiting counts too.
    if (!/get|read/.test(name)) sent.push([name, values]);
    return typeof answers[name] === 'function' ? answers[name]() : answers[name];
  };
  const table = (name: string): LocalTable => ({
    readAll: answer(`${name}.readAll`),
    // Reads first and hands the rows to `change`, so what lands in `sent` is the whole table as it
    // would be stored. When the read fails, nothing is noted. The rows aren't kept either: the
    // next read gives the same answer as before unless the test replaces it.
    replaceAll: async (change) => answer(`${name}.replaceAll`)(change(await answer(`${name}.readAll`)())),
  });
  // `shown` grows with each call of `show`, while this set holds what is still visible. Together
  // they tell a message shown twice from one that was shown once and stayed.
  const onScreen = new Set<string>();
  const message = (name: string) => ({
    show(given?: { unsaved?: string; account?: string }) {
      // For unsaved changes the text is noted with the account's name, so that a test can see
      // whose changes were lost.
      shown.push(given?.unsaved ? `unsaved: ${given.account ?? given.unsaved}` : name);
      onScreen.add(name);
    },
    hide: () => onScreen.delete(name),
  });
  const errors = { contactsError: message('error'), contactsImportFileError: message('bad file'), hideAll() {} };
  const notificator = { contacts: { errors } } as unknown as Notificator;
  const server = {
    contactsAPI: new Proxy({}, { get: (_, name: string) => answer(name) }),
    getStatusesContacts({ numbers }: { numbers: string[] }) {
      asked.push(numbers);
      return { promise: Promise.resolve({ list: numbers.map((number) => ({ number, status: 'dnd' })) }) };
    },
  } as ReturnType<ContactsServerApi['atServerUrl']>;

  // `signInAs` changes nothing but this box, so the sync can learn of another account only by
  // observing `hasServer` or `getKey`.
  const account = observable.box(key);
  const store = ContactsStoreModel.create();
  const sync = startContactsSync({
    contactsStore: store,
    notificator,
    requestInterval: INTERVAL,
    serverApi: { getServerUrl: () => 'conf.example', atServerUrl: () => server },
    tables: { contacts: table('contacts'), groups: table('groups') },
    authorization: { hasServer: () => account.get() !== undefined, getKey: () => account.get() },
    getAccountName: () => `${account.get()}'s profile`,
  });
  // Runs also when an expectation has failed, so a sync with a retry pending isn't left behind.
  onTestFinished(() => void sync.pause());
  // Not awaited, since a load that waits on a timer couldn't end before `settle` moves the clock.
  void sync.resume();
  await settle();
  return {
    store,
    sync,
    answers,
    sent,
    asked,
    shown,
    onScreen,
    names: () => store.allContacts.map(({ name }) => name),
    // Empties `sent`, so each call tells what has come since the last one. A later look at `sent`
    // finds nothing of it either.
    requests: () => sent.splice(0).map(([name]) => name),
    async signInAs(other: string | undefined) {
      runInAction(() => account.set(other));
      await settle();
    },
    async importText(text: string) {
      await createContactsImporter(store, notificator).importFile({ text: async () => text });
      await settle();
    },
  };
}

/**
 * Makes the rejection when the request is made. A promise rejected beforehand would count as
 * unhandled, and could not stand for several tries.
 */
const fail = (failure: unknown) => () => Promise.reject(failure);
/**
 * The time counts from each request, not from the moment at which the answer is set up.
 */
const after = (ms: number, value?: unknown) => () => new Promise((resolve) => setTimeout(resolve, ms, value));

test('a load writes nothing, mends what it can, and asks for each presence once and without the PIN', async () => {
  const { store, sent, asked } = await start('anna', {
    getContactsFromServer: after(10, [ANN, { uuid: 'b', number: 1, email: null }]),
  });
  // `start` has moved the clock by 0 ms and the list needs 10, so the load is still under way.
  expect(store.isSynced).toBe(false);
  await settle(10);
  expect(store.allContacts).toMatchObject([
    { name: '1', number: '1', email: undefined, isFavorite: false },
    { name: 'Ann', status: 'dnd', isFavorite: true },
  ]);
  await settle(INTERVAL);
  // Without its PIN Ann's `1#77` is `1`, the same as the other contact's number, so each round
  // asks for a single number. The second round falls within the interval.
  expect([sent, asked]).toEqual([[], [['1'], ['1']]]);
});

test.each([
  ['the local contacts fail', undefined, { 'contacts.readAll': fail(new Error('broken')) }, ['error']],
  ['the server has a record without a uuid', 'anna', { getContactsFromServer: [ANN, { name: 'x' }] }, ['error']],
  ['the server keeps no contacts', 'anna', { getGroupsFromServer: fail(createErrorByStatus(404)) }, []],
])('when %s, nothing is written over them', async (_, key, answers, messages) => {
  const { store, sent, shown } = await start(key, answers);
  // Where the load has failed, the store doesn't know what is saved. A list made of this contact
  // alone would take the place of all the others, so it must not be sent even after two intervals.
  store.addContact({ name: 'New', number: '5' });
  await settle(2 * INTERVAL);
  expect([store.isFailed, sent, shown]).toEqual([true, [], messages]);
});

test('a contact without a number hides no other, and stays on the server', async () => {
  const numberless = { uuid: 'x', name: 'Bo', number: null };
  const { store, sent, names, shown } = await start('anna', { getContactsFromServer: [numberless, ANN] });
  expect([names(), store.favoriteContactsCount, store.isSynced]).toEqual([['Ann'], 1, true]);
  store.editContact({ uuid: 'a', name: 'Anne' });
  await settle();
  // The record that the store leaves out is in the saved list all the same, unchanged and in its
  // old place, since the edit is applied to the rows as they were read.
  expect(sent).toEqual([['saveContactsToServer', { contacts: [numberless, { ...ANN, name: 'Anne' }] }]]);
  expect(shown).toEqual([]);
});

test('a damaged row of the local contacts hinders nothing, and stays in its table', async () => {
  const damaged = { uuid: 'x', name: 'Without a number' };
  const { store, sent, names, shown } = await start(undefined, {
    'contacts.readAll': [damaged, { uuid: 'l', name: 'Local', number: '9' }],
  });
  expect([names(), store.isSynced]).toEqual([['Local'], true]);
  store.removeContact({ uuid: 'l' });
  await settle();
  // Just the first write is compared, because the removed contact was also a favourite and the
  // groups may be written after it.
  expect([sent[0], shown]).toEqual([['contacts.replaceAll', [damaged]], []]);
});

test('local contacts that the browser has thrown away after a full disk are saved again', async () => {
  const { store, answers, sent } = await start(undefined);
  store.editContact({ uuid: 'l', name: 'Lena' });
  await settle();
  // Opened once more, the database is there again, and empty.
  answers['contacts.readAll'] = async () => {
    // The failing read also sets the next answer, so the table throws once and is empty from then
    // on.
    answers['contacts.readAll'] = [];
    throw new Error('Internal error opening backing store');
  };
  answers['groups.readAll'] = [];
  // After the save the table reads as having a row. If it stayed empty, it would look thrown away
  // again at the next check.
  answers['contacts.replaceAll'] = () => (answers['contacts.readAll'] = [{}]);
  answers['groups.replaceAll'] = () => (answers['groups.readAll'] = [{}]);
  await settle(INTERVAL);
  expect(sent.map(([name]) => name)).toEqual(['contacts.replaceAll', 'contacts.replaceAll', 'groups.replaceAll']);
  // What is restored is the list with the edit to Lena, not the rows as they were first loaded.
  expect(sent[1]).toEqual(sent[0]);
});

test('writes go one at a time, a membership behind its list', async () => {
  const { store, sent, requests } = await start('anna', { saveContactsToServer: after(10) });
  store.addContact({ uuid: 'b', name: 'Bo', number: '2', isFavorite: true });
  store.createNewGroup('Team', { uuid: 't', contacts: [store.getContact('b')!, { uuid: 'gone' }] });
  // One millisecond before the list is saved, the two writes behind it have to be waiting still:
  // both name Bo, whom the server doesn't have yet.
  await settle(9);
  expect([requests(), store.isSynced]).toEqual([['saveContactsToServer'], false]);
  await settle(1);
  // The member `gone` isn't in the store, so the group is sent without it.
  expect(sent.splice(0)).toEqual([
    ['addContactsToGroup', { groupId: 'f', contacts: [{ uuid: 'b' }] }],
    ['createGroupOnServer', { group: { uuid: 't', name: 'Team', contacts: [{ uuid: 'b' }] } }],
  ]);

  // Ann is a favourite already, so this sends nothing: four actions make three requests.
  store.editContact({ uuid: 'a', isFavorite: true });
  store.editContact({ uuid: 'b', isFavorite: false });
  store.editGroupById('t', { name: 'Crew', contacts: [ANN] });
  // The edit is sent although its group has gone from the store by then, because the values of a
  // write are taken right after the action and not when its turn comes.
  store.removeGroupById('t');
  await settle();
  expect(requests()).toEqual(['removeContactsFromGroup', 'editGroupOnServer', 'removeGroupOnServer']);
  expect(store.isSynced).toBe(true);
});

test.each([
  ['anna', 'saveContactsToServer', createNetworkError()],
  ['anna', 'saveContactsToServer', createErrorByStatus(401)],
  ['anna', 'saveContactsToServer', createErrorByStatus(502, { status: 502 })],
  ['anna', 'saveContactsToServer', createErrorByStatus(404, { status: 404 })],
  [undefined, 'contacts.replaceAll', new Error('disk full')],
])('a write of %s that fails for now is told once, kept, and tried until it holds: %s %o', async (key, name, error) => {
  const { store, answers, shown, onScreen, names, requests } = await start(key, { [name]: fail(error) });
  // Being a favourite adds a second write, which waits behind the list for as long as that fails.
  store.addContact({ name: 'Bo', number: '2', isFavorite: true });
  await settle(2 * INTERVAL);
  // Three tries, at 0, 60,000 and 120,000 ms, but one message: `onFailure` is called for the first
  // failure and then not again until a write has gone through.
  expect([requests(), shown, store.isFailedContacts]).toEqual([[name, name, name], ['error'], true]);
  expect(onScreen.size).toBe(1);
  // Without an entry the request resolves to `undefined`, that is, it succeeds.
  delete answers[name];
  await settle(INTERVAL);
  expect(onScreen.size).toBe(0);
  // The two requests are the fourth try of the list and the membership that waited behind it.
  expect([requests().length, shown, store.isSynced, names().includes('Bo')]).toEqual([2, ['error'], true, true]);
});

test.each([
  ['the list, from a gateway, is tried again', 'getGroupsFromServer', 'Crew'],
  ['the group, which others have deleted, is told', 'editGroupOnServer', undefined],
])('a renamed group: a 404 to %s', async (_, name, expected) => {
  const { store, answers, sent } = await start('anna', {
    getGroupsFromServer: [{ uuid: 't', name: 'Team' }, FAVORITES],
  });
  answers.getGroupsFromServer = [FAVORITES];
  // In the first case this replaces the answer set just above: the queue fails while reading,
  // takes the 404 for a server that is away and keeps the write. In the second the list can be
  // read and the edit itself gets the 404, so the write is dropped and the store is loaded again,
  // without the group.
  answers[name] = fail(createErrorByStatus(404, { status: 404 }));
  store.editGroupById('t', { name: 'Crew', contacts: [] });
  await settle();
  answers.getGroupsFromServer = [FAVORITES];
  await settle(INTERVAL);
  expect(store.getGroupById('t')?.name).toBe(expected);
  // One edit in both cases. In the first the failed try ended at the read, before anything was
  // sent; in the second the refused edit isn't repeated.
  expect(sent.map(([request]) => request)).toEqual(['editGroupOnServer']);
});

test('a favourite that is chosen while a gateway answers for a server that is away is kept, and so are the contacts', async () => {
  const { store, answers, names, requests } = await start('anna', {
    getGroupsFromServer: [{ ...FAVORITES, contacts: [] }],
  });
  // `addContactsToGroup` has no answer of its own. Its key is added so that the loop makes it fail
  // too, and `Object.assign` later puts `undefined`, a success, back.
  const present = { addContactsToGroup: undefined, ...answers };
  for (const name of Object.keys(present)) answers[name] = fail(createErrorByStatus(404, { status: 404 }));
  store.editContact({ uuid: 'a', isFavorite: true });
  await settle();
  // The read of the groups fails before the membership is sent, so there is no request to see, and
  // the contact must not vanish as it would after a refusal.
  expect([names(), requests()]).toEqual([['Ann'], []]);
  Object.assign(answers, present);
  await settle(INTERVAL);
  expect([requests(), store.getContact('a')?.isFavorite]).toEqual([['addContactsToGroup'], true]);
});

test.each([createNetworkError(), createErrorByStatus(503, { status: 503 })])(
  'a load that fails for now is told once, and tried until the contacts are there: %o',
  async (error) => {
    const { store, answers, shown, onScreen, names, requests } = await start('anna', {
      getContactsFromServer: fail(error),
      getGroupsFromServer: [],
    });
    await settle(2 * INTERVAL);
    expect([store.isFailed, shown, onScreen.size, requests()]).toEqual([true, ['error'], 1, []]);
    answers.getContactsFromServer = [ANN];
    await settle(INTERVAL);
    // The server has no favourites, but they are made only by the load that succeeds. While it
    // fails, a missing group can't be told from an unread one.
    expect([names(), store.isSynced, onScreen.size, requests()]).toEqual([['Ann'], true, 0, ['createGroupOnServer']]);
  },
);

test('contacts that a server on its way up has refused come by themselves', async () => {
  const { answers, shown, names } = await start('anna', { getContactsFromServer: fail(createErrorByStatus(404)) });
  answers.getContactsFromServer = [ANN];
  await settle(60_000);
  expect([names(), shown]).toEqual([['Ann'], []]);
});

test("a repeated load that comes back after its account has gone leaves the next one's message alone", async () => {
  const { answers, onScreen, signInAs } = await start('anna', { getContactsFromServer: fail(createNetworkError()) });
  // The second try starts at 60,000 ms and answers at 61,000. By then Ben's load has failed and
  // put up a message of its own, which Anna's late success must not hide.
  answers.getContactsFromServer = after(1000, [ANN]);
  await settle(INTERVAL);
  answers.getContactsFromServer = fail(createNetworkError());
  await signInAs('ben');
  await settle(1000);
  expect(onScreen.size).toBe(1);
});

test('the message about a load that failed goes when another account loads its own', async () => {
  const { answers, onScreen, signInAs } = await start('anna', { getContactsFromServer: fail(createNetworkError()) });
  answers.getContactsFromServer = [ANN];
  await signInAs('ben');
  expect(onScreen.size).toBe(0);
});

test('after a refusal the screen shows what the server holds as soon as that can be read', async () => {
  const { store, answers, names } = await start('anna');
  answers.saveContactsToServer = async () => {
    // The refusal and the loss of the connection come together, so the load that follows the
    // refusal fails as well.
    answers.getContactsFromServer = fail(createNetworkError());
    throw createErrorByStatus(422);
  };
  store.addContact({ name: 'Bo', number: '2' });
  await settle();
  // Neither Bo, whom the server has refused, nor Ann, since it isn't known what the server holds
  // now.
  expect([names(), store.isFailed]).toEqual([[], true]);
  answers.getContactsFromServer = [ANN];
  await settle(INTERVAL);
  expect([names(), store.isSynced]).toEqual([['Ann'], true]);
});

test('after a refusal the screen shows what the server holds', async () => {
  const { store, shown, names, requests } = await start('anna', {
    saveContactsToServer: fail(createErrorByStatus(422)),
  });
  store.addContact({ name: 'Bo', number: '2', isFavorite: true });
  await settle(2 * INTERVAL);
  // The membership in the favourites was queued behind the list. It is dropped with it, for it
  // would name a contact that the server doesn't have.
  expect([requests(), shown, names(), store.isSynced]).toEqual([['saveContactsToServer'], ['error'], ['Ann'], true]);
});

test('missing favourites are made, and not again and again when the server refuses them', async () => {
  const { store, requests } = await start('ben', {
    getGroupsFromServer: [],
    createGroupOnServer: fail(createErrorByStatus(403)),
  });
  await settle(2 * INTERVAL);
  // The load after the refusal finds the favourites missing once more. Making them at each load
  // would go round without end, so one try has to do, and the store counts as synced without them.
  expect([requests(), store.isSynced]).toEqual([['createGroupOnServer'], true]);
});

test('what is unsaved at a change of account is dropped with a message, and never reaches the next one', async () => {
  const { store, answers, shown, names, requests, signInAs } = await start('anna', { saveContactsToServer: after(10) });
  store.addContact({ name: 'Bo', number: '2', isFavorite: true });
  await settle();
  answers.getContactsFromServer = [{ uuid: 'z', name: 'Zed', number: '3' }];
  await signInAs('ben');
  // Ben's list would answer at once, but his load waits until Anna's save has ended; until then
  // the store is empty.
  expect([names(), store.isSynced]).toEqual([[], false]);
  await settle(2 * INTERVAL);
  const told = ["unsaved: anna's profile"];
  // The save was already on its way and ends for Anna. The membership behind it is what stays
  // unsaved: `canSend` is asked before each write, and the account is no longer the one it was
  // made for.
  expect([requests(), shown, names(), store.isSynced]).toEqual([['saveContactsToServer'], told, ['Zed'], true]);

  await signInAs(undefined);
  expect([requests(), store.favoriteContacts.map(({ name }) => name), store.source]).toEqual([[], ['Local'], 'LOCAL']);
});

test('an account that changes while a save reads the list gets nothing of it', async () => {
  const { store, answers, shown, requests, signInAs } = await start('anna');
  // A save reads the list before it sends. The account changes within these 10 ms, so it is the
  // second `canSend`, the one after the read, that holds the write back.
  answers.getContactsFromServer = after(10, [ANN]);
  store.addContact({ name: 'Bo', number: '2' });
  await signInAs('ben');
  await settle(INTERVAL);
  expect([requests(), shown]).toEqual([[], ["unsaved: anna's profile"]]);
});

const UNREADABLE = { uuid: 'x', name: 'Without a number' };
const MAY = { uuid: 'm', name: 'May', number: '3' };
const BO = { uuid: 'b', name: 'Bo', number: '2' };

describe.each([
  ['an account', 'anna', 'getContactsFromServer', 'saveContactsToServer'],
  ['the local contacts', undefined, 'contacts.readAll', 'contacts.replaceAll'],
])('when another client of %s has changed', (_, key, read, save) => {
  /** What a save writes at its second try, when `present` has taken the place of Ann's record. */
  async function saveOver(present: unknown[], edit: (store: ContactsStore) => void) {
    // Ann is in the list at the load, and the first try fails, so the edit is still waiting when
    // `present` takes over.
    const { store, answers, sent } = await start(key, { [read]: [ANN], [save]: fail(createNetworkError()) });
    edit(store);
    await settle();
    answers[save] = undefined;
    answers[read] = present;
    await settle(INTERVAL);
    // The last one, because the failed first try is in `sent` too. The server gets the list inside
    // an object and the table gets the bare rows.
    const [, saved] = sent.findLast(([name]) => name === save)!;
    return key ? (saved as { contacts: unknown }).contacts : saved;
  }

  // Only the fields that differ from what was loaded count as edited. In the last case the number
  // is still `1#77` here, and an empty email equals none, so the other client's `5` and address
  // stay and just the name is taken over. In the first, Ann, whom others have deleted, doesn't
  // come back with Bo's save.
  test.each<[string, unknown[], (store: ContactsStore) => void, unknown[]]>([
    ['who is in the list', [MAY, UNREADABLE], (store) => store.addContact(BO), [MAY, UNREADABLE, BO]],
    ['a contact that is deleted here', [{ ...ANN, name: 'A' }, MAY], (store) => store.removeContact(ANN), [MAY]],
    [
      'other fields of a contact',
      [{ ...ANN, number: 5, email: 'ann@example.org' }],
      (store) => store.editContact({ ...ANN, name: 'Anna', email: '' }),
      [{ ...ANN, name: 'Anna', number: 5, email: 'ann@example.org' }],
    ],
  ])('%s, a save that is tried again leaves that', async (__, present, edit, saved) => {
    expect(await saveOver(present, edit)).toEqual(saved);
  });

  test('a contact that is edited here, by deleting it, the edit brings it back', async () => {
    const edit = (store: ContactsStore) => store.editContact({ uuid: 'a', number: '5' });
    // The whole record returns, not just the number that was edited, and it goes behind those that
    // are there.
    expect(await saveOver([MAY], edit)).toEqual([MAY, { ...ANN, number: '5' }]);
  });
});

test('a form that is saved as it was opened sends nothing, so a contact that was deleted elsewhere stays away', async () => {
  const { store, sent } = await start('anna');
  // The empty email stands for the missing one and Ann is a favourite already, so nothing differs.
  // If this counted as an edit, the save would bring back a contact deleted elsewhere, as in the
  // test above.
  store.editContact({ ...ANN, email: '', isFavorite: true });
  await settle();
  expect(sent).toEqual([]);
});

test('a group that is edited here keeps the name and the members that others have given it', async () => {
  const TEAM = { uuid: 't', name: 'Team', contacts: [{ uuid: 'a' }] };
  const { store, answers, sent } = await start('anna', {
    getContactsFromServer: [ANN, MAY],
    getGroupsFromServer: [TEAM, FAVORITES],
  });
  answers.getGroupsFromServer = [{ ...TEAM, name: 'Crew', contacts: [{ uuid: 'a' }, { uuid: 'new' }] }];
  store.editGroupById('t', { name: 'Team', contacts: [MAY] });
  await settle();
  // Here the name stayed `Team`, so `Crew` is kept. Ann was taken out and May put in, which turns
  // `a, new` into `new, m`.
  expect(sent).toEqual([
    ['editGroupOnServer', { group: { uuid: 't', name: 'Crew', contacts: [{ uuid: 'new' }, { uuid: 'm' }] } }],
  ]);
});

test('a new group that the server has already, since an answer was lost or the same file imported, is edited there', async () => {
  const { store, answers, sent } = await start('anna', { createGroupOnServer: fail(createNetworkError()) });
  store.createNewGroup('Team', { uuid: 't', contacts: [ANN] });
  await settle();
  answers.getGroupsFromServer = [{ uuid: 't', name: 'Team', contacts: [{ uuid: 'm' }] }, FAVORITES];
  await settle(INTERVAL);
  // The member `m` is known to the server alone. The second try finds the group there and adds Ann
  // to it, where creating it again could have lost `m`.
  const group = { uuid: 't', name: 'Team', contacts: [{ uuid: 'm' }, { uuid: 'a' }] };
  expect(sent.at(-1)).toEqual(['editGroupOnServer', { group }]);
});

test('a group that another tab has deleted stays so when a member of it is deleted here', async () => {
  const TEAM = { uuid: 't', name: 'Team', contacts: [{ uuid: 'l' }] };
  const { store, answers, sent } = await start(undefined, { 'groups.readAll': [FAVORITES, TEAM] });
  answers['groups.readAll'] = [FAVORITES];
  store.removeContact({ uuid: 'l' });
  await settle();
  // The deleted contact is in the store's copy of the group, but the change is applied to the rows
  // as they are now, and a group missing from them isn't put back. The favourites name Ann, who
  // isn't among the local contacts, and stay as they were.
  expect(sent.at(-1)).toEqual(['groups.replaceAll', [FAVORITES]]);
});

test('favourites that two tabs have made at once are one group', async () => {
  const other = { ...FAVORITES, contacts: [{ uuid: 'm' }, { uuid: 'l' }] };
  const present: object[] = [];
  // `splice` returns what was there before, so the first read gives an empty table and the later
  // ones give `other`. This tab therefore makes favourites of its own and finds the other tab's
  // when it saves them.
  const readAll = () => present.splice(0, present.length, other);
  const { store, sent } = await start(undefined, { 'groups.readAll': readAll });
  store.editContact({ uuid: 'l', isFavorite: true });
  store.editContact({ uuid: 'l', isFavorite: false });
  await settle();
  const rows = sent.map(([, saved]) => saved);
  // The first write adds no second group and the second changes nothing, as `l` is in the other's
  // group already. The third takes `l` out and leaves `m`.
  expect(rows).toEqual([[other], [other], [{ ...other, contacts: [{ uuid: 'm' }] }]]);
});

test('whoever is no favourite any more leaves also the favourites that another client has made at once', async () => {
  const { store, sent } = await start('anna', {
    getGroupsFromServer: [FAVORITES, { ...FAVORITES, uuid: 'other' }, { uuid: 't', name: 'Team', contacts: [ANN] }],
  });
  store.editContact({ uuid: 'a', isFavorite: false });
  await settle();
  const contacts = [{ uuid: 'a' }];
  // The groups are chosen from what is read just before sending: those with the name of the
  // favourites that hold Ann. The team holds her too and isn't touched.
  expect(sent).toEqual([
    ['removeContactsFromGroup', { groupId: 'f', contacts }],
    ['removeContactsFromGroup', { groupId: 'other', contacts }],
  ]);
});

test.each([
  ['the local contacts', undefined, 'anna', 'contacts.replaceAll', ['contacts.replaceAll', 'groups.replaceAll']],
  ['an account', 'anna', undefined, 'saveContactsToServer', ['saveContactsToServer']],
])('whoever leaves %s during a save and returns loads after it', async (_, key, other, name, writes) => {
  const { store, sent, signInAs } = await start(key, { [name]: after(10) });
  // For the account a favourite would queue a membership behind the save, which the change of
  // account would drop. The local contacts are to write both tables.
  store.addContact({ uuid: 'b', name: 'Bo', number: '2', isFavorite: key === undefined });
  await settle();
  await signInAs(other);
  await signInAs(key);
  // The save has still to end. A load made now could read the list without Bo and show it as
  // synced.
  expect(store.isSynced).toBe(false);
  await settle(10);
  // Sorted, so that the test doesn't depend on which of the two tables is written first.
  expect(sent.map(([request]) => request).toSorted()).toEqual(writes);
  for (const [, values] of sent) expect(JSON.stringify(values)).toContain('"uuid":"b"');
  expect(store.isSynced).toBe(true);
});

test('a load that answers after the account has changed is dropped', async () => {
  const { names, signInAs } = await start('anna', { getContactsFromServer: after(10, [ANN]) });
  await signInAs(undefined);
  await settle(10);
  expect(names()).toEqual(['Local']);
});

test.each([
  ['fails', fail(createNetworkError())],
  ['never answers', after(10 * INTERVAL)],
])('at the end a failed write is tried once more, and the end comes though the server %s', async (_, lastAnswer) => {
  const { store, sync, answers, shown, requests } = await start('anna', {
    saveContactsToServer: fail(createNetworkError()),
  });
  store.removeContact(ANN);
  await settle();
  answers.saveContactsToServer = lastAnswer;
  const ended = vi.fn<() => void>();
  // Awaiting this directly would hang, since the end may depend on time that passes in the
  // `settle` below.
  void sync.pause().then(ended);
  await settle(2 * INTERVAL);
  // Two requests, the failed one and the last try. That one adds no message, and a server that
  // needs ten intervals to answer doesn't hold up an end that has to come within two.
  expect([ended.mock.calls.length, requests().length, shown]).toEqual([1, 2, ['error']]);
});

test('an import sends its groups after the list, and brings back one that was deleted', async () => {
  const source = await start(undefined);
  source.store.createNewGroup('Team', { uuid: 't', contacts: [{ uuid: 'l' }] });
  const { body } = buildContactsExportFile(source.store);

  const { store, answers, requests, importText } = await start('anna');
  await importText(body);
  // The file's contact is new to Anna, so the list goes first. Her favourites exist, so the file's
  // are merged into them by adding a member and not by creating a second group.
  expect(requests()).toEqual(['saveContactsToServer', 'addContactsToGroup', 'createGroupOnServer']);
  expect(store.favoriteGroup?.contactsUUIDList).toEqual(['a', 'l']);
  answers.getGroupsFromServer = [FAVORITES, { uuid: 't', name: 'Team', contacts: [{ uuid: 'l' }] }];
  await importText(body);
  // The contacts and the favourites are as they were and send nothing. The group is on the server
  // by now, so it is edited there.
  expect(requests()).toEqual(['editGroupOnServer']);
  // By another client.
  answers.getGroupsFromServer = [FAVORITES];
  await importText(body);
  // The store has held the group all along; it is its absence from the server's list that turns
  // the edit into a creation.
  expect(requests()).toEqual(['createGroupOnServer']);
  store.removeGroupById('t');
  await settle();
  await importText(body);
  expect(requests()).toEqual(['removeGroupOnServer', 'createGroupOnServer']);
});

const GOOD = { name: 'Bo', number: '2' };

// Apart from the text that isn't JSON, each has a contact that is right or nearly so, and an
// import that took what it could would leave Bo in the list. A file is judged more strictly than a
// server's answer: a number that isn't text or a null email is mended in a load and refused here.
test.each(
  [
    '{"contacts": [',
    { contacts: [GOOD], groups: [], version: '2' },
    { contacts: [GOOD], version: 2 },
    [GOOD, { name: 'No number' }],
    [GOOD, { ...GOOD, number: 2 }],
    [{ ...GOOD, email: null }],
    [{ ...GOOD, status: 'busy' }],
    { contacts: [GOOD], groups: [{ uuid: 'g', name: 'G', contacts: ['a'] }], version: 2 },
    { contacts: [GOOD], groups: [{ uuid: 'f', name: 'In the place of the favourites', contacts: [] }], version: 2 },
  ].map((content) => (typeof content === 'string' ? content : JSON.stringify(content))),
)('a bad file changes nothing: %s', async (text) => {
  const { names, sent, shown, importText } = await start('anna');
  await importText(text);
  expect([names(), sent, shown]).toEqual([['Ann'], [], ['bad file']]);
});

test('a file that is read before the contacts are there changes nothing', async () => {
  const { names, shown, importText } = await start('anna', { getContactsFromServer: after(10, [ANN]) });
  await importText(JSON.stringify([GOOD]));
  // The general message and not the one about a bad file, since the file itself is in order.
  expect([names(), shown]).toEqual([[], ['error']]);
});
