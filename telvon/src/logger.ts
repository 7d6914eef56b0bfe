import createDebug from 'debug';

import { name as title } from './constants';

type Channel = createDebug.Debugger;

/**
 * Three named channels of one class: "Telvon:<Class>", "Telvon:WARN:<Class>" and "Telvon:ERROR:<Class>". Each writes
 * only while its name is switched on, and takes a format text with %s, %o and so on.
 */
export class Logger {
  readonly #debug: Channel;
  readonly #warn: Channel;
  readonly #error: Channel;

  constructor(className?: string) {
    const end = className ? `:${className}` : '';
    this.#debug = createChannel(`${title}${end}`, (...line) => console.info(...line));
    this.#warn = createChannel(`${title}:WARN${end}`, (...line) => console.warn(...line));
    this.#error = createChannel(`${title}:ERROR${end}`, (...line) => console.error(...line));
  }

  get debug(): Channel {
    return this.#debug;
  }

  get warn(): Channel {
    return this.#warn;
  }

  get error(): Channel {
    return this.#error;
  }
}

function createChannel(namespace: string, write: (...line: unknown[]) => void): Channel {
  const channel = createDebug(namespace);
  channel.log = write;
  return channel;
}
