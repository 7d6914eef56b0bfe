import { Emitter, isPrevented } from '../emitter';
import type { Application, ApplicationEvents, CertificateError } from '../platform/application';
import { CapabilityError } from '../platform/capabilities';
import type { Switches } from './browserArguments';

export interface ApplicationSurroundings {
  name: string;
  systemLocale: string;
  folders: { userData: string; logs: string };
  switches: Switches;
  /** False when the client already runs, which then gets this start's command line. */
  claimLock(): boolean;
  ready: Promise<void>;
  registerScheme(scheme: string): Promise<void>;
  admitServer(host: string): Promise<void>;
  /** Asks every window to close; true when none is open any more. */
  closeWindows(): boolean;
  /** Ends everything that the host started, and the run with `code`. */
  end(code: number): void;
}

export class ChromiumApplication extends Emitter<ApplicationEvents> implements Application {
  readonly executable = process.execPath;
  #isQuitting = false;
  #hasEnded = false;
  #decideCertificate: ((error: CertificateError) => boolean) | undefined;

  constructor(private readonly surroundings: ApplicationSurroundings) {
    super();
  }

  get systemLocale(): string {
    return this.surroundings.systemLocale;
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
    return this.surroundings.claimLock();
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

  /** The system or the terminal wants the client gone. */
  endSession(): void {
    if (this.hasListeners('session-end')) this.emit('session-end');
    else this.quit();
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
