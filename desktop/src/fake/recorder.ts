export interface RecordedCall {
  /** "window.show", "tray.setMenu", … */
  name: string;
  values: unknown[];
}

/** Every order that the shell gave, in order. */
export class Recorder {
  readonly calls: RecordedCall[] = [];

  readonly record = (name: string, ...values: unknown[]): void => {
    this.calls.push({ name, values });
  };

  /** The values of each call of that name. */
  callsOf(name: string): unknown[][] {
    return this.calls.filter((call) => call.name === name).map((call) => call.values);
  }
}
