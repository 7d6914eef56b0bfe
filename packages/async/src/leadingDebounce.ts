/** `cancel` forgets the last call, so that the next one runs whenever it comes. */
export type LeadingDebounce<Parameters extends unknown[], Result> = ((...parameters: Parameters) => Result) & {
  cancel(): void;
};

/**
 * The first call runs at once. Each further call within `ms` of the one before it gets the first one's result, so that a
 * hammered button acts once.
 */
export function createLeadingDebounce<Parameters extends unknown[], Result>(
  run: (...parameters: Parameters) => Result,
  ms: number,
): LeadingDebounce<Parameters, Result> {
  let last: { result: Result } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const cancel = () => {
    clearTimeout(timer);
    last = undefined;
  };
  const debounced = (...parameters: Parameters) => {
    last ??= { result: run(...parameters) };
    clearTimeout(timer);
    timer = setTimeout(cancel, ms);
    return last.result;
  };
  return Object.assign(debounced, { cancel });
}
