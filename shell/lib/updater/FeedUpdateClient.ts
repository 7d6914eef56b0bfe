import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { createWriteStream } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { get } from 'node:https';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { json } from 'node:stream/consumers';

import type { Application } from '@pelora/desktop';
import { hasHigherSemanticVersion, mapToSemanticVersion } from '@pelora/utils';

import type { AutoUpdateClient, AutoUpdateEvents, UpdateInfo } from './autoUpdateClient';

/** What the feed holds for each system. */
const SYSTEMS = {
  win32: { document: 'windows.json', extension: 'exe' },
  darwin: { document: 'mac.json', extension: 'pkg' },
};

const SILENCE_LIMIT_MS = 30_000;

/** The newest release, as the feed announces it. */
interface Release extends UpdateInfo {
  /** Address of the installer, absolute or relative to the feed. */
  file: string;
  /** Its SHA-512 digest in hexadecimal digits. */
  sha512: string;
}

interface Options {
  application: Pick<Application, 'once'>;
  /** The version that is running. */
  version: string;
  /** Belongs to the updater alone, which empties it before each download. */
  folder: string;
  system: keyof typeof SYSTEMS;
  /** Certificates to trust instead of the usual ones. */
  ca?: string;
  startInstaller?: (path: string) => void;
}

/**
 * Updates from a folder on a web server. Only https will do: what is installed must have the digest that the feed
 * names, and so the feed has to be the maker's own.
 */
export class FeedUpdateClient extends EventEmitter<AutoUpdateEvents> implements AutoUpdateClient {
  #feed: URL | undefined;
  #release: Release | undefined;
  #installer: string | undefined;

  constructor(private readonly options: Options) {
    super();
  }

  setFeedURL(url: string): void {
    const feed = new URL(url);
    if (feed.protocol !== 'https:') throw new Error('The update feed must use https');
    if (!feed.pathname.endsWith('/')) feed.pathname += '/';
    this.#feed = feed;
  }

  async checkForUpdates(): Promise<UpdateInfo> {
    try {
      const release = await this.#readFeed();
      const [offered, running] = [release.version, this.options.version].map(mapToSemanticVersion);
      const isNewer = offered !== undefined && running !== undefined && hasHigherSemanticVersion(offered, running);
      this.#release = isNewer ? release : undefined;
      if (isNewer) this.emit('update-available', { version: release.version });
      else this.emit('update-not-available');
      return { version: release.version };
    } catch (error) {
      this.emit('error', error as Error);
      throw error;
    }
  }

  async downloadUpdate(): Promise<void> {
    const release = this.#release;
    if (!release) throw new Error('No update was found');
    const { folder, system } = this.options;
    this.#installer = undefined;
    await rm(folder, { recursive: true, force: true });
    await mkdir(folder, { recursive: true });

    const path = join(folder, `update.${SYSTEMS[system].extension}`);
    const response = await this.#request(new URL(release.file, this.#feed));
    const hash = createHash('sha512');
    response.on('data', (data: Buffer) => hash.update(data));
    this.#reportProgress(response);
    await pipeline(response, createWriteStream(path));
    if (hash.digest('hex') !== release.sha512.toLowerCase()) {
      await rm(path);
      throw new Error('The downloaded update is not the one that the feed announces');
    }
    this.#installer = path;
  }

  quitAndInstall(): void {
    const installer = this.#installer;
    if (!installer) throw new Error('No update was downloaded');
    const { application, startInstaller = openInstaller } = this.options;
    application.once('quit', () => startInstaller(installer));
  }

  async #readFeed(): Promise<Release> {
    if (!this.#feed) throw new Error('There is no update feed');
    const release = await json(await this.#request(new URL(SYSTEMS[this.options.system].document, this.#feed)));
    const { version, file, sha512 } = (release ?? {}) as Record<string, unknown>;
    if (typeof version !== 'string' || typeof file !== 'string' || typeof sha512 !== 'string')
      throw new Error('The update feed is not understood');
    return { version, file, sha512 };
  }

  #request(url: URL): Promise<IncomingMessage> {
    return new Promise((resolve, reject) => {
      const request = get(url, { ca: this.options.ca, timeout: SILENCE_LIMIT_MS }, (response) => {
        if (response.statusCode === 200) return resolve(response);
        response.destroy();
        return reject(new Error(`The update server answered ${response.statusCode}`));
      });
      // A client that quits does not wait for its download.
      request.on('socket', (socket) => socket.unref());
      request.on('timeout', () => request.destroy(new Error('The update server fell silent')));
      request.on('error', reject);
    });
  }

  /** Tells of each whole percent, where the server names the size. */
  #reportProgress(response: IncomingMessage): void {
    const size = Number(response.headers['content-length']);
    let received = 0;
    let reported = 0;
    response.on('data', ({ length }: Buffer) => {
      received += length;
      const percent = Math.floor((100 * received) / size);
      if (!(percent > reported)) return;
      reported = percent;
      this.emit('download-progress', { percent });
    });
  }
}

/** Through the desktop, which asks for the administrator's rights where they are needed. */
function openInstaller(path: string): void {
  const opener = process.platform === 'win32' ? 'explorer.exe' : 'open';
  spawn(opener, [path], { detached: true, stdio: 'ignore' }).unref();
}
