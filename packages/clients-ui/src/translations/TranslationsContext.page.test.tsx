/*
 * Checks that texts change with the language even below a memoised component, and which language
 * applies without a provider.
 */
import { uiCatalogs } from '@pelora/translations';
import { memo } from 'react';
import { expect, test } from 'vitest';

import { mount } from '../testing';
import { TranslationsContext, useFormatMessage } from './index';

/**
 * Is drawn again only when `text` is another function, so a formatter that kept its identity would
 * leave the old language on the page.
 */
const Label = memo(function Label({ text }: { text: ReturnType<typeof useFormatMessage> }) {
  return <p>{text({ id: 'takeControl' })}</p>;
});

function Screen() {
  return <Label text={useFormatMessage()} />;
}

test('texts follow the language of the page, also in memoised components', async () => {
  let locale = 'en';
  const listeners = new Set<() => void>();
  const translations = {
    getLocale: () => locale,
    formatMessage: ({ id }: { id: string }) => `${id} (${locale})`,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
  const { container, unmount } = mount(
    <TranslationsContext value={translations}>
      <Screen />
    </TranslationsContext>,
  );
  expect(container.textContent).toBe('takeControl (en)');

  // The locale changes before the listeners run, because they make React read `getLocale` again
  // and compare.
  locale = 'de';
  for (const listener of listeners) listener();
  // The redraw may follow later, so this assertion retries.
  await expect.element(container).toHaveTextContent('takeControl (de)');

  unmount();
  expect(listeners.size).toBe(0);
});

test('without a provider the texts are Russian', () => {
  expect(mount(<Screen />).container.textContent).toBe(uiCatalogs.ru.takeControl);
});
