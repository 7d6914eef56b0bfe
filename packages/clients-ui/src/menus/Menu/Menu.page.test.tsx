/*
 * Checks how Menu and ToggleMenu open, close, hold back keys and treat the focus, with real clicks
 * and keys in a browser. Many tests mount `Example`, whose button More toggles a panel with the
 * button Rename. Some put a keydown listener on the document to see which keys get past an open
 * menu, and take it off when the test ends, so that it can't count the keys of later tests.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount, pressByScreenReader } from '../../testing';
import { ToggleMenu } from '../ToggleMenu/ToggleMenu';
import { Menu, type MenuAnchorState, type MenuOptions } from './Menu';

const renderAnchor = ({ isActive, toggle }: MenuAnchorState) => (
  <button type="button" aria-pressed={isActive} onClick={toggle}>
    More
  </button>
);
/**
 * A locator looks for its element at each use, so these two can be shared by the tests and survive
 * a new mount.
 */
const anchor = page.getByRole('button', { name: 'More' });
const item = page.getByRole('button', { name: 'Rename' });

/**
 * Stands for a page with a menu. React handles the press on Deaf at its root, so stopping the
 * native event there keeps it from bubble listeners on the document, while capture listeners there
 * have already run.
 */
function Example({ Kind = Menu, ...options }: Partial<MenuOptions> & { Kind?: typeof Menu | typeof ToggleMenu }) {
  return (
    <>
      <Kind renderAnchor={renderAnchor} {...options}>
        <button type="button">Rename</button>
      </Kind>
      <p style={{ marginTop: 200 }}>Elsewhere</p>
      <p onPointerDown={(event) => event.nativeEvent.stopImmediatePropagation()}>Deaf</p>
    </>
  );
}

test.each([Menu, ToggleMenu])('opens at its anchor, and closes by Escape or a press elsewhere (%o)', async (Kind) => {
  const onChangeVisible = vi.fn();
  mount(<Example Kind={Kind} onChangeVisible={onChangeVisible} />);
  await anchor.click();
  await item.click();
  await userEvent.keyboard('{Escape}');
  await expect.element(item).not.toBeInTheDocument();

  await anchor.click();
  await expect.element(item).toBeVisible();
  await page.getByText('Elsewhere').click();
  await expect.element(item).not.toBeInTheDocument();

  await anchor.click();
  // The second press on the anchor must do no more than close. Were it taken for a press elsewhere
  // as well, `toggle` could open the menu again.
  await anchor.click();
  await expect.element(item).not.toBeInTheDocument();
  // One false comes at mount, then a true and a false for each of the three rounds, which makes
  // seven calls.
  expect(onChangeVisible.mock.calls.flat()).toEqual([false, true, false, true, false, true, false]);
});

test.each([Menu, ToggleMenu])('Escape closes the menu, not yet the dialog around (%o)', async (Kind) => {
  const onKeyOfDialog = vi.fn();
  document.addEventListener('keydown', onKeyOfDialog);
  onTestFinished(() => document.removeEventListener('keydown', onKeyOfDialog));
  mount(<Example Kind={Kind} />);
  await anchor.click();
  // Without focus in the menu or on its anchor the key goes to the body, and must close the menu
  // all the same.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}');
  await expect.element(item).not.toBeInTheDocument();
  // The first Escape is used up by the menu and doesn't arrive at the document; the second finds
  // no open menu and does.
  expect(onKeyOfDialog).not.toHaveBeenCalled();
  await userEvent.keyboard('{Escape}');
  expect(onKeyOfDialog).toHaveBeenCalledOnce();
});

test.each([
  [Menu, 'dialog'],
  [ToggleMenu, 'group'],
] as const)('Enter does nothing behind an open menu, but all in what lies above (%o in a %s)', async (Kind, role) => {
  const onKeyBehind = vi.fn<() => void>();
  document.addEventListener('keydown', onKeyBehind);
  onTestFinished(() => document.removeEventListener('keydown', onKeyBehind));
  // `isAsked` adds a dialog after the menu is open, so the menu is no longer what lies on top.
  const show = (isAsked: boolean) => (
    <>
      <div role={role}>
        <Kind renderAnchor={renderAnchor}>
          <select aria-label="Mic" />
        </Kind>
      </div>
      {isAsked && <div role="dialog">Sure?</div>}
    </>
  );
  const { update } = mount(show(false));
  await anchor.click();
  const field = page.getByLabelText('Mic').element() as HTMLElement;
  field.focus();
  await userEvent.keyboard('{Enter}');
  // Enter is held back in both cases: with the focus in a field of the panel, and with no focus at
  // all.
  field.blur();
  await userEvent.keyboard('{Enter}');
  expect(onKeyBehind).not.toHaveBeenCalled();

  update(show(true));
  await userEvent.keyboard('{Enter}');
  expect(onKeyBehind).toHaveBeenCalledOnce();
  update(show(false));
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByLabelText('Mic')).not.toBeInTheDocument();
  // Forgets the earlier calls, so that the one expected below can only come from the Enter after
  // the menu has closed.
  onKeyBehind.mockClear();
  await userEvent.keyboard('{Enter}');
  expect(onKeyBehind).toHaveBeenCalledOnce();
});

test('a press that its own handler stops closes only a menu that stands in place', async () => {
  const { update } = mount(<Example />);
  await anchor.click();
  await page.getByText('Deaf').click();
  await expect.element(item).toBeVisible();

  // The new key makes React drop the first example with its open menu and mount another, which
  // starts closed.
  update(<Example key="in place" Kind={ToggleMenu} />);
  await anchor.click();
  await expect.element(item).toBeVisible();
  await page.getByText('Deaf').click();
  await expect.element(item).not.toBeInTheDocument();
});

// The 60vh above the anchor and the 70vh of the last paragraph are together more than the window,
// so the panel can't show all of its content below.
test('a menu that is higher than the room at its anchor scrolls, and stays in the window', async () => {
  mount(
    <div style={{ paddingTop: '60vh' }}>
      <Menu renderAnchor={renderAnchor}>
        <p>First</p>
        <p style={{ height: '70vh' }}>Last</p>
      </Menu>
    </div>,
  );
  await anchor.click();
  await expect.element(page.getByText('First')).toBeInViewport();
  (page.getByText('Last').element() as HTMLElement).scrollIntoView({ block: 'end' });
  await expect.element(page.getByText('First')).not.toBeInViewport();
  // The scrolling must happen inside the panel, not in the page.
  expect(window.scrollY).toBe(0);
});

// Below the anchor there is less than 40vh. A height of 10vh fits there, but 50vh doesn't, while
// the 60vh above have room for it.
test('a menu whose content grows moves to the side where it has room', async () => {
  const renderMenu = (height: string) => (
    <div style={{ paddingTop: '60vh' }}>
      <Menu renderAnchor={renderAnchor}>
        <p style={{ height }}>Found</p>
      </Menu>
    </div>
  );
  const { update } = mount(renderMenu('10vh'));
  await anchor.click();
  const getTop = (locator: typeof anchor) => locator.element().getBoundingClientRect().top;
  await expect.poll(() => getTop(page.getByText('Found'))).toBeGreaterThan(getTop(anchor));
  update(renderMenu('50vh'));
  await expect.poll(() => getTop(page.getByText('Found'))).toBeLessThan(getTop(anchor));
  // The whole paragraph must be in view, not just a part of it.
  await expect.element(page.getByText('Found')).toBeInViewport({ ratio: 1 });
});

/**
 * From a fresh page the first Tab reaches the anchor, as nothing before it takes the focus.
 */
const pressByKey = async () => {
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
};

test.each<[string, () => unknown]>([
  ['key', pressByKey],
  ['screen reader', () => pressByScreenReader(anchor)],
])('opened by %s, a menu takes the focus and gives it back', async (_, press) => {
  mount(<Example />);
  await press();
  await expect.element(item).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(anchor).toHaveFocus();
});

test.each([Menu, ToggleMenu])('the arrow keys, Home and End lead through a menu (%o)', async (Kind) => {
  const onKeyOfPage = vi.fn();
  document.addEventListener('keydown', onKeyOfPage);
  onTestFinished(() => document.removeEventListener('keydown', onKeyOfPage));
  mount(
    <Kind renderAnchor={renderAnchor}>
      {['One', 'Two', 'Three', 'Four'].map((name) => (
        <button key={name} type="button" disabled={name === 'Two'}>
          {name}
        </button>
      ))}
      <input aria-label="Name" />
    </Kind>,
  );
  (anchor.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('One')).toBeVisible();
  // Back to the anchor, so that the first arrow key has to lead into the panel from outside.
  (anchor.element() as HTMLElement).focus();
  // The Enter that opened the menu is not part of what is counted.
  onKeyOfPage.mockClear();
  const reached: (string | null | undefined)[] = [];
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp', 'ArrowUp', 'End', 'Home']) {
    await userEvent.keyboard(`{${key}}`);
    const { activeElement: focused } = document;
    // The field is known by its label and has no text; the buttons have no label, so their text is
    // taken.
    reached.push(focused?.ariaLabel ?? focused?.textContent);
    // From the text field, which has its own use for these keys, only Tab leads on.
    if (focused?.matches('input')) (page.getByText('Four').element() as HTMLElement).focus();
  }
  // Two is disabled and skipped. Down gives One, then Three; Up gives One, then wraps round to
  // Name. From there the loop moves the focus to Four, so the next Up gives Three. End gives Name,
  // and Home, again from Four, gives One.
  expect(reached).toEqual(['One', 'Three', 'One', 'Name', 'Three', 'Name', 'One']);
  expect(onKeyOfPage).not.toHaveBeenCalled();
});

test('Tab leads out of a menu back to its anchor, and on from there', async () => {
  mount(
    <>
      <Example />
      <input aria-label="Message" />
    </>,
  );
  // The panel holds a single button, so Tab and Shift+Tab both lead out of it at once, over either
  // edge.
  for (const key of ['{Tab}', '{Shift>}{Tab}{/Shift}']) {
    (anchor.element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(item).toHaveFocus();
    await userEvent.keyboard(key);
    await expect.element(anchor).toHaveFocus();
    await userEvent.tab();
    await expect.element(page.getByRole('textbox')).toHaveFocus();
    // The menu must be closed before the second round, where Enter would otherwise close it
    // instead of opening it.
    await expect.element(item).not.toBeInTheDocument();
  }
});

test('a menu that only its owner closes stays when the focus leaves it', async () => {
  mount(
    <>
      <Example canClose={false} />
      <input aria-label="Message" />
    </>,
  );
  // Opened by key, the menu takes the focus, so the click on the field below really moves it out
  // of the panel.
  (anchor.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(item).toHaveFocus();
  const input = page.getByRole('textbox');
  await input.click();
  await expect.element(input).toHaveFocus();
  await expect.element(item).toBeVisible();
});

test('a menu that opens by itself leaves the focus alone', async () => {
  const show = (parentOpen: boolean) => (
    <>
      <input aria-label="Message" />
      <Example parentOpen={parentOpen} />
    </>
  );
  const { update } = mount(show(false));
  const input = page.getByRole('textbox');
  // The focus has to be in the field before the owner opens the menu, or there would be nothing to
  // lose.
  await input.click();
  update(show(true));
  await expect.element(item).toBeVisible();
  await expect.element(input).toHaveFocus();
});

test('an owner that keeps the state decides it', async () => {
  const setParentOpen = vi.fn();
  const { update } = mount(<Example parentOpen={false} setParentOpen={setParentOpen} />);
  await anchor.click();
  // The click merely asks for the change: `parentOpen` is still false, so the menu stays closed.
  expect(setParentOpen.mock.calls).toEqual([[true]]);
  await expect.element(item).not.toBeInTheDocument();

  update(<Example parentOpen setParentOpen={setParentOpen} canClose={false} />);
  await userEvent.keyboard('{Escape}');
  await page.getByText('Elsewhere').click();
  // With `canClose` false neither Escape nor a press elsewhere asks the owner, so the call from
  // the first click remains the only one.
  expect(setParentOpen.mock.calls).toEqual([[true]]);
  await expect.element(item).toBeVisible();
});

// The box is 120 pixels high and the filler 800, so scrolling by 400 takes the anchor out of
// sight. The panel is hidden but not closed: scrolling back shows it without another click.
test('a panel hides while its anchor is scrolled out of sight', async () => {
  const { container } = mount(
    <div style={{ height: 120, overflow: 'auto' }}>
      <Example />
      <div style={{ height: 800 }} />
    </div>,
  );
  const panel = page.getByText('Rename');
  await anchor.click();
  await expect.element(panel).toBeVisible();
  const scroller = container.firstElementChild!;
  scroller.scrollTop = 400;
  await expect.element(panel).not.toBeVisible();
  scroller.scrollTop = 0;
  await expect.element(panel).toBeVisible();
});
