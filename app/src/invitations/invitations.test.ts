/*
 * Exercises copied links, e-mail invitations and fast calls without a real server or clipboard.
 * The profile tests go through `startProfile`, which wires a store to a scripted conference
 * request and records in arrays what was copied or opened, so they check outward effects. The
 * menu's invitation and the fast call are built directly from their own factories with stub ports.
 */
import { isCancelError } from '@pelora/async';
import { createDeferred } from '@pelora/framework';
import { createErrorByStatus } from '@pelora/fetch-json';
import type { EmailInvitationTemplate } from '@pelora/shell-bridge';
import type { ConferenceRecord } from '@pelora/vcs-api';
import { noop } from '@pelora/utils';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';

import { executeAction } from '../shared';
import { createUserProfileModule, ProfileCoreApi } from '../user-profile';
import { createEmailInvitationStore } from './email/createEmailInvitationStore';
import { emailInvitationTemplatePolicy, formatEmailInvitation } from './email/formatEmailInvitation';
import { createEmailInvitationCoreApi, createEmailInvitationServerApi } from './email/ports';
import { createFastCall } from './fast-call/createFastCall';

const PLAIN_LINK = 'https://vc.test/client?conference=1234';
/**
 * `{userName}` occurs twice and only the first is filled, so the expected results below end in a
 * literal `{userName}`. With no PIN the optional `pinText` becomes a dot, as in `1@s.`.
 */
const TEMPLATE: EmailInvitationTemplate = {
  subject: 'mailto:?subject=Join',
  body: {
    value: '&body={userName}|{conferenceUrl}|{dialedNumber}{pinText}|{userName}',
    optional: { pinText: { textWhenFilled: ', PIN {pin}', textWhenEmpty: '.' } },
  },
};

// Takes back the `navigator` that `startProfile` replaces, so that it doesn't leak into the next
// test.
afterEach(() => void vi.unstubAllGlobals());

/**
 * `answer` is called anew for each request, so a test can change what the server says between two
 * clicks.
 */
const serverAnswering = (answer: () => Promise<object>) => ({
  getServerUrl: () => 'vc.test',
  requestConference: vi.fn(() => ({
    promise: answer().then((settings) => ({ settings }) as ConferenceRecord),
    abort: noop,
  })),
});

function startProfile(answer: () => Promise<object>) {
  const copied: string[] = [];
  const opened: string[] = [];
  // Only `writeText` is provided, so a copy by `clipboard.write` would fail instead of being
  // recorded.
  vi.stubGlobal('navigator', { userAgent: '', clipboard: { writeText: async (text: string) => copied.push(text) } });
  const invitationServer = serverAnswering(answer);
  const coreApi = new ProfileCoreApi();
  // Counts the notices shown since the last `hide`, not all that were ever shown.
  let loadErrors = 0;
  const loadError = { show: () => void (loadErrors += 1), hide: () => void (loadErrors = 0) };
  coreApi.configure({ openExternalUrl: (url) => opened.push(url), loadError });
  const store = createUserProfileModule({ coreApi, invitationServer, serverApi: { requestProfileConnected: vi.fn() } });
  // Runs also when a test fails. One test destroys the store itself, so `destroy` has to bear a
  // second call.
  onTestFinished(store.destroy);
  // The moderator's rights are given for room 1234 alone, and `withPin` defaults to them: true
  // there, false for a room such as 99.
  store.executableActions.addConferenceModeratePermissions.execute('1234');
  return { store, ...store.executableActions, ...invitationServer, copied, opened, countLoadErrors: () => loadErrors };
}

// `btoa` turns the PIN 5678 into `NTY3OA==`, and the query string then writes each `=` as `%3D`.
test.each([
  ['a closed conference', { pin: 5678 }, `${PLAIN_LINK}&pin=NTY3OA%3D%3D`],
  ['an open conference', { pin: 5678, openConference: true }, PLAIN_LINK],
  ['a conference without a PIN', { pin: null }, PLAIN_LINK],
  ['a conference that may not be read', undefined, PLAIN_LINK],
])('a moderator’s link to %s', async (_, settings, link) => {
  // Missing settings stand for a refusal with 403, after which the link is made without a PIN
  // instead of failing.
  const { copyConnectionLink, copied } = startProfile(
    async () => settings ?? Promise.reject(createErrorByStatus(403, { status: 403 })),
  );
  await executeAction(copyConnectionLink, { room: '1234' });
  expect(copied).toEqual([link]);
});

test.each([503, 401])('while the server answers %i, nobody is invited without the PIN', async (status) => {
  let isAway = true;
  const { copyConnectionLink, sendInvitation, copied, opened, countLoadErrors } = startProfile(async () => {
    if (isAway) throw createErrorByStatus(status, { status });
    return { pin: 5678 };
  });
  await Promise.all([
    expect(executeAction(copyConnectionLink, { room: '1234' })).rejects.toThrow(),
    expect(executeAction(sendInvitation, { userName: 'Anna', conference: '1234' })).rejects.toThrow(),
  ]);
  // Two lookups fail, yet one notice remains, because each failure hides before it shows: the
  // count goes 0, 1, 0, 1.
  expect([copied, opened, countLoadErrors()]).toEqual([[], [], 1]);
  isAway = false;
  await executeAction(copyConnectionLink, { room: '1234' });
  // The new lookup hides the notice before it asks, and shows none since it succeeds.
  expect([copied.length, countLoadErrors()]).toEqual([1, 0]);
});

test('the PIN is not even asked for when it isn’t wanted', async () => {
  const { copyConnectionLink, copied, requestConference } = startProfile(async () => ({ pin: 5678 }));
  await executeAction(copyConnectionLink, { room: '1234', withPin: false });
  // Nothing asks for a PIN here, as the user doesn't moderate room 99. The given `serverUrl` takes
  // precedence over `vc.test`.
  await executeAction(copyConnectionLink, { room: '99', serverUrl: 'other.test' });
  expect(copied).toEqual([PLAIN_LINK, 'https://other.test/client?conference=99']);
  expect(requestConference).not.toHaveBeenCalled();
});

test('the end of the profile cancels all that waits for the server, and nothing is copied or opened', async () => {
  const answer = createDeferred<object>();
  const { store, copyConnectionLink, sendInvitation, copied, opened } = startProfile(() => answer.promise);
  const invite = () => executeAction(sendInvitation, { userName: 'Anna', conference: '1234' });
  const runs = [executeAction(copyConnectionLink, { room: '1234' }), invite(), invite()];
  // Comes before the answer, while all three runs still wait for it.
  store.destroy();
  answer.resolve({ pin: 1 });
  // Each rejection is turned into the verdict of `isCancelError`, so a run that failed for another
  // reason gives false and spoils the comparison.
  expect(await Promise.all(runs.map((run) => run.catch(isCancelError)))).toEqual([true, true, true]);
  // Lets everything that the late answer has set off run to its end; without this pause a late
  // copy or opening could escape the check below.
  await new Promise((resolve) => setImmediate(resolve));
  expect([copied, opened]).toEqual([[], []]);
});

test('the built-in invitation tells the PIN of an open conference too', async () => {
  const { sendInvitation, opened } = startProfile(async () => ({ pin: 5678, openConference: true }));
  await executeAction(sendInvitation, { userName: 'Anna', conference: '1234' });
  expect(opened).toEqual([expect.stringMatching(/^mailto:\?subject=[^&]+&body=Anna приглашает/)]);
  // The link's own `?` and `&` appear as `%3f` and `%26`, so they stay part of the mail's text and
  // don't begin new fields of the `mailto:` address.
  expect(opened[0]).toContain('https://vc.test/client%3fconference=1234%26pin=NTY3OA==%0A');
  expect(opened[0]).toContain('1234@vc.test;%0A%0A- Наберите PIN-код конференции 5678%23, после');
});

// A raw `&` would start another field of the mail, hence `%26bcc=x`. `$'` has a meaning in the
// replacement string of `String.replace`, where it inserts the text after the match; here it must
// come out as typed. A placeholder inside a name isn't filled either.
test.each([
  ['Anna', null, 'Anna'],
  ['Anna', '', 'Anna'],
  ['R&D #1 100%\n&bcc=x', undefined, 'R%26D %231 100%25%0A%26bcc=x'],
  ["$' {pinText}", undefined, "$' {pinText}"],
])('the name %j with the PIN %j stays text, in its first place only', (userName, pin, filled) => {
  expect(formatEmailInvitation({ userName, pin, conference: '1', serverUrl: 's' }, TEMPLATE)).toBe(
    `mailto:?subject=Join&body=${filled}|https://s/client%3fconference=1|1@s.|{userName}`,
  );
});

test.each([true, false, undefined])('a provided template with overwriteUserSettings %s', (overwriteUserSettings) => {
  const clientSettingsFromShell = { emailInvitationTemplate: { value: TEMPLATE, overwriteUserSettings } };
  expect(emailInvitationTemplatePolicy({ clientSettingsFromShell })).toBe(overwriteUserSettings ? TEMPLATE : undefined);
});

test.each([
  ['a refusal costs only the PIN', 403, true],
  ['for a guest also a server that answers nothing but calls does', 503, false],
])('the menu invites once at a time and only to a room, and %s', async (_, status, needsPin) => {
  // Read through `getRoom` at each call, so assigning it later is enough to make the invitation
  // available.
  let room: string | undefined;
  const opened: string[] = [];
  const store = createEmailInvitationStore({
    serverApi: createEmailInvitationServerApi(
      serverAnswering(() => Promise.reject(createErrorByStatus(status, { status }))),
    ),
    coreApi: createEmailInvitationCoreApi({
      connectionStateStore: { state: { getRoom: () => room, getDisplayName: () => ' ', getUser: () => '1001' } },
      getServerUrl: () => 's',
      getEmailInvitationTemplate: () => TEMPLATE,
      openExternalUrl: (url) => opened.push(url),
      loadError: { show: vi.fn(), hide: vi.fn() },
      needsPin,
    }),
  });
  onTestFinished(store.destroy);
  const { invite } = store.executableActions;
  expect(invite.canExecute()).toBe(false);

  room = '7';
  const first = executeAction(invite, undefined);
  // The first run is still waiting for the server, so the action can't be executed again until it
  // ends.
  await expect(executeAction(invite, undefined)).rejects.toThrow('not available');
  await first;
  // The display name is blank, so the user `1001` takes its place. Both lookups fail, and the mail
  // is opened without a PIN all the same.
  expect(opened).toEqual(['mailto:?subject=Join&body=1001|https://s/client%3fconference=7|7@s.|{userName}']);
  expect(invite.canExecute()).toBe(true);
});

// Without an error the call must also be available. The part before the `@` may hold dots and
// brackets, while capitals at the host's end or a label that ends in a hyphen are refused. The 131
// digits fail for their length alone.
test.each([
  ['1002', undefined],
  ['a.b[1]@my-host.example.org', undefined],
  ['1234@10.1.2.3', undefined],
  ['', 'fieldIsRequired'],
  ['1'.repeat(131), 'participantNumberIsTooLong'],
  ['10 02', 'participantNumberIsNotValid'],
  ['a@host.ORG', 'participantNumberIsNotValid'],
  ['a@host-.org', 'participantNumberIsNotValid'],
])('the number %j of a fast call', (number, error) => {
  const { state, commands } = createFastCall('1', { requestFastCall: vi.fn() });
  commands.setNumber(number);
  expect([state.errorNumber, state.isAvailableFastCall]).toEqual([error, !error]);
});

test('a fast call goes to the number alone, whatever its copy has brought along', async () => {
  const requestFastCall = vi.fn(async () => ({}));
  const { commands } = createFastCall('1', { requestFastCall });
  // U+202A and U+202C are invisible direction marks and U+00A0 is a no-break space. They are
  // dropped along with the outer blanks, whereas the plain space within `10 02` in the table above
  // remains an error.
  commands.setNumber(' \u202A10\u00A002\u202C ');
  await commands.submit();
  expect(requestFastCall).toHaveBeenCalledWith({ data: { conference: '1', number: '1002', type: 'SIP' } });
});

test('a second fast call replaces the first, whose late answer changes nothing', async () => {
  const answers = [createDeferred<object>(), createDeferred<object>()];
  const waiting = [...answers];
  // Hands out the answers in the order of the requests, so the first accepted `submit` waits for
  // `answers[0]`.
  const { state, commands } = createFastCall('1', { requestFastCall: () => waiting.shift()!.promise });
  // No number is set yet, so this must fail before it reaches `requestFastCall`; otherwise it
  // would use up the first answer.
  await expect(commands.submit()).rejects.toThrow('Invalid fast call fields');

  commands.setNumber('1002');
  const [first, second] = [commands.submit(), commands.submit()];
  answers[0]!.resolve({});
  await expect(first).rejects.toSatisfy(isCancelError);
  // The second call is still pending, and the first one's cancellation must not reset the status
  // they share.
  expect(state.status).toBe('REQUESTED');
  answers[1]!.reject(new Error('lost'));
  await expect(second).rejects.toThrow('lost');
  // Nothing is running any more, so `cancel` leaves the error of the last call in place.
  commands.cancel();
  expect(state.status).toBe('ERROR_UNKNOWN');
});
