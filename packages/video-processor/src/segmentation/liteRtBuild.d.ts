declare module '@litertjs/core/wasm/litert_wasm_compat_internal.js' {
  import type { LiteRt } from '@litertjs/core';

  /** Starts the runtime itself, below the package's own functions, which are made for pages and their graphics card. */
  export default function createRuntime(options: {
    locateFile(name: string): string;
    print(text: string): void;
    printErr(text: string): void;
  }): Promise<LiteRt['liteRtWasm']>;
}
