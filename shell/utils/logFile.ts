import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs';
import { join } from 'node:path';

import type { LogLevel, LogOutput } from './shellLog';

export const MAIN_LOG = 'main.log';
export const MAIN_OLD_LOG = 'main.old.log';
const SIZE_LIMIT = 31_457_280;
const FILE_LEVELS: ReadonlySet<LogLevel> = new Set(['error', 'warn', 'info']);

/**
 * "main.log" of a folder. Before it outgrows the limit it becomes "main.old.log" and a new one begins. Lines are on
 * the disk when `write` returns, so that the last ones before a crash are there.
 */
export class LogFile implements LogOutput {
  readonly #path: string;
  readonly #oldPath: string;
  #size: number;
  /** What first kept a line from being written. */
  failure: unknown;

  constructor(
    folder: string,
    private readonly limit = SIZE_LIMIT,
    private readonly now = () => new Date(),
  ) {
    mkdirSync(folder, { recursive: true });
    this.#path = join(folder, MAIN_LOG);
    this.#oldPath = join(folder, MAIN_OLD_LOG);
    this.#size = this.#readSize();
  }

  write(level: LogLevel, text: string, label?: string) {
    if (!FILE_LEVELS.has(level)) return;
    const line = `[${this.now().toISOString()}] [${level}]${label ? ` (${label})` : ''} ${text}\n`;
    const length = Buffer.byteLength(line);
    try {
      if (this.#size + length > this.limit) {
        // Another start of the client writes here too, and may have moved the file already.
        this.#size = this.#readSize();
        if (this.#size > 0 && this.#size + length > this.limit) {
          renameSync(this.#path, this.#oldPath);
          this.#size = 0;
        }
      }
      appendFileSync(this.#path, line);
      this.#size += length;
    } catch (error) {
      // A full disk must not end a call.
      if (this.failure === undefined) console.error(`The log can't be written: ${String(error)}`);
      this.failure ??= error;
    }
  }

  #readSize(): number {
    return statSync(this.#path, { throwIfNoEntry: false })?.size ?? 0;
  }
}
