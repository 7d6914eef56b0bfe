/** Collects what no test may leave behind: uncaught errors, unhandled rejections and missing texts. */
export function watchProblems(): () => unknown[] {
  const problems: unknown[] = [];
  const listening = new AbortController();
  // Without an error it is the browser's remark on a resize that took two frames.
  window.addEventListener('error', ({ error }) => error && problems.push(error), listening);
  window.addEventListener('unhandledrejection', ({ reason }) => problems.push(reason), listening);

  const { error, warn } = console;
  const watch =
    (write: (...values: unknown[]) => void) =>
    (...values: unknown[]) => {
      problems.push(...values.filter((value) => typeof value === 'string' && value.includes('[Intl]')));
      write(...values);
    };
  Object.assign(console, { error: watch(error), warn: watch(warn) });

  return () => {
    listening.abort();
    Object.assign(console, { error, warn });
    return problems;
  };
}
