/*
 * Opens whiteboards for several people in one process, against a practice server with sockets and
 * scene storage, and checks what each board shows after drawing, leaving, cuts and refused
 * requests. A board is a test editor tied to a collaboration session: the editor's changes go into
 * the session, and tests read the outcome from the other boards, from storage or from the error
 * callbacks. Trouble comes either from commands to the server or from spies on the global fetch
 * and setTimeout. Those spies reach all boards of a test at once, so it matters whether a board is
 * opened before or after one is set, and they are undone when the test ends.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { request as requestHttps } from 'node:https';
import type { AddressInfo } from 'node:net';

import { startWhiteboardServer } from '@pelora/practice-server/whiteboard';
import { createTranslator, encryptData, type InitialData } from '@pelora/whiteboard-editor/scene';
import { createRectangle, createTestEditor } from '@pelora/whiteboard-editor/testing';
import { deferred, msPerMinute } from '@pelora/utils';
import { io } from 'socket.io-client';
import { expect, onTestFinished, test, vi } from 'vitest';

import {
  FILE_MAX_BYTES,
  FILE_UPLOAD_THROTTLE_MS,
  FULL_SYNC_THROTTLE_MS,
  IMAGE_LOAD_THROTTLE_MS,
  SCENE_FALLBACK_MS,
} from '../constants';
import type { UnsavedScenes } from '../OpenBoards';
import { getWhiteboardEndpoints } from '../panel/endpoints';
import { request } from '../storage/requests';
import { WhiteboardRoomRecord } from '../storage/WhiteboardRoomRecord';
import { WhiteboardCollaboration } from './WhiteboardCollaboration';
import { RoomPortal } from './RoomPortal';
import { RoomPresence } from './RoomPresence';

type Server = Awaited<ReturnType<typeof startWhiteboardServer>>;

const ROOM = '3001';
/**
 * With their placeholders, these two paths are for the server's fail command. The intercept
 * function compares the end of a real address instead, so it is given a concrete room or picture
 * name.
 */
const ROOM_PATH = '/mservice/whiteboard/storage/api/v2/rooms/:room';
const FILE_PATH = '/mservice/whiteboard/storage/api/v2/files/:file';
/**
 * Both delays are 50 ms, so the pause between attempts to reconnect does not grow and tests with a
 * lost connection go on quickly. Certificates that cannot be verified are accepted.
 */
const SOCKET_OPTIONS = { rejectUnauthorized: false, reconnectionDelay: 50, reconnectionDelayMax: 50 };
const text = createTranslator();
/**
 * Calls read again and again until the matcher passes or 30 seconds are over. The result has to be
 * awaited, and read must fetch the current state each time rather than return something looked up
 * beforehand.
 */
const eventually = <Value>(read: () => Value) => expect.poll(read, { timeout: 30_000 });

type BoardOptions = { unsavedScenes?: UnsavedScenes; wsServerUrl?: string };

/**
 * Resolves once the editor is open and the pictures of its first scene have been asked for, so
 * tests may check the scene directly afterwards. The pictures themselves may need polling. Passing
 * the same unsavedScenes map to several boards lets a later one find what an earlier one could not
 * save.
 */
async function openBoard(server: Server, username: string, { unsavedScenes, ...endpoints }: BoardOptions = {}) {
  const { token, roomKey } = await server.enter(username, ROOM);
  // The given endpoints are spread last, so a wsServerUrl from a test replaces the usual one while
  // storage requests still go straight to the server.
  const access = { ...getWhiteboardEndpoints(server.host), token, ...endpoints };
  // Editor and session need each other: the session takes the editor's handle, and the editor
  // takes the scene that the session loads. The deferred promise lets the editor be created first
  // and receive its scene later.
  const initialData = deferred<InitialData | undefined>();
  const editor = createTestEditor({
    initialData: initialData.promise,
    // The session constant is declared further down, so this callback works only if the editor
    // does not call it while being created. The lookup of syncElements happens at each call, which
    // lets a test spy on it later.
    onChange: (elements) => void session.syncElements(elements),
    // Unlike onChange, this hands back the result of syncElements, so whoever unloads the editor
    // can wait for the save.
    onUnload: (elements) => session.syncElements(elements, { fireImmediately: true }),
  });
  const { handle } = editor;
  // Takes the place of the document. Each board has its own, so one person can be away while the
  // others stay active in the same process.
  const page = Object.assign(new EventTarget(), { hidden: false });
  const [setCollabError, onError] = [vi.fn(), vi.fn()];
  const session: WhiteboardCollaboration = new WhiteboardCollaboration({
    editor: handle,
    page,
    username,
    getAccess: () => access,
    text,
    setCollabError,
    onError,
    unsavedScenes,
    socketOptions: SOCKET_OPTIONS,
  });
  // Ends the session even when the test fails halfway. After leave this is a second call for the
  // same session.
  onTestFinished(() => session.destroySocketClient());
  initialData.resolve(session.startCollaboration({ ...access, roomId: ROOM, roomKey }));
  await editor.open();
  await session.fetchRoomImageFiles(handle.getSceneElements(), { forceFetchFiles: true });

  // The new element is appended to the full list, deleted ones included. Building on the visible
  // elements alone would drop the deletion marks from the scene.
  const add = (id: string, fields = {}) =>
    handle.updateScene({ elements: [...handle.getSceneElementsIncludingDeleted(), createRectangle(id, fields)] });
  return {
    editor,
    handle,
    page,
    session,
    access,
    roomKey,
    setCollabError,
    onError,
    add,
    // The length is that of the whole data URL, prefix included: the prefix has 22 characters, so
    // the default of 40 adds 18 times the letter A. The file is registered before the element that
    // refers to it, so no change shows an element whose file is unknown.
    addPicture(id: string, length = 40) {
      const dataURL = 'data:image/png;base64,'.padEnd(length, 'A');
      handle.addFiles([{ id, mimeType: 'image/png', dataURL, created: 1 }]);
      add(id, { type: 'image', fileId: id, status: 'pending' });
    },
    ids: () => handle.getSceneElements().map(({ id }) => id),
    statuses: () => Object.fromEntries(handle.getSceneElements().map(({ id, status }) => [id, status])),
    people: () => editor.passing.people.map(({ name, state }) => `${name} ${state}`).toSorted(),
    // The editor closes while its session still exists, so what it hands over at the end can still
    // be sent or saved. Only then is the session destroyed, and awaiting it covers that last work.
    async leave() {
      editor.close();
      await session.destroySocketClient();
    },
  };
}

type Send = (body?: BodyInit) => Promise<Response>;

/** Stands between the boards and the stored scene, or a picture, until the test ends. */
function intercept(item: string, answer: (send: Send, options: RequestInit) => Promise<Response>) {
  // Taken before the spy is set, since calling globalThis.fetch inside the replacement would lead
  // straight back into it.
  const { fetch: send } = globalThis;
  const fetched = vi.spyOn(globalThis, 'fetch');
  onTestFinished(() => fetched.mockRestore());
  fetched.mockImplementation((url, options = {}) => {
    if (typeof url !== 'string' || !url.endsWith(item)) return send(url, options);
    // The answer function may call send several times, or not at all. A body given to it replaces
    // the original one, while method and headers stay as the board chose them.
    return answer((body) => send(url, body ? { ...options, body } : options), options);
  });
}

/**
 * Both bounds are excluded, so timers set to exactly SCENE_FALLBACK_MS or FULL_SYNC_THROTTLE_MS
 * keep their real length.
 */
const isRetry = (ms: number) => ms > SCENE_FALLBACK_MS && ms < FULL_SYNC_THROTTLE_MS;
const isThrottle = (ms: number) => ms === FILE_UPLOAD_THROTTLE_MS || ms === IMAGE_LOAD_THROTTLE_MS;

/** Unless told otherwise, those before what failed is tried again. */
function shortenPauses(isMeant = isRetry) {
  const { setTimeout: start } = globalThis;
  const timers = vi.spyOn(globalThis, 'setTimeout');
  onTestFinished(() => timers.mockRestore());
  // Chosen pauses last 10 ms instead. The spy still records the delay that was asked for, and it
  // is returned so that a test can read those delays or restore the timer early.
  return timers.mockImplementation((run, ms = 0, ...values) => start(run, isMeant(ms) ? 10 : ms, ...values));
}

/**
 * Waits until each of the two sees both, because one list may be complete before the other. What a
 * test does next then happens between boards that know of each other.
 */
async function meet() {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  const ben = await openBoard(server, 'ben');
  await eventually(anna.people).toEqual(['anna active', 'ben active']);
  await eventually(ben.people).toEqual(['anna active', 'ben active']);
  return { server, anna, ben };
}

test('two who change one element at once end with the same board, and a latecomer gets it from them', async () => {
  const { server, anna, ben } = await meet();
  anna.add('box');
  anna.add('unknown', { type: 'hexagon', corners: 6 });
  // Of the four elements, three reach the other board: the one deleted 23 hours ago still travels,
  // the one deleted 25 hours ago does not. The element of a type called hexagon is passed on as
  // well.
  anna.add('deleted long ago', { isDeleted: true, updated: Date.now() - 25 * 3_600_000 });
  anna.add('deleted lately', { isDeleted: true, updated: Date.now() - 23 * 3_600_000 });
  await eventually(() => ben.handle.getSceneElementsIncludingDeleted()).toHaveLength(3);

  // Neither change waits for the other, so x becomes 10 on one board and 20 on the other. Which
  // one wins is left open; the test asks only that both boards end with identical elements in the
  // same order.
  for (const [{ editor }, x] of [
    [anna, 10],
    [ben, 20],
  ] as const)
    editor.board.change(editor.board.findAllShown(['box']), () => ({ x }));
  anna.addPicture('photo');
  await eventually(() => Object.keys(ben.handle.getFiles())).toEqual(['photo']);
  await eventually(
    () => JSON.stringify(ben.handle.getSceneElements()) === JSON.stringify(anna.handle.getSceneElements()),
  ).toBe(true);

  const clara = await openBoard(server, 'clara');
  // Checked without polling: the scene must be complete when the board has opened. Only the
  // picture's data may come later.
  expect(clara.handle.getSceneElements()).toEqual(anna.handle.getSceneElements());
  await eventually(() => clara.handle.getFiles().photo?.dataURL).toBe(anna.handle.getFiles().photo?.dataURL);
});

test('pointers and absence show, and a view follows another, also after a lost connection', async () => {
  const { server, anna, ben } = await meet();
  const findAnna = () => ben.editor.passing.people.find(({ name }) => name === 'anna');
  anna.session.onPointerUpdate({ pointer: { x: 5, y: 7 }, button: 'down', pointersMap: new Map() });
  await eventually(findAnna).toMatchObject({ pointer: [5, 7], isPressing: true });
  // The flag is set before the event is sent, because the event itself does not say whether the
  // page is hidden.
  anna.page.hidden = true;
  anna.page.dispatchEvent(new Event('visibilitychange'));
  await eventually(ben.people).toEqual(['anna away', 'ben active']);

  // Moves the view before anyone follows it, so the two views differ and the match below can come
  // only from following.
  anna.editor.view.panBy(300, 0);
  ben.editor.view.follow(findAnna()!.socketId);
  await eventually(() => ben.handle.getVisibleSceneBounds()).toEqual(anna.handle.getVisibleSceneBounds());
  // Cuts the follower's connection. The next pan must still arrive, so following has to outlast
  // the reconnection.
  await server.command('cut/1002');
  anna.editor.view.panBy(0, 200);
  await eventually(() => ben.handle.getVisibleSceneBounds()).toEqual(anna.handle.getVisibleSceneBounds());
  // Moving one's own view ends the following, and the person who was followed hears of it.
  ben.editor.view.panBy(1, 1);
  await eventually(() => anna.handle.getAppState().followedBy.size).toBe(0);

  await anna.leave();
  await eventually(ben.people).toEqual(['ben active']);
});

/** Passes on requests, but no WebSocket. Gives the address that takes the place of the server's. */
async function startNarrowProxy({ host }: Server): Promise<string> {
  const proxy = createServer((incoming, answer) => {
    const { url, method, headers } = incoming;
    // A WebSocket begins with an Upgrade header, so refusing those requests leaves socket.io with
    // ordinary HTTP polling.
    if (headers.upgrade) {
      answer.writeHead(403).end();
      return;
    }
    const passedOn = requestHttps(
      `https://${host}${url}`,
      { method, headers, rejectUnauthorized: false },
      (outcome) => {
        answer.writeHead(outcome.statusCode ?? 500, outcome.headers);
        outcome.pipe(answer);
      },
    );
    // Breaks off the answer when the server cannot be reached; otherwise the client would wait for
    // a response that never comes.
    passedOn.on('error', () => answer.destroy());
    incoming.pipe(passedOn);
  });
  // Port 0 lets the system pick a free port. It is known only after the listening event, which is
  // why that is awaited before the address is read.
  proxy.listen(0, '127.0.0.1');
  await once(proxy, 'listening');
  // Closing only stops new connections. Polling requests may still be held open, so they are ended
  // too.
  onTestFinished(() => {
    proxy.close();
    proxy.closeAllConnections();
  });
  return `ws://127.0.0.1:${(proxy.address() as AddressInfo).port}/mservice/whiteboard/socket.io`;
}

test('a network without WebSockets is no obstacle', async () => {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  const ben = await openBoard(server, 'ben', { wsServerUrl: await startNarrowProxy(server) });
  anna.add('by socket');
  ben.add('by polling');
  for (const { ids } of [anna, ben]) await eventually(() => ids().toSorted()).toEqual(['by polling', 'by socket']);
  // The refused upgrade is an expected detour and must not be reported as an error on either
  // board.
  expect([anna.onError.mock.calls, ben.onError.mock.calls]).toEqual([[], []]);
});

test('what the last one draws just before leaving is there for the next, and is stored unreadably', async () => {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  anna.add('confidential');
  anna.addPicture('photo');
  await anna.leave();

  const stored = await request('GET', `${anna.access.HTTP_STORAGE_BACKEND_URL}/rooms/${ROOM}`, anna.access);
  const record = Buffer.from(await stored.arrayBuffer());
  // The first four bytes can be read as a plain big-endian number, while the element's id appears
  // nowhere in the record.
  expect([record.readUInt32BE(0), record.includes('confidential')]).toEqual([3, false]);
  const ben = await openBoard(server, 'ben');
  // The picture is already marked as saved in the stored scene, so its upload was finished before
  // the final version of the scene was written.
  expect(ben.statuses()).toEqual({ confidential: undefined, photo: 'saved' });
  await eventually(() => Object.keys(ben.handle.getFiles())).toEqual(['photo']);
});

test.each([
  ['is still there', false],
  ['has left', true],
])('who lost the connection has everything afterwards, when the other %s', async (_case, hasLeft) => {
  const { server, anna, ben } = await meet();
  await server.command('cut/1002', { seconds: 60 });
  // Makes sure the cut has taken effect before anything is drawn; otherwise the drawings might
  // still travel by socket.
  await eventually(anna.people).toEqual(['anna active']);
  anna.add('hers');
  ben.add('his');
  // In this case nobody is left to send the missed drawing, so it can come only from storage once
  // the connection is back.
  if (hasLeft) await anna.leave();
  await server.command('cut/1002', { seconds: 0 });
  await eventually(ben.ids).toEqual(['hers', 'his']);
  // When the first person has left, a third board is opened in her place to show that the late
  // drawing got beyond the board it was made on.
  await eventually((hasLeft ? await openBoard(server, 'clara') : anna).ids).toEqual(['hers', 'his']);
});

test('two stay on one board when its server restarts in order', async () => {
  const { server, anna, ben } = await meet();
  shortenPauses();
  await server.command('restart-whiteboards');
  anna.add('hers');
  ben.add('his');
  for (const { ids } of [anna, ben]) await eventually(ids).toEqual(['hers', 'his']);
});

test('what was drawn without a socket is stored when the board closes, and joins a busier board', async () => {
  const { server, anna, ben } = await meet();
  await server.command('cut/1002', { seconds: 60 });
  await eventually(anna.people).toEqual(['anna active']);
  for (const id of ['hers', 'hers too']) anna.add(id);
  // The first unload stores two drawings. The other person, without a socket, then adds his to the
  // stored scene by leaving, and the second unload must bring it onto this board, giving three.
  await anna.handle.unload();
  ben.add('his');
  await ben.leave();
  await anna.handle.unload();
  expect(anna.ids()).toEqual(['hers', 'hers too', 'his']);

  // The spy catches calls from both onChange and onUnload, as each looks the method up on the
  // session when it runs.
  const sync = vi.spyOn(anna.session, 'syncElements');
  await anna.handle.unload();
  // Once for the unloading itself: a save without news is no change, which would call for the next save.
  expect(sync).toHaveBeenCalledTimes(1);
});

test('of two who leave at the same moment, without sockets, nobody loses a drawing', async () => {
  const { server, anna, ben } = await meet();
  for (const number of [1001, 1002]) await server.command(`cut/${number}`, { seconds: 60 });
  anna.add('hers');
  ben.add('his');
  // Both saves start from the same stored scene and run at once. If the later one simply replaced
  // the earlier, one of the two drawings would be missing for the next visitor.
  await Promise.all([anna.leave(), ben.leave()]);
  expect((await openBoard(server, 'clara')).ids()).toEqual(['hers', 'his']);
});

test('a drawing is stored although others who leave at the same moment overwrite it twice', async () => {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  // An empty scene under the room's own key, so it can be decrypted like a real save by someone
  // else.
  const theirs = await WhiteboardRoomRecord.encode(anna.roomKey, 1, []);
  let overwrites = 0;
  intercept(`/rooms/${ROOM}`, async (send, { method }) => {
    const answer = await send();
    // The board receives the answer to its own save although the record has been replaced since,
    // so that answer alone does not tell it of the loss. The first two saves are overwritten, and
    // a third is left as it is.
    if (method === 'PUT' && overwrites < 2) {
      overwrites += 1;
      await send(theirs);
    }
    return answer;
  });
  anna.add('hers');
  await anna.leave();
  expect((await openBoard(server, 'ben')).ids()).toEqual(['hers']);
});

test('who got in without a socket draws on the stored scene, and catches up', async () => {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  anna.add('saved');
  // Stores the first drawing. The next one is made after this save, so it is still missing from
  // storage when the other person opens his board without a socket.
  await anna.handle.unload();
  anna.add('unsaved');
  await server.command('cut/1002', { seconds: 60 });
  const ben = await openBoard(server, 'ben');
  ben.add('his');
  expect(ben.ids()).toEqual(['his', 'saved']);
  await server.command('cut/1002', { seconds: 0 });
  for (const { ids } of [anna, ben]) await eventually(ids).toEqual(['his', 'saved', 'unsaved']);
});

test('a board opens at once when the one who was to send the scene leaves instead', async () => {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  anna.add('saved');
  await anna.leave();
  const { wsServerUrl, wsServerPath: path, token } = anna.access;
  const silent = io(wsServerUrl, { ...SOCKET_OPTIONS, path, forceNew: true, auth: { token } });
  onTestFinished(() => void silent.close());
  // This participant joins first and is therefore the one a newcomer would get the scene from. It
  // never sends one, and closes as soon as somebody else arrives.
  silent.on('init-room', () => silent.emit('join-room', ROOM));
  await new Promise((resolve) => silent.once('first-in-room', resolve));
  silent.once('new-user', () => silent.close());

  const { setTimeout: start } = globalThis;
  // Stretches the fallback wait to ten minutes, longer than the test can last. The board can then
  // open only because it notices the departure.
  const timers = vi.spyOn(globalThis, 'setTimeout');
  onTestFinished(() => timers.mockRestore());
  // Nobody waits until the answer is overdue.
  timers.mockImplementation((run, ms) => start(run, ms === SCENE_FALLBACK_MS ? 600_000 : ms));
  expect((await openBoard(server, 'ben')).ids()).toEqual(['saved']);
});

test('a picture that is too big, or lost, fails alone', async () => {
  const { server, anna, ben } = await meet();
  // One character above the limit fails and exactly the limit passes. The data URL is plain ASCII,
  // so its length equals its number of bytes.
  anna.addPicture('big', FILE_MAX_BYTES + 1);
  anna.addPicture('fits', FILE_MAX_BYTES);
  await eventually(ben.statuses).toEqual({ big: 'error', fits: 'saved' });
  await eventually(() => Object.keys(ben.handle.getFiles())).toEqual(['fits']);
  expect(anna.handle.getAppState().errorMessage).toBe('The picture is too big. The limit is 3MB.');

  // Clears the message about the big picture, so the check at the end concerns the lost one alone.
  anna.handle.updateScene({ appState: { errorMessage: null } });
  // Only fetching fails; the upload still works. The error therefore arises on the receiving
  // board, and the person who added the picture gets no message.
  await server.command('fail', { path: FILE_PATH, method: 'GET', status: 500 });
  anna.addPicture('lost');
  await eventually(ben.statuses).toEqual({ big: 'error', fits: 'saved', lost: 'error' });
  expect(anna.handle.getAppState().errorMessage).toBeNull();
});

// The number says how many uploads are refused. An open board is refused twice and succeeds with
// its third try; a closing board is refused once and has to succeed with the next.
test.each([
  ['stays open', 2],
  ['closes', 1],
  ['has begun to close', 1],
])('a picture that was refused is stored although nobody draws: its board %s', async (moment, refusals) => {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  // Holds the first upload until the test lets go, so that in the last case leaving begins while
  // the upload is still under way.
  const refused = deferred();
  let tries = 0;
  intercept('/files/photo', async (send, { method }) => {
    if (method !== 'PUT') return send();
    tries += 1;
    if (tries > refusals) return send();
    await refused.promise;
    return new Response('Busy', { status: 503 });
  });
  const timers = moment === 'stays open' ? shortenPauses() : undefined;

  anna.addPicture('photo');
  await eventually(() => tries).toBe(1);
  const leaving = moment === 'has begun to close' ? anna.leave() : undefined;
  refused.resolve();
  if (moment === 'stays open') await eventually(() => tries).toBe(refusals + 1);
  else await (leaving ?? anna.leave());
  // The retry has been seen by now, so the next board opens with real pauses.
  timers?.mockRestore();
  const ben = await openBoard(server, 'ben');
  await eventually(ben.statuses).toEqual({ photo: 'saved' });
  await eventually(() => Object.keys(ben.handle.getFiles())).toEqual(['photo']);
});

test('who missed a picture while it was refused sees it once it is stored', async () => {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  await server.command('fail', { path: FILE_PATH, method: 'PUT', status: 503 });
  anna.addPicture('photo');
  const ben = await openBoard(server, 'ben');
  await eventually(anna.statuses).toEqual({ photo: 'error' });
  // Uploads work again from here on. The box is a further change on the board, after which the
  // picture must get through and its status turn from error to saved for both.
  await server.command('lift');
  anna.add('box');
  await eventually(() => Object.keys(ben.handle.getFiles())).toEqual(['photo']);
  expect(ben.statuses()).toEqual({ photo: 'saved', box: undefined });
});

test('a picture that could not be fetched is looked for again, and is lost for nobody', async () => {
  const { server, anna, ben } = await meet();
  // Few enough that no pause outgrows the shortened ones.
  let refusals = 2;
  intercept('/files/photo', (send, { method }) => {
    if (method !== 'GET' || refusals === 0) return send();
    // The two refusals are shared: the first two fetches fail, whichever of the two receiving
    // boards they come from.
    refusals -= 1;
    return Promise.resolve(new Response('Busy', { status: 503 }));
  });
  const clara = await openBoard(server, 'clara');
  shortenPauses();
  anna.addPicture('photo');
  for (const { handle } of [ben, clara]) await eventually(() => Object.keys(handle.getFiles())).toEqual(['photo']);
  // A failed fetch on another board must not turn the status of a properly stored picture into an
  // error for its owner.
  await eventually(anna.statuses).toEqual({ photo: 'saved' });
});

test('pictures travel one after the other, or none would be through a slow line in time', async () => {
  const { anna, ben } = await meet();
  const { fetch: send } = globalThis;
  const fetched = vi.spyOn(globalThis, 'fetch');
  onTestFinished(() => fetched.mockRestore());
  // Counts the requests under way and the highest number reached, separately for each method. An
  // upload and a download may overlap, but two of the same kind may not.
  const under = { GET: 0, PUT: 0 };
  const most = { GET: 0, PUT: 0 };
  fetched.mockImplementation(async (url, options = {}) => {
    if (typeof url !== 'string' || !url.includes('/files/')) return send(url, options);
    const method = options.method === 'PUT' ? 'PUT' : 'GET';
    under[method] += 1;
    most[method] = Math.max(most[method], under[method]);
    // The count goes down on failure as well; otherwise a single failed request would make all
    // later ones look simultaneous.
    return send(url, options).finally(() => (under[method] -= 1));
  });
  const names = ['one', 'two', 'three', 'four'];
  for (const name of names) anna.addPicture(name);
  await eventually(() => Object.keys(ben.handle.getFiles()).toSorted()).toEqual(names.toSorted());
  expect(most).toEqual({ GET: 1, PUT: 1 });
});

test.each(['PUT', 'GET'])(
  'a slow picture that fails (%s) is not tried again for all that was drawn meanwhile',
  async (method) => {
    const { anna, ben } = await meet();
    // Shortens the throttles but not the retry pauses, so each drawing gives the board a real
    // chance to ask for the slow picture again.
    shortenPauses(isThrottle);
    const refused = deferred();
    let tries = 0;
    intercept('/files/slow', async (send, options) => {
      if (options.method !== method) return send();
      tries += 1;
      // Only tries made before the release have to wait. Later ones are refused at once, because
      // the promise is already settled.
      await refused.promise;
      return new Response('Busy', { status: 503 });
    });
    anna.addPicture('slow');
    await eventually(() => tries).toBe(1);
    for (const name of ['a', 'b', 'c', 'd', 'e', 'f']) {
      anna.add(name);
      await eventually(ben.ids).toContain(name);
    }
    refused.resolve();
    anna.addPicture('next');
    await eventually(() => Object.keys(ben.handle.getFiles())).toContain('next');
    await anna.leave();
    // Six drawings were made while the picture was pending. One try for each would exceed this
    // limit, whereas a few ordinary retries stay below it. The picture called next shows that the
    // failure holds up no others.
    expect(tries).toBeLessThan(5);
  },
);

test('a save that fails shows once, and a stored scene that is unreadable stays', async () => {
  const server = await startWhiteboardServer();
  const anna = await openBoard(server, 'anna');
  const address = `${anna.access.HTTP_STORAGE_BACKEND_URL}/rooms/${ROOM}`;
  anna.add('box');
  await server.command('fail', { path: ROOM_PATH, method: 'PUT', status: 500 });
  await anna.handle.unload();
  // The same failure again, directly after the first, must not add a second message. Only the
  // oversized scene, a different problem, does so further down.
  await anna.handle.unload();
  await server.command('lift');
  anna.add('huge', { note: 'x'.repeat(5_000_000) });
  await anna.handle.unload();
  expect(anna.setCollabError.mock.calls).toEqual([
    [text('errors.collabSaveFailed')],
    [text('errors.collabSaveFailed_sizeExceeded')],
  ]);
  await anna.leave();

  // Written after the first board has left, so that board cannot save over it. The next one meets
  // bytes it cannot decrypt and must report a failed save rather than replace them.
  await request('PUT', address, anna.access, new TextEncoder().encode('written by another program'));
  const ben = await openBoard(server, 'ben');
  ben.add('box');
  await ben.leave();
  expect(ben.setCollabError.mock.calls).toEqual([[text('errors.collabSaveFailed')]]);
  expect(await (await request('GET', address, anna.access)).text()).toBe('written by another program');
});

test('a drawing that could not be saved is saved later, though nothing more is drawn, and tried ever more seldom', async () => {
  const server = await startWhiteboardServer();
  // Retry pauses contain a random part, so they are practically never whole numbers, while fixed
  // delays are. This tells the two apart without knowing the exact lengths.
  const isLeftToChance = (ms = 0) => !Number.isInteger(ms);
  const timers = shortenPauses((ms) => ms === FULL_SYNC_THROTTLE_MS || isLeftToChance(ms));
  const anna = await openBoard(server, 'anna');
  await server.command('fail', { path: ROOM_PATH, method: 'PUT', status: 503 });
  anna.add('box');
  const isLong = (ms = 0) => isLeftToChance(ms) && ms > 2 * msPerMinute;
  // The spy holds the delays as requested, not the 10 ms they really took. Pauses that have grown
  // beyond two minutes therefore show up within moments.
  await eventually(() => timers.mock.calls.some(([, ms]) => isLong(ms))).toBe(true);
  await server.command('lift');
  const address = `${anna.access.HTTP_STORAGE_BACKEND_URL}/rooms/${ROOM}`;
  await eventually(async () => (await request('GET', address, anna.access)).status).toBe(200);
});

test('a message under another key is dropped, and a token opens only its own room', async () => {
  const { server, anna, ben } = await meet();
  const { wsServerUrl, wsServerPath, HTTP_STORAGE_BACKEND_URL } = anna.access;
  const connect = (token: string) => {
    const socket = io(wsServerUrl, { ...SOCKET_OPTIONS, path: wsServerPath, forceNew: true, auth: { token } });
    onTestFinished(() => void socket.close());
    return socket;
  };
  const send = async (token: string, key: string, id: string) => {
    const message = { type: 'SCENE_UPDATE', payload: { elements: [createRectangle(id)] } };
    const { ciphertext, iv } = await encryptData(key, JSON.stringify(message));
    const socket = connect(token);
    // Joining has to wait for the server's greeting, and the message goes out only after the join.
    await new Promise((resolve) => socket.once('init-room', resolve));
    socket.emit('join-room', ROOM).emit('server-broadcast', ROOM, ciphertext, iv);
  };
  const outsider = await server.enter('clara', '3002');
  // The key is right, but the token belongs to another room, so the message must not arrive. The
  // one after it has a valid token and a wrong key: it arrives, cannot be decrypted and causes the
  // single expected error.
  await send(outsider.token, anna.roomKey, 'from outside');
  await send(ben.access.token, 'another key', 'garbled');
  await eventually(() => anna.onError.mock.calls).toMatchObject([[{ message: text('alerts.decryptFailed') }]]);
  // Sent after both bad messages and used as a marker: when it is the only element on the board,
  // neither of them left a trace.
  ben.add('box');
  await eventually(anna.ids).toEqual(['box']);

  expect(await new Promise((resolve) => connect('forged').once('connect_error', resolve))).toMatchObject({
    message: 'Unauthorized',
  });
  const ask = async (token: string) =>
    (await request('GET', `${HTTP_STORAGE_BACKEND_URL}/rooms/${ROOM}`, { token })).status;
  // An unknown token gives 401, a genuine one for a different room gives 403.
  expect([await ask('forged'), await ask(outsider.token)]).toEqual([401, 403]);
});

test('nobody fills the board with people who are not there', () => {
  const { handle, passing } = createTestEditor({});
  const presence = new RoomPresence(handle, new RoomPortal(), 'anna');
  presence.setCollaborators(['anna', 'ben']);
  // The status from ben takes no new place, since he is already listed. Of the three unknown
  // senders two are admitted beside the two known people, and z is left out.
  for (const socketId of ['ben', 'x', 'y', 'z'])
    presence.handleMessage({ type: 'IDLE_STATUS', payload: { socketId, username: socketId } });
  expect(passing.people.map(({ socketId }) => socketId)).toEqual(['anna', 'ben', 'x', 'y']);
});

test.each([
  ['the highest layer', '"layer":1e9'],
  ['the highest version', `"version":${Number.MAX_SAFE_INTEGER}`],
  ['a field nested without end', `"note":${'['.repeat(50_000)}${']'.repeat(50_000)}`],
])('after an element with %s, what is drawn still shows, travels and is stored', async (_case, field) => {
  const { server, anna, ben } = await meet();
  const { wsServerUrl, wsServerPath: path, token } = ben.access;
  const elements = [
    JSON.stringify(createRectangle('hostile')).replace(/}$/, `,${field}}`),
    JSON.stringify(createRectangle('box')),
  ];
  const { ciphertext, iv } = await encryptData(
    ben.roomKey,
    `{"type":"SCENE_UPDATE","payload":{"elements":[${elements.join()}]}}`,
  );
  const socket = io(wsServerUrl, { ...SOCKET_OPTIONS, path, forceNew: true, auth: { token } });
  onTestFinished(() => void socket.close());
  await new Promise((resolve) => socket.once('init-room', resolve));
  socket.emit('join-room', ROOM).emit('server-broadcast', ROOM, ciphertext, iv);
  // The harmless element travels in the same message, so its arrival shows that the odd neighbour
  // did not cause the whole message to be dropped.
  for (const { ids } of [anna, ben]) await eventually(ids).toContain('box');
  socket.close();

  const countStrokes = ({ editor }: typeof anna) => editor.board.shown.filter(({ type }) => type === 'pen').length;
  // The second stroke starts from a scene that already holds the odd element and a first stroke,
  // so drawing must keep working and not just succeed once.
  for (const count of [1, 2]) {
    anna.editor.press([count, 0]);
    anna.editor.release();
    await eventually(() => countStrokes(ben)).toBe(count);
  }
  await anna.leave();
  await ben.leave();
  expect(countStrokes(await openBoard(server, 'clara'))).toBe(2);
});

test('what was drawn on a board that went without a network is on the next, and reaches the others', async () => {
  const server = await startWhiteboardServer();
  const unsavedScenes: UnsavedScenes = new Map();
  const anna = await openBoard(server, 'anna');
  const before = await openBoard(server, 'ben', { unsavedScenes });
  await server.command('cut/1002', { seconds: 60 });
  // Without a method the failure covers reading and writing alike. Together with the cut, the
  // shared map is the only place left for this board's drawing and picture.
  for (const path of [ROOM_PATH, FILE_PATH]) await server.command('fail', { path, status: 503 });
  anna.add('hers');
  before.addPicture('his');
  await before.leave();
  await server.command('lift');
  await server.command('cut/1002', { seconds: 0 });

  const ben = await openBoard(server, 'ben', { unsavedScenes });
  for (const { ids } of [anna, ben]) await eventually(ids).toEqual(['hers', 'his']);
  await eventually(() => Object.keys(anna.handle.getFiles())).toEqual(['his']);
  await ben.leave();
  // Once everything is stored, the map must let go of the scene; a leftover entry would be merged
  // into later boards.
  expect(unsavedScenes.size).toBe(0);
});

test('a board that still saves when the next one closes leaves the drawings of both', async () => {
  const server = await startWhiteboardServer();
  const unsavedScenes: UnsavedScenes = new Map();
  const first = await openBoard(server, 'anna', { unsavedScenes });
  await server.command('cut/1001', { seconds: 60 });
  await server.command('fail', { path: ROOM_PATH, status: 503 });
  const lost = deferred<Response>();
  let isFirst = true;
  // Only the first request for the scene hangs; later ones reach the server, which refuses them.
  // The first board is thus still closing while the second opens, draws and leaves.
  intercept(`/rooms/${ROOM}`, (send) => {
    if (!isFirst) return send();
    isFirst = false;
    return lost.promise;
  });
  first.add('first');
  const closing = first.leave();
  const second = await openBoard(server, 'anna', { unsavedScenes });
  second.add('second');
  await second.leave();
  // The first save fails only after the second board has put its own drawing aside. Whatever the
  // first board then leaves in the map must not displace that.
  lost.reject(new TypeError('The network is away'));
  await closing;
  await server.command('lift');
  await server.command('cut/1001', { seconds: 0 });
  expect((await openBoard(server, 'anna', { unsavedScenes })).ids()).toEqual(['first', 'second']);
});

/** As the server has it when a day has passed since somebody wiped the board. */
async function forgetScene({ access, roomKey }: Awaited<ReturnType<typeof openBoard>>) {
  // The empty list holds no deletion marks either, so nothing in the record says which elements
  // were once there.
  const record = await WhiteboardRoomRecord.encode(roomKey, 1, []);
  await request('PUT', `${access.HTTP_STORAGE_BACKEND_URL}/rooms/${ROOM}`, access, record);
}

test('what others wiped since a board closed without a network stays wiped', async () => {
  const server = await startWhiteboardServer();
  const unsavedScenes: UnsavedScenes = new Map();
  const before = await openBoard(server, 'anna', { unsavedScenes });
  before.add('stored');
  // This element has been stored before, and the next one never gets there. After the wipe that
  // difference decides: the first is taken as removed by others, the second as new.
  await before.handle.unload();
  await server.command('fail', { path: ROOM_PATH, status: 503 });
  before.add('unsaved');
  await before.leave();
  await server.command('lift');
  await forgetScene(before);
  expect((await openBoard(server, 'anna', { unsavedScenes })).ids()).toEqual(['unsaved']);
});

test('a board that opens while the stored scene cannot be read shows all that was on the one before', async () => {
  const server = await startWhiteboardServer();
  const unsavedScenes: UnsavedScenes = new Map();
  const before = await openBoard(server, 'anna', { unsavedScenes });
  before.add('stored');
  await before.handle.unload();
  // The failure is not lifted before the next board opens. With no stored scene to compare with,
  // nothing can count as wiped, so both elements have to come back from the map.
  await server.command('fail', { path: ROOM_PATH, status: 503 });
  before.add('unsaved');
  await before.leave();
  expect((await openBoard(server, 'anna', { unsavedScenes })).ids()).toEqual(['stored', 'unsaved']);
});
