import { Emitter, isPrevented } from '../emitter';
import type { Application, ApplicationEvents, CertificateError } from '../platform/application';
import { CapabilityError } from '../platform/capabilities';
import type { Switches } from './browserArguments';
import type { Instance } from './singleInstance';

export interface ApplicationSurroundings {
  name: string;
  folders: { userData: string; logs: string };
  switches: Switches;
  instance: Instance;
  ready: Promise<void>;
  registerScheme(scheme: string): Promise<void>;
  admitServer(host: string): Promise<void>;
  /** Asks every window to close; true when none is open any more. */
  closeWindows(): boolean;
  /** Ends everything that the host started, and the run with `code`. */
  end(code: number): void;
  warn(text: string): void;
}

export class ChromiumApplication extends Emitter<ApplicationEvents> implements Application {
  readonly executable = process.execPath;
  readonly systemLocale: string;
  #isQuitting = false;
  #hasEnded = false;
  #decideCertificate: ((error: CertificateError) => boolean) | undefined;

  constructor(private readonly surroundings: ApplicationSurroundings) {
    super();
    this.systemLocale = readLocale(process.env);
  }

  get name(): string {
    return this.surroundings.name;
  }

  get folders(): { userData: string; logs: string } {
    return this.surroundings.folders;
  }

  get hasEnded(): boolean {
    return this.#hasEnded;
  }

  requestSingleInstanceLock(): boolean {
    const { instance, warn } = this.surroundings;
    if (!instance.isFirst)
      instance
        .handOver(process.argv)
        .catch((error: unknown) => warn(`The running client did not answer: ${String(error)}`));
    return instance.isFirst;
  }

  appendSwitch(name: string, value?: string): void {
    this.surroundings.switches.append(name, value);
  }

  whenReady(): Promise<void> {
    return this.surroundings.ready;
  }

  quit(): void {
    if (this.#hasEnded) return;
    if (!this.#isQuitting && isPrevented((request) => this.emit('before-quit', request))) return;
    this.#isQuitting = true;
    if (this.surroundings.closeWindows()) this.#end(0);
  }

  exit(code: number): void {
    this.#end(code);
  }

  /** The last window is gone. */
  onAllWindowsClosed(): void {
    if (this.#hasEnded) return;
    this.emit('all-windows-closed');
    if (this.#isQuitting) this.#end(0);
  }

  registerScheme(scheme: string): Promise<void> {
    return this.surroundings.registerScheme(scheme);
  }

  setUserModelId(): void {
    // Only Windows groups by it; there the shell asks for it.
  }

  getLoginItem(): { openAtLogin: boolean; wasOpenedAtLogin: boolean } {
    return { openAtLogin: false, wasOpenedAtLogin: false };
  }

  setLoginItem(): void {
    throw new CapabilityError('loginItem');
  }

  setMenu(): void {
    throw new CapabilityError('menuBar');
  }

  setDockMenu(): void {
    throw new CapabilityError('dockMenu');
  }

  show(): void {
    // Windows are all there is.
  }

  hide(): void {
    // See `show`.
  }

  onCertificateError(decide: (error: CertificateError) => boolean): () => void {
    this.#decideCertificate = decide;
    return () => {
      if (this.#decideCertificate === decide) this.#decideCertificate = undefined;
    };
  }

  admitServer(host: string): Promise<void> {
    return this.surroundings.admitServer(host);
  }

  acceptsCertificate(error: CertificateError): boolean {
    return this.#decideCertificate?.(error) ?? false;
  }

  #end(code: number): void {
    if (this.#hasEnded) return;
    this.#hasEnded = true;
    this.emit('will-quit');
    this.emit('quit');
    this.surroundings.end(code);
  }
}

/** "de_AT.UTF-8" gives "de-AT". */
function readLocale(environment: NodeJS.ProcessEnv): string {
  const { LC_ALL, LC_MESSAGES, LANG } = environment;
  const name = (LC_ALL || LC_MESSAGES || LANG || '').replace(/[.@].*$/, '').replace('_', '-');
  return /^[a-z]{2,3}(-[A-Z]{2})?$/.test(name) ? name : 'en';
}
