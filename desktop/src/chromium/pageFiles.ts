import { closeSync, fstatSync, openSync, read, readdirSync } from 'node:fs';
import { extname, join, relative, sep } from 'node:path';
import { promisify } from 'node:util';

import { describePagePolicy } from '../../../scripts/pagePolicy.mjs';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.wav': 'audio/wav',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.md': 'text/markdown; charset=utf-8',
};

/** All that a page may do in a sandbox but open windows: the engine refuses them and tells the host the address. */
const NO_NEW_WINDOWS =
  'sandbox allow-scripts allow-same-origin allow-forms allow-modals allow-downloads allow-pointer-lock ' +
  'allow-orientation-lock allow-presentation';

export interface FileResponse {
  status: number;
  headers: Record<string, string>;
  body: Buffer;
}

const readAt = promisify(read);

/**
 * The page's build folder as a web server would show it, and as it was when it was opened: a newer version may take the
 * place of its files while the page still loads parts of itself. Nothing outside the folder can be reached.
 */
export class PageFiles {
  /** The opened files by their paths below the folder, as an address has them. */
  readonly #files = new Map<string, number>();

  constructor(private readonly folder: string) {}

  /** Takes some milliseconds for hundreds of files, and many times as long one by one in the background. */
  open(): void {
    for (const entry of readdirSync(this.folder, { recursive: true, withFileTypes: true })) {
      if (!entry.isFile()) continue;
      const path = join(entry.parentPath, entry.name);
      this.#files.set(`/${relative(this.folder, path).replaceAll(sep, '/')}`, openSync(path, 'r'));
    }
  }

  async read(url: string): Promise<FileResponse> {
    const path = findPath(url);
    const file = this.#files.get(path);
    const body = file !== undefined && (await readWhole(file).catch(() => undefined));
    if (!body) return { status: 404, headers: { 'Content-Type': 'text/plain' }, body: Buffer.from('Not found') };
    const type = TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream';
    const headers: Record<string, string> = { 'Content-Type': type, 'X-Content-Type-Options': 'nosniff' };
    if (type.startsWith('text/html'))
      headers['Content-Security-Policy'] = `${NO_NEW_WINDOWS}; ${describePagePolicy(body.toString())}`;
    return { status: 200, headers, body };
  }

  close(): void {
    for (const file of this.#files.values()) closeSync(file);
    this.#files.clear();
  }
}

function findPath(url: string): string {
  try {
    const path = decodeURIComponent(new URL(url).pathname);
    return path.endsWith('/') ? `${path}index.html` : path;
  } catch {
    return '';
  }
}

/** From its start, however often it has been read before. */
async function readWhole(file: number): Promise<Buffer> {
  const { size } = fstatSync(file);
  const content = Buffer.alloc(size);
  for (let length = 0; length < size;) {
    const { bytesRead } = await readAt(file, content, length, size - length, length);
    if (bytesRead === 0) throw new Error('The file has been cut short');
    length += bytesRead;
  }
  return content;
}
