// What every build of page code shares: the client's own, the tests in Chromium and the measurements.

/** The model and view libraries come in one copy, however many packages ask for them. */
export const resolve = { dedupe: ['mobx', 'mobx-state-tree', 'react', 'react-dom'] };

export const target = {
  target: 'chrome120',
  // The first to know light-dark(), which would otherwise be rewritten and follow the system instead of the theme.
  cssTarget: 'chrome123',
};
