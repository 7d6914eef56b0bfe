/*
 * Keeps one `PortsConnection` for each owner and passes it every set of ports the owner brings,
 * with `bindAppSettings` as the way to bind them to the store's settings. Ports that name no owner
 * share one entry. Disposal disconnects all owners.
 */
import { runCleanups } from '@pelora/async';
import { StoreService } from '@pelora/framework';

import type { AppSettingsPorts } from '../../application/facade/ports';
import { PortsConnection } from '../ports/PortsConnection';
import type { AppSettings } from './AppSettingsModel';
import { bindAppSettings } from './bindAppSettings';

const DEFAULT_OWNER = 'default';

/** Ties the settings to the ports of several owners, each of whom has one set at a time. */
export class AppSettingsLifecycle extends StoreService<{ instance: AppSettings }> {
  private readonly connections = new Map<string, PortsConnection<AppSettingsPorts>>();

  connect(ports: AppSettingsPorts): void {
    const { owner = DEFAULT_OWNER } = ports;
    const connection =
      this.connections.get(owner) ??
      new PortsConnection<AppSettingsPorts>((...bound) => bindAppSettings(this.instance, ...bound));
    this.connections.set(owner, connection);
    connection.connect(ports);
  }

  disconnect(owner = DEFAULT_OWNER): void {
    const connection = this.connections.get(owner);
    // Removed first, so that a disconnect that throws leaves no used connection behind for the
    // next `connect`.
    this.connections.delete(owner);
    connection?.disconnect();
  }

  override dispose(): void {
    // Copied beforehand, since each call takes its own entry out of the map.
    const disconnects = [...this.connections.keys()].map((owner) => () => this.disconnect(owner));
    runCleanups(disconnects, 'Application settings cleanup failed');
  }
}
