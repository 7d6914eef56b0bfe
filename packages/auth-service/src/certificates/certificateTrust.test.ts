import { createAbortableRequest } from '@pelora/async';
import { deferred, type Deferred } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import type {
  CertificateProbeAnswer,
  CertificateQuestion,
  CertificateTrustStorageApi,
  RegularCertificate,
} from '../contracts';
import { CANCELED, run } from '../testing/run';
import { createCertificateTrustManager } from './createCertificateTrustManager';

const HOST = 'conf.example.org:8443';
/** The browser never gets to know it. */
const SILENT = 'silent.example.org';
/**
 * The scheme in capitals has to be cut off on the way: the records and the questions carry the
 * bare host, port included.
 */
const WORK = { profileId: 'work', serverUrl: `HTTPS://${HOST}` };
const trustOf = (profileId: string, fingerprint256 = 'AA') => ({ profileId, origin: HOST, fingerprint256 });
const failure = (reason: string) => ({ error: { reason } });
/** Lets all promises that can settle do so. */
const settle = () => new Promise((resolve) => setImmediate(resolve));

type Options = { stored?: RegularCertificate[]; storage?: Partial<CertificateTrustStorageApi>; shell?: Promise<void> };

/**
 * Returns once the stored records are loaded and the first list of profiles has been compared with
 * them. With a pending `shell` the manager is returned all the same, though not yet ready.
 */
async function startManager({ stored = [], storage, shell }: Options = {}) {
  const world = {
    probe: { status: 'REQUIRES_CONFIRMATION', fingerprint256: 'AA' } as CertificateProbeAnswer | Error,
    records: new Map(stored.map((record) => [record.profileId, record])),
    questions: [] as Deferred<void>[],
    asked: [] as CertificateQuestion[],
    /** "+AA" for a confirmation, "-AA" for a withdrawal. */
    told: [] as string[],
    shell,
    currentServer: observable.box(HOST),
    loginServers: [] as string[],
    // Does nothing until the manager subscribes; from then on it is the manager's own listener,
    // and a test calls it to add or delete profiles.
    setProfileIds: (_profileIds: string[]) => {},
    hideQuestion: vi.fn(),
    showSaveFailure: vi.fn(),
  };
  const manager = createCertificateTrustManager({
    coreApi: {
      hideAllNotifications: () => {},
      hideSslCertificateConfirmation: world.hideQuestion,
      showFailedToSaveCertificateTrust: world.showSaveFailure,
      showSslCertificateConfirmation(asked) {
        world.asked.push(asked);
        const question = deferred();
        world.questions.push(question);
        return question.promise;
      },
      getCurrentServer: () => world.currentServer.get(),
      getLoginServers: () => world.loginServers,
      subscribeProfileIds(listener) {
        world.setProfileIds = listener;
        // Only these two profiles exist at the start, so a stored record of any other one is
        // dropped at once.
        listener(['work', 'home']);
        return () => {};
      },
    },
    serverApi: {
      checkSslCertificate: () =>
        createAbortableRequest(async () => {
          // Thrown inside the async function, the error becomes a rejected request, as a failed
          // connection would.
          if (world.probe instanceof Error) throw world.probe;
          return world.probe;
        }),
      async sendCertificateConfirmation({ origin, fingerprint256, isConfirmed }) {
        world.told.push(`${isConfirmed ? '+' : '-'}${fingerprint256}`);
        // The call is noted in `told` before the wait, so a test sees what was sent even while the
        // answer is outstanding.
        await (origin === SILENT ? new Promise(() => {}) : world.shell);
      },
    },
    storageApi: {
      open: async () => {},
      close: () => {},
      getAll: async () => [...world.records.values()],
      // An async function runs up to its first `await` when it is called, so the record is there
      // as soon as `put` returns. Tests rely on this where they read `stores()` right after an
      // action.
      put: async (record) => void world.records.set(record.profileId, record),
      delete: async (profileIds) => profileIds.forEach((profileId) => world.records.delete(profileId)),
      ...storage,
    },
  });
  onTestFinished(() => manager.destroy());
  await settle();
  /** Answers the newest question. */
  const answer = async (isYes: boolean) => {
    // The question may come only after the probe and a place in the queue, hence the wait before
    // it is answered. The second wait lets the consequences of the answer arrive.
    await settle();
    // If nothing has been asked, this does nothing, so a test of an unasked question has to look
    // at `questions` or `asked` itself.
    world.questions.at(-1)?.[isYes ? 'resolve' : 'reject']();
    await settle();
  };
  const stores = () => [...world.records.values()];
  return { world, answer, stores, manager, state: manager.state, actions: manager.executableActions };
}

test('it is ready once the browser knows the server in use, and that of another profile when it is chosen', async () => {
  const shell = deferred();
  // The three records cover a server the shell will accept, one it never answers for, and a
  // profile that is not on the list.
  const stored = [trustOf('work'), { ...trustOf('home', 'BB'), origin: SILENT }, trustOf('deleted', 'CC')];
  const { world, state, actions, stores } = await startManager({ stored, shell: shell.promise });
  const checked = vi.fn();
  actions.checkSslCertificate.execute(WORK, { onSuccess: checked });
  await settle();
  expect([state.hasReady(), checked.mock.calls.length]).toEqual([false, 0]);
  shell.resolve();
  await settle();
  expect([state.hasReady(), checked.mock.calls.length]).toEqual([true, 1]);
  // All three are told first, since the records load before the profiles are compared. "CC" is
  // then withdrawn, as "deleted" was its only holder.
  expect([world.told, stores()]).toEqual([['+AA', '+BB', '+CC', '-CC'], stored.slice(0, 2)]);

  const choose = (server: string) => runInAction(() => world.currentServer.set(server));
  choose(SILENT);
  // "BB" is still pending for this server. Going back to `HOST` is ready at once, since "AA" was
  // accepted before and is not introduced again.
  expect(state.hasReady()).toBe(false);
  choose(HOST);
  expect([state.hasReady(), world.questions]).toEqual([true, []]);
});

test('a draft reaches the shell before its check ends, and passes to the profile without a gap', async () => {
  const { world, state, actions, answer, stores } = await startManager();
  const shell = deferred();
  world.shell = shell.promise;
  const onSuccess = vi.fn();
  actions.checkDraftSslCertificate.execute(WORK, { onSuccess });
  await answer(true);
  // The user has said yes, but the check waits for the shell. Nothing is stored either, because a
  // draft belongs to no profile yet.
  expect([onSuccess.mock.calls.length, stores()]).toEqual([0, []]);
  shell.resolve();
  await settle();
  expect(onSuccess).toHaveBeenCalled();

  actions.commitDraftCertificate.execute(WORK);
  state.clearDraftCertificate();
  // Had the draft let go before the profile took the pair, "-AA" would stand here, and requests to
  // the server could fail in between.
  expect([world.told, stores()]).toEqual([['+AA'], [trustOf('work')]]);
});

test('a pair is withdrawn when the last profile, draft or session lets go of it', async () => {
  const { world, state, actions, answer } = await startManager({ stored: [trustOf('work')] });
  actions.checkDraftSslCertificate.execute(WORK);
  await answer(true);
  actions.checkSessionSslCertificate.execute({ ...WORK, profileId: 'home' });
  await answer(true);
  // This removes the profile's record and the next line the draft, which leaves the session of
  // "home" as the one holder of "AA". It goes with the last list, and only then is the pair
  // withdrawn.
  world.setProfileIds(['home']);
  state.clearDraftCertificate();
  expect([world.told, world.records.size]).toEqual([['+AA'], 0]);
  world.setProfileIds([]);
  expect(world.told).toEqual(['+AA', '-AA']);
});

test("a draft of another server is not the profile's, whose old trust goes too", async () => {
  const { world, actions, answer, stores } = await startManager({ stored: [trustOf('work', 'OLD')] });
  actions.checkDraftSslCertificate.execute(WORK);
  await answer(true);
  actions.commitDraftCertificate.execute({ ...WORK, serverUrl: 'other.example.org' });
  // The draft was for `HOST`, so nothing is stored for the other server. "OLD" goes with the
  // profile's former trust and "AA" with the draft.
  expect([stores(), world.told]).toEqual([[], ['+OLD', '+AA', '-OLD', '-AA']]);
});

test('another certificate at a trusted address is refused until the user confirms it', async () => {
  const { world, actions, answer, stores } = await startManager({ stored: [trustOf('work', 'OLD')] });
  expect(await run(actions.checkSslCertificate, WORK)).toMatchObject(failure('CERTIFICATE_CHANGED'));
  // Not awaited yet: the check ends only after the question has been answered.
  const declined = run(actions.checkProfileSslCertificate, WORK);
  await answer(false);
  expect([await declined, world.told]).toMatchObject([failure('CERTIFICATE_TRUST_DECLINED'), ['+OLD']]);

  actions.checkProfileSslCertificate.execute(WORK);
  await answer(true);
  // The new pair is introduced before the old one is withdrawn, and the new record takes the place
  // of the old one.
  expect([stores(), world.told]).toEqual([[trustOf('work')], ['+OLD', '+AA', '-OLD']]);
  expect(await run(actions.checkSslCertificate, WORK)).toBeUndefined();
  // Trust belongs to one profile: "AA" is held for "work", yet the same certificate at the same
  // address is refused for "home".
  expect(await run(actions.checkSslCertificate, { ...WORK, profileId: 'home' })).toMatchObject(
    failure('CERTIFICATE_REJECTED'),
  );
});

test('a question names the certificate, and says if the user has confirmed another one of that server', async () => {
  const { world, actions, answer } = await startManager({ stored: [trustOf('work', 'OLD')] });
  const ask = async (serverUrl: string, fingerprint256: string) => {
    world.probe = { status: 'REQUIRES_CONFIRMATION', fingerprint256 };
    actions.checkSessionSslCertificate.execute({ profileId: 'home', serverUrl });
    await answer(true);
    return world.asked.at(-1);
  };
  expect(await ask('other.example.org', 'AA')).toMatchObject({ fingerprint256: 'AA', isSuspicious: false });
  expect(await ask('other.example.org', 'BB')).toMatchObject({ fingerprint256: 'BB', isSuspicious: true });
  // "OLD" was confirmed for "work", so the user already knows it, although "home" is the one
  // asking. The next line brings "AA" to the same server, where only "OLD" is known, and is
  // suspicious.
  expect(await ask(HOST, 'OLD')).toMatchObject({ isSuspicious: false });
  expect(await ask(HOST, 'AA')).toMatchObject({ serverUrl: HOST, fingerprint256: 'AA', isSuspicious: true });
});

test('where a login is kept, a form warns of every new certificate, and a call takes none', async () => {
  const { world, actions, answer } = await startManager();
  const save = async (profileId: string, serverUrl: string) => {
    actions.checkDraftSslCertificate.execute({ serverUrl });
    await answer(true);
    actions.commitDraftCertificate.execute({ profileId, serverUrl });
    // Emptying the list as it is read means that each call returns only the questions of its own
    // check.
    return world.asked.splice(0).map(({ isSuspicious }) => isSuspicious);
  };
  expect(await save('first', 'conf.example.org')).toEqual([false]);
  world.loginServers = ['conf.example.org', 'valid.example.org'];
  // A login is kept here as well, but "first" has already confirmed "AA" for this server. At
  // "valid.example.org" nothing has been confirmed, so the same certificate raises a warning.
  expect(await save('second', 'conf.example.org')).toEqual([false]);
  expect(await save('third', 'valid.example.org')).toEqual([true]);

  // The same host at another port.
  const call = () => run(actions.checkSessionSslCertificate, { profileId: 'third', serverUrl: HOST });
  world.told.length = 0;
  // "AA" was confirmed for "conf.example.org" without a port, and that is enough for port 8443 to
  // pass without a question. The shell is still told, because host and port together with the
  // fingerprint make a new pair.
  expect([await call(), world.told]).toEqual([undefined, ['+AA']]);
  world.probe = { status: 'REQUIRES_CONFIRMATION', fingerprint256: 'BB' };
  expect([await call(), world.told]).toMatchObject([failure('CERTIFICATE_CHANGED'), ['+AA']]);
  expect(world.asked).toEqual([]);
});

// The last column is the number of records left. A valid certificate needs no exception, so the
// stored one is dropped; a failed check leaves it alone.
test.each([
  [{ status: 'VALID' } as const, HOST, undefined, 0],
  [{ status: 'REJECTED' } as const, HOST, 'CERTIFICATE_REJECTED', 1],
  [{ status: 'OUT_OF_DATE' } as const, HOST, 'CERTIFICATE_OUT_OF_DATE', 1],
  [new Error('No answer'), HOST, 'CERTIFICATE_CHECK_FAILED', 1],
  [{ status: 'VALID' } as const, '', 'CERTIFICATE_CHECK_FAILED', 1],
])('the probe %o of "%s" asks nobody and ends with %s', async (probe, serverUrl, reason, recordsLeft) => {
  const { world, actions } = await startManager({ stored: [trustOf('work')] });
  world.probe = probe;
  const outcome = await run(actions.checkProfileSslCertificate, { ...WORK, serverUrl });
  expect([outcome, world.questions, world.records.size]).toMatchObject([reason && failure(reason), [], recordsLeft]);
});

test('questions come one at a time; a cancelled one is hidden, and its late "Yes" counts for nothing', async () => {
  const { world, actions, answer, stores } = await startManager();
  const cancel = actions.checkProfileSslCertificate.executeOperation(WORK);
  actions.checkProfileSslCertificate.execute({ ...WORK, profileId: 'home' });
  await settle();
  // The check for "home" waits behind the one for "work", so its question is not shown yet.
  expect(world.questions).toHaveLength(1);
  cancel();
  // This is the answer to the question already cancelled. The one after it goes to the question
  // for "home", which is why only that profile has a record.
  world.questions[0]?.resolve();
  await answer(true);
  expect([world.hideQuestion.mock.calls.length, stores()]).toEqual([1, [trustOf('home')]]);
});

test('its end cancels the check that asks and those that wait, and asks no more', async () => {
  const { world, actions, manager } = await startManager();
  const outcomes = [run(actions.checkDraftSslCertificate, WORK), run(actions.checkProfileSslCertificate, WORK)];
  await settle();
  manager.destroy();
  expect(await Promise.all(outcomes)).toMatchObject([CANCELED, CANCELED]);
  await settle();
  // Still one question: the waiting check was cancelled before it got its turn, so the end of the
  // first did not start it.
  expect([world.questions.length, world.hideQuestion.mock.calls.length]).toEqual([1, 1]);
});

test.each(['open', 'put'])(
  'when the storage fails to %s, the user is told and the trust holds for the run',
  async (step) => {
    const { world, actions, answer } = await startManager({
      storage: { [step]: () => Promise.reject(new Error('Disk')) },
    });
    const outcome = run(actions.checkProfileSslCertificate, WORK);
    await answer(true);
    // The second check never asks, so it can pass only because the trust is held in memory.
    expect([await outcome, await run(actions.checkSslCertificate, WORK)]).toEqual([undefined, undefined]);
    expect([world.showSaveFailure.mock.calls.length, world.told]).toEqual([1, ['+AA']]);
  },
);
