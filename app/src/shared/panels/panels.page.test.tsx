/*
 * Browser tests of the panel that createAsideContentObserver builds and of the text for a
 * duration. One observable object serves as the intl store and as the source of the title's
 * values, so a single change to it tests both dependencies.
 */
import { mount } from '@pelora/clients-ui/testing';
import { locale, messagesDescriptors } from '@pelora/translations';
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { MessagesProvider, useMessages } from '../messages/MessagesProvider';
import { useDurationFormatter } from '../messages/useDurationFormatter';
import { createAsideContentObserver } from './AsideContent';

test("a panel follows its title's values and the language; the page's texts win over the application's", async () => {
  // The id of `close` is also one of the page's own texts, while `hint` exists only here. The
  // first must lose to the page's text and the second must still be found.
  const messages = { close: 'Overruled', count: 'Count {total}', hint: 'Only the application has this' };
  const state = observable({ locale: 'en', messages, total: 1 });
  const onClickClose = vi.fn();
  const Panel = createAsideContentObserver({
    title: { id: 'count' },
    getTitleValues: () => ({ total: state.total }),
    Content: function Content() {
      return useMessages()({ id: 'hint' });
    },
    AdditionalContent: () => <button type="button">Clear</button>,
    onClickClose,
  });
  mount(
    <MessagesProvider intlStore={state}>
      <Panel />
    </MessagesProvider>,
  );
  await expect.element(page.getByText(messages.hint)).toBeVisible();

  // Both changes land in one action. The heading must then read "Count 2", and the close button
  // must answer to its German name, not to "Overruled".
  runInAction(() => Object.assign(state, { total: 2, locale: 'de' }));
  await expect.element(page.getByRole('heading', { name: 'Count 2' })).toBeVisible();
  await page.getByRole('button', { name: locale.de[messagesDescriptors.close.id] }).click();
  expect(onClickClose).toHaveBeenCalledExactlyOnceWith();

  // The additional content stays out of the page until the first button is clicked.
  expect(page.getByRole('button', { name: 'Clear' }).query()).toBeNull();
  await page.getByRole('button').first().click();
  await expect.element(page.getByRole('button', { name: 'Clear' })).toBeVisible();
});

// Rounding comes before the split into minutes: 59_499 ms gives 59 seconds, but 59_500 ms gives
// 60, hence "1 minute 0 seconds". Minutes don't roll over into hours: 3725 seconds are 62 * 60 +
// 5.
test.each([
  [1000, '1 second'],
  [59_499, '59 seconds'],
  [59_500, '1 minute 0 seconds'],
  [3_725_000, '62 minutes 5 seconds'],
])('%i ms read "%s"', (duration, text) => {
  const Duration = () => useDurationFormatter()(duration);
  expect(mount(<Duration />).container.textContent).toBe(text);
});
