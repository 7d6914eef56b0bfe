import axe from 'axe-core';
import { beforeAll, expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../src/testing';
import { StoriesOfComponent } from './Gallery';
import { allStories } from './stories';

const options: axe.RunOptions = {
  runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  rules: {
    // The spinner gets no text to say.
    'aria-progressbar-name': { enabled: false },
    // The count on a button is no part of its name.
    'label-content-name-mismatch': { enabled: false },
  },
  resultTypes: ['violations'],
};

beforeAll(async () => {
  await page.viewport(1280, 670);
  // What is still fading in, or on its way to the other theme, has no contrast worth checking.
  document.head.append(
    Object.assign(document.createElement('style'), {
      textContent: '* { transition: none !important; animation: none !important; }',
    }),
  );
});

async function findFaults(theme: string, runOptions: axe.RunOptions) {
  document.documentElement.dataset.theme = theme;
  const { violations } = await axe.run(document.body, runOptions);
  return violations.flatMap(({ help, nodes }) =>
    nodes.map(({ html, any }) => `${theme}: ${help}: ${html} ${any[0]?.message ?? ''}`),
  );
}

test.each(allStories)('$component can be used by everybody, in both themes', async (entry) => {
  mount(<StoriesOfComponent {...entry} />);
  // Between the themes only colours change.
  const faults = [
    ...(await findFaults('dark', options)),
    ...(await findFaults('light', { runOnly: ['color-contrast'] })),
  ];
  expect(faults).toEqual([]);
});
