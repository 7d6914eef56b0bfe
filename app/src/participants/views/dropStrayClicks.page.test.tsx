/*
 * Tries out in a real browser which clicks count when the list moves under the pointer. openPanel
 * draws the panel over a filled store, notes the commands in `asked` instead of sending them, and
 * lets the test move the clock of events by hand. A test rests the mouse on a button, shifts the
 * rows through `fill`, clicks, and compares `asked` with what should have been heard.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, type Locator, page } from 'vitest/browser';

import { startQuietPage } from '../../testing';
import { ModerationParticipantsTab } from '../late';
import { listOf, person } from '../testRecords';

type Panel = Awaited<ReturnType<typeof openPanel>>;

/**
 * The group is found by the start of its name, since its title ends in a count that changes.
 */
const row = (group: RegExp, name: string) =>
  page.getByRole('group', { name: group }).getByRole('listitem').filter({ hasText: name });
const microphone = (name: string) => row(/^Participate/, name).getByRole('button', { name: 'Microphone on' });

/** The moderator's panel, with a clock that is moved by hand, and what was asked of the server. */
async function openPanel(height?: number) {
  const { root, show } = await startQuietPage();
  const { participantsStore: store } = root;
  const asked: string[] = [];
  // Stands in for an action and notes its name and the number, as in `disableMic 2`.
  const record = (action: string) => async (number: string) => void asked.push(`${action} ${number}`);
  const { userParticipantsActions } = root;
  const recorders = Object.keys(userParticipantsActions).map((action) => [action, record(action)] as const);
  const actions = { ...userParticipantsActions, ...Object.fromEntries(recorders) };
  const sources = {
    getParticipants: store.getAllParticipants,
    getPurgatoryParticipants: store.getPurgatoryParticipants,
    hasEnabledStream: () => false,
    hasAvailableOpenRemoteBrowser: () => false,
    hasAvailableChangeWatermark: () => true,
    openRemoteBrowser: vi.fn(),
    openChangeWatermark: vi.fn(),
  };
  // Replaces all participants. The first `speakers` of the four get volume 90 and the others 5, so
  // `speakers: 2` makes Person 1 and Person 2 loud. What a call leaves out falls back to its
  // default, not to the last value.
  const fill = ({ speakers = 1, waiting = ['7', '8'] }) =>
    store.setParticipants({
      ...listOf(...['1', '2', '3', '4'].map((each, index) => person(each, { volume: index < speakers ? 90 : 5 }))),
      purgatoryParticipants: waiting.map((number) => ({ number, name: `Guest ${number}` })),
    });
  // Two steps, so that the volume of Person 1 rises from 5 to 90 instead of being high from the
  // start.
  fill({ speakers: 0 });
  fill({});
  show(
    <div data-testid="column" style={{ height, overflow: 'auto' }}>
      <ModerationParticipantsTab sources={sources} actions={actions} />
    </div>,
  );

  let now = 10_000;
  // An event keeps the time at which it was first asked for, so all listeners see the same one,
  // even if `pass` is called in between.
  const times = new WeakMap<Event, number>();
  const clock = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockImplementation(function (this: Event) {
    times.set(this, times.get(this) ?? now);
    return times.get(this)!;
  });
  // The prototype is shared by the whole page, so later tests would otherwise run on this clock.
  onTestFinished(() => clock.mockRestore());
  return { asked, fill, pass: (ms: number) => void (now += ms) };
}

const findMiddle = (locator: Locator) => {
  const { x, y, width, height } = locator.element().getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2 };
};

/** Rests the mouse there, and returns how to click without moving it. */
async function restOn(locator: Locator) {
  await locator.hover();
  // Taken before the list moves. A click through the locator would follow the button to its new
  // place, while this one stays at the point, whoever is there by then.
  const { x, y } = findMiddle(locator);
  return () => page.elementLocator(document.body).click({ position: { x, y }, force: true });
}

/** One more, so that all others stand a row further down. */
async function speak({ fill }: Panel) {
  fill({ speakers: 2 });
  await expect.element(row(/^Sound/, 'Person 2')).toBeVisible();
}

// `hit` is what the same point does once the wait is over. For Person 3 it is `disableMic 2`,
// because one more row above has pushed Person 2 to that point.
test.each([
  { what: 'a person', aim: () => microphone('Person 3'), move: speak, hit: 'disableMic 2' },
  {
    what: 'somebody who waits',
    aim: () => row(/^Waiting/, 'Guest 7').getByRole('button', { name: 'Connect to conference' }),
    move: async ({ fill }: Panel) => {
      fill({ waiting: ['8'] });
      await expect.element(row(/^Waiting/, 'Guest 7')).not.toBeInTheDocument();
    },
    hit: 'connectUserToConference 8',
  },
  {
    what: 'an entry of an open menu',
    aim: () => page.getByText('Disconnect', { exact: true }),
    open: () =>
      row(/^Participate/, 'Person 1')
        .getByRole('button', { name: 'Actions' })
        .click(),
    move: speak,
    hit: 'moveToSpectators 1',
  },
])('a click that was meant for another does nothing to $what', async ({ aim, open, move, hit }) => {
  const panel = await openPanel();
  await open?.();
  const click = await restOn(aim());
  const before = findMiddle(aim());
  panel.pass(1000);
  await move(panel);
  // Waits until the target has gone or moved, as a click before that would still rightly reach it.
  await vi.waitUntil(() => !aim().query() || findMiddle(aim()).y !== before.y);
  await click();
  await click();
  expect(panel.asked).toEqual([]);
  // The list moved at 11,000, so clicks are dropped until 11,400. The two above came at 11,000,
  // and the next comes at 11,400, which is no longer before the limit.
  panel.pass(400);
  await click();
  expect(panel.asked).toEqual([hit]);
});

test('whoever lets in one after the other is heard as soon as the next has come, but lets in one by a double click', async () => {
  const panel = await openPanel();
  const connect = (name: string) => row(/^Waiting/, name).getByRole('button', { name: 'Connect to conference' });
  const click = await restOn(connect('Guest 7'));
  await click();
  panel.pass(1000);
  panel.fill({ waiting: ['8'] });
  await expect.element(row(/^Waiting/, 'Guest 7')).not.toBeInTheDocument();
  await click();
  expect(panel.asked).toEqual(['connectUserToConference 7']);
  // Half the usual wait is enough, since the row that went was the one last pressed. The limit is
  // 11,200, and the next click comes just then.
  panel.pass(200);
  await click();
  expect(panel.asked).toEqual(['connectUserToConference 7', 'connectUserToConference 8']);
});

test.each([
  { what: 'another person', aim: () => microphone('Person 4'), hit: 'disableMic 4' },
  {
    what: 'another button of who has come',
    aim: () => row(/^Participate/, 'Person 2').getByRole('button', { name: 'Camera on' }),
    hit: 'disableCamera 2',
  },
])('whoever moves on to $what is heard at once', async ({ aim, hit }) => {
  const panel = await openPanel();
  await microphone('Person 3').hover();
  panel.pass(1000);
  await speak(panel);
  // The clock has stood still since the list moved, so it is the way of the mouse that makes this
  // click count: to another row, or far enough within the same one.
  await aim().click();
  expect(panel.asked).toEqual([hit]);
});

test('whoever scrolls is heard at once', async () => {
  const panel = await openPanel(300);
  const click = await restOn(microphone('Person 3'));
  panel.pass(1000);
  const column = page.getByTestId('column').element();
  // Listens before scrolling, so that the event can't be missed.
  const scrolled = new Promise((resolve) => column.addEventListener('scroll', resolve, { once: true }));
  // One row back, which brings Person 2 under the mouse. No time passes before the click.
  column.scrollBy(0, -row(/^Participate/, 'Person 3').element().clientHeight);
  await scrolled;
  await click();
  expect(panel.asked).toEqual(['disableMic 2']);
});

test("a finger's tap does nothing to who has come between its two halves", async () => {
  const panel = await openPanel();
  await expect.element(microphone('Person 3')).toBeVisible();
  const { x, y } = findMiddle(microphone('Person 3'));
  // The touch is sent in coordinates of the outer page, while the button is measured inside the
  // test's frame, which may be drawn smaller. At a scale of 0.5, an x of 100 lies 50 from the
  // frame's left edge.
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  const touch = async (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) => {
    await cdp().send('Input.dispatchTouchEvent', { type, touchPoints });
  };
  // On `window` the capture phase comes before that on `document`, so this hears the click even
  // when it is dropped there.
  const clicked = new Promise((resolve) => window.addEventListener('click', resolve, { capture: true, once: true }));
  await touch('touchStart', [{ x: frame.x + x * scale, y: frame.y + y * scale }]);
  await speak(panel);
  await touch('touchEnd', []);
  await clicked;
  expect(panel.asked).toEqual([]);
});
