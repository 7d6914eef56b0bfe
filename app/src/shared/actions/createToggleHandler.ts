/** Makes handlers of switches that store their value. When that fails the switch stays as it is, and `log` hears why. */
export function createToggleHandler(log: (message: string, error: unknown) => void) {
  return <Value>(store: (value: Value) => unknown) =>
    (value: Value): void => {
      const run = async () => store(value);
      run().catch((error: unknown) => log('error', error));
    };
}
