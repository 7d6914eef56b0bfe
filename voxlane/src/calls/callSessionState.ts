/*
 * Keeps the latest snapshot of what the server has decided about this client in the call and tells
 * subscribers when it changes. Role changes from the RoleManager and license or media events from
 * the API end in recompute, which builds a snapshot, compares it with the current one and triggers
 * 'snapshot-changed' if they differ. The role setters go straight to the manager. Server events
 * have an effect only after subscribeToApiEvents, and stop ends these subscriptions together with
 * the listeners.
 */
import type { UseLicense } from '../api/wire';
import type { ApiEvents } from '../bus/apiEvents';
import { EventSet, type EventSource } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import type { CallSessionSnapshot } from '../session/sessionSnapshot';
import { isSameRole, isSpectatorAny, type RoleChange, RoleManager } from './roleManager';

type CallSessionStateEvents = { 'snapshot-changed': { previous: CallSessionSnapshot; current: CallSessionSnapshot } };

function buildCallSessionSnapshot(
  roleHolder: Pick<RoleManager, 'getRole' | 'getIsAvailableSendingMedia'>,
  isDuplexSendingMediaMode: boolean,
  license: UseLicense,
): CallSessionSnapshot {
  const role = roleHolder.getRole();
  return {
    license,
    isDuplexSendingMediaMode,
    role,
    derived: {
      isSpectatorAny: isSpectatorAny(role),
      isRecvSessionExpected: role.type === 'spectator',
      isAvailableSendingMedia: roleHolder.getIsAvailableSendingMedia(),
    },
  };
}

/**
 * The other two derived flags follow from the role, so comparing the role covers them; the
 * permission to send is held apart from it and needs its own check.
 */
function isSameCallSessionSnapshot(a: CallSessionSnapshot, b: CallSessionSnapshot): boolean {
  return (
    a.license === b.license &&
    a.isDuplexSendingMediaMode === b.isDuplexSendingMediaMode &&
    isSameRole(a.role, b.role) &&
    a.derived.isAvailableSendingMedia === b.derived.isAvailableSendingMedia
  );
}

/** What the server has made of this client in the call: its role, its call type, and whether its media are forced. */
export class CallSessionState extends EventsFacade<CallSessionStateEvents> {
  private readonly roleManager = new RoleManager();
  private license: UseLicense = 'VIDEO';
  private isDuplexSendingMediaMode = false;
  private currentSnapshot: CallSessionSnapshot;
  private readonly subscriptions: (() => void)[] = [];
  private readonly listeners = new Set<object>();
  private emitsTotal = 0;
  private dedupedTotal = 0;

  constructor() {
    super(new EventSet(['snapshot-changed']));
    // Built before the role subscription, because recompute compares with this snapshot.
    this.currentSnapshot = this.buildSnapshot();
    this.subscriptions.push(this.roleManager.subscribe(() => this.recompute()));
  }

  getSnapshot(): CallSessionSnapshot {
    return this.currentSnapshot;
  }

  subscribe(listener: (snapshot: CallSessionSnapshot) => void): () => void {
    // A fresh object for each subscription, so a listener added twice counts as two in the
    // diagnostics.
    const handle = {};
    this.listeners.add(handle);
    const remove = this.on('snapshot-changed', ({ current }) => listener(current));
    return () => {
      this.listeners.delete(handle);
      remove();
    };
  }

  subscribeRoleChanges(listener: (change: RoleChange) => void): () => void {
    const unsubscribe = this.roleManager.subscribe(listener);
    this.subscriptions.push(unsubscribe);
    return unsubscribe;
  }

  hasSpectator(): boolean {
    return this.roleManager.hasSpectator();
  }

  setCallRoleParticipant(): void {
    this.roleManager.setCallRoleParticipant();
  }

  setCallRoleSpectatorSynthetic(isAvailableSendingMedia?: boolean): void {
    this.roleManager.setCallRoleSpectatorSynthetic(isAvailableSendingMedia);
  }

  /**
   * If the role stays the same, a changed permission alone brings no recompute; it shows in the
   * snapshot built at the next change.
   */
  setCallRoleSpectator(recvParams: { audioId: string }, isAvailableSendingMedia?: boolean): void {
    this.roleManager.setCallRoleSpectator(recvParams, isAvailableSendingMedia);
  }

  reset(): void {
    this.roleManager.reset();
    this.license = 'VIDEO';
    this.isDuplexSendingMediaMode = false;
    this.recompute();
  }

  subscribeToApiEvents(apiManager: EventSource<ApiEvents>): void {
    const handleSync = ({ isSyncForced }: { isSyncForced: boolean }) => {
      // The latest of the four events decides: stop-mic with true, then start-mic with false,
      // leaves the mode false.
      this.isDuplexSendingMediaMode = isSyncForced;
      this.recompute();
    };
    this.subscriptions.push(
      apiManager.on('use-license', (license) => {
        this.license = license;
        this.recompute();
      }),
      // The command to start the camera leaves the mode as it is.
      apiManager.on('admin:force-sync-media-state', handleSync),
      apiManager.on('admin:stop-main-cam', handleSync),
      apiManager.on('admin:stop-mic', handleSync),
      apiManager.on('admin:start-mic', handleSync),
    );
  }

  /** Hears of nothing any more, and tells nobody anything. */
  stop(): void {
    // splice empties the list as it hands it over, so a second stop finds nothing to unsubscribe.
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
    this.listeners.clear();
    this.events.offAll();
  }

  /**
   * emitsTotal counts changes, not deliveries: one change with three subscribers adds 1. Neither
   * reset nor stop sets the totals back.
   */
  getDiagnostics() {
    return {
      emitsTotal: this.emitsTotal,
      dedupedTotal: this.dedupedTotal,
      subscribersCount: this.listeners.size,
    };
  }

  private buildSnapshot(): CallSessionSnapshot {
    return buildCallSessionSnapshot(this.roleManager, this.isDuplexSendingMediaMode, this.license);
  }

  private recompute(): void {
    const previous = this.currentSnapshot;
    const current = this.buildSnapshot();
    if (isSameCallSessionSnapshot(previous, current)) {
      this.dedupedTotal += 1;
      return;
    }
    // Replaced before the event goes out, so a listener that calls getSnapshot already gets the
    // new one.
    this.currentSnapshot = current;
    this.emitsTotal += 1;
    this.events.trigger('snapshot-changed', { previous, current });
  }
}
