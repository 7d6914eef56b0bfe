/*
 * Stands in for the smaller system services: tray icon, notifications, power and the session that
 * probes a server. They keep just enough state for a test to see what the shell did, and record
 * most orders. What comes from outside is raised with `emit`, except on the probe session, which
 * keeps its emitter private and offers `verify` and `onRequest` to play the server.
 */
import { createAbortableRequest, type AbortableRequest } from '@pelora/async';

import { Emitter } from '../emitter';
import type { MenuItem } from '../platform/menu';
import type {
  NotificationEvents,
  NotificationOptions,
  Power,
  PowerEvents,
  SystemNotification,
  Tray,
  TrayEvents,
} from '../platform/services';
import type { ProbeSession, VerifiedCertificate } from '../platform/session';
import type { Recorder } from './recorder';

export class FakeTray extends Emitter<TrayEvents> implements Tray {
  menu: MenuItem[] = [];
  isDestroyed = false;

  constructor(
    private readonly recorder: Recorder,
    public icon: string,
    readonly tooltip: string,
  ) {
    super();
  }

  setIcon(path: string, options?: { isTemplate?: boolean }): void {
    this.recorder.record('tray.setIcon', path, options);
    this.icon = path;
  }

  setMenu(menu: MenuItem[]): void {
    this.recorder.record('tray.setMenu', menu);
    this.menu = menu;
  }

  destroy(): void {
    this.recorder.record('tray.destroy');
    this.isDestroyed = true;
  }
}

export class FakeNotification extends Emitter<NotificationEvents> implements SystemNotification {
  isShown = false;

  constructor(
    private readonly recorder: Recorder,
    readonly options: NotificationOptions,
  ) {
    super();
  }

  show(): void {
    this.recorder.record('notification.show', this.options);
    this.isShown = true;
  }

  close(): void {
    // Raises close whether or not the notification was shown, and again on a repeated call.
    // Nothing is recorded, so a test can use this as the user's own closing too.
    this.isShown = false;
    this.emit('close');
  }
}

export class FakePower extends Emitter<PowerEvents> implements Power {
  readonly activeBlockers = new Set<number>();
  #lastId = 0;

  constructor(private readonly recorder: Recorder) {
    super();
  }

  startDisplayBlocker(): number {
    this.recorder.record('power.startDisplayBlocker');
    // Numbers start at 1 and are not used again: after 1 is stopped, the next blocker is 2, so an
    // old number cannot stop a newer one.
    this.activeBlockers.add(++this.#lastId);
    return this.#lastId;
  }

  isBlockerActive(id: number): boolean {
    return this.activeBlockers.has(id);
  }

  stopBlocker(id: number): void {
    this.recorder.record('power.stopBlocker', id);
    // An unknown or already stopped number changes nothing, though the order is still recorded.
    this.activeBlockers.delete(id);
  }
}

export class FakeProbeSession implements ProbeSession {
  readonly #events = new Emitter<{ certificate: [VerifiedCertificate] }>();
  /** Stands for the server: gives the status or throws the network's error. */
  onRequest: (url: string) => { status: number } | Promise<{ status: number }> = () => ({ status: 200 });

  constructor(private readonly recorder: Recorder) {}

  onCertificate(listener: (certificate: VerifiedCertificate) => void): () => void {
    return this.#events.on('certificate', listener);
  }

  request(url: string): AbortableRequest<{ status: number }> {
    this.recorder.record('probe.request', url);
    // The async wrapper turns an error thrown directly by `onRequest` into a rejection, so a test
    // may throw or reject to the same effect.
    return createAbortableRequest(async () => this.onRequest(url));
  }

  verify(certificate: VerifiedCertificate): void {
    // Listeners run before this returns. An error in one of them does not come back here but
    // surfaces later, as with other events of the emitter.
    this.#events.emit('certificate', certificate);
  }
}
