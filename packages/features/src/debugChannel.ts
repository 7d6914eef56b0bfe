import createDebug from 'debug';

/** A named log channel. It formats `%s`, `%d`, `%o` and `%O`, and writes only while its name is switched on. */
export type DebugChannel = {
  (message: unknown, ...values: unknown[]): void;
  readonly enabled: boolean;
  readonly namespace: string;
  /** A channel with the same output, named after this one, the delimiter (a colon by default) and `name`. */
  extend(name: string, delimiter?: string): DebugChannel;
};

/** `output`: the stream of the console that the channel writes to. */
export function createDebugChannel(name: string, output: 'info' | 'warn' | 'error' = 'info'): DebugChannel {
  const channel = createDebug(name);
  channel.log = (...line: unknown[]) => console[output](...line);
  return channel;
}

/**
 * Switches on the channels whose names match, and all others off. `patterns` are separated by commas or blanks; `*`
 * stands for any text, and a pattern with "-" in front excludes.
 */
export function enableDebugChannels(patterns: string): void {
  createDebug.enable(patterns);
}

export function disableDebugChannels(): void {
  createDebug.disable();
}
