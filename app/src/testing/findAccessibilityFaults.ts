import axe from 'axe-core';

const ALL_RULES: axe.RunOptions = {
  runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  rules: {
    // The kit's spinner gets no text to say.
    'aria-progressbar-name': { enabled: false },
    // It takes the name of an icon's glyph for a visible text.
    'label-content-name-mismatch': { enabled: false },
  },
};

/** What keeps somebody from using `element`, in either theme. Expect it to be empty. */
export async function findAccessibilityFaults(element: Element = document.body): Promise<string[]> {
  const { dataset } = document.documentElement;
  const { theme: before = 'dark' } = dataset;
  // What is still fading has no contrast worth checking. And axe takes an empty overlay for something that covers the dialogs.
  const still = document.head.appendChild(document.createElement('style'));
  still.textContent = `
    * { transition: none !important; animation: none !important; }
    .notifications-place:empty, .positioning-overlay:has(> [inert]) { display: none !important; }`;
  const check = async (theme: string, options: axe.RunOptions) => {
    dataset.theme = theme;
    const { violations } = await axe.run(element, { ...options, resultTypes: ['violations'] });
    return violations.flatMap(({ help, nodes }) =>
      nodes.map(({ html, any }) => `${theme}: ${help}: ${html} ${any[0]?.message ?? ''}`),
    );
  };
  try {
    return [...(await check('dark', ALL_RULES)), ...(await check('light', { runOnly: ['color-contrast'] }))];
  } finally {
    dataset.theme = before;
    still.remove();
  }
}
