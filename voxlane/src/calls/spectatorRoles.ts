/*
 * Turns role changes into starts and stops of the receive session and into bitrate commands.
 * handleRoleChange decides whether a change is applied at once, put off or dropped, and
 * applyRoleChange carries it out. A spectator who leaves keeps a running session for the exit
 * delay, recorded in pendingSpectatorExit beside its timer. For one who isn't in the room, the
 * deferred runner holds the start until the state is call:inRoom.
 */
import { createConnectorLogger } from '../logger';
import type { CallStatus } from '../session/sessionSnapshot';
import { DeferredCommandRunner } from '../tools/deferredCommandRunner';
import type { CallStateMachine } from './callStateMachine';
import type { MCUSession } from './mcuSession';
import type { RecvSessionKeeper } from './recvSessionKeeper';
import { isSameRole, isSpectatorAny, type RoleChange } from './roleManager';

const log = createConnectorLogger('CallManager');

/** The server sometimes takes a change back at once, and a new session would cost seconds of picture. */
const SPECTATOR_EXIT_DELAY = 300;

type Owner = {
  stateMachine: CallStateMachine;
  mcuSession: Pick<MCUSession, 'setMinBitrateForSenders' | 'restoreBitrateForSenders'>;
  recvSessions: Pick<RecvSessionKeeper, 'session' | 'start' | 'stop'>;
  announceStreams: () => void;
};

/** Does what a change of this client's part in the conference asks for. */
export class SpectatorRoles {
  /**
   * Its previous is the spectator whose session still runs, its next the role to apply when the
   * time is up.
   */
  private pendingSpectatorExit: RoleChange | undefined;
  private spectatorExitTimeout: ReturnType<typeof setTimeout> | undefined;
  /** A spectator who isn't in the room yet is let in later. */
  private readonly deferredStartRecvSessionRunner: DeferredCommandRunner<string, CallStatus>;

  constructor(private readonly owner: Owner) {
    this.deferredStartRecvSessionRunner = new DeferredCommandRunner<string, CallStatus>({
      subscribe: (listener) => owner.stateMachine.onStateChange(() => listener(owner.stateMachine.state)),
      isReady: (state) => state === 'call:inRoom',
      isCancelled: (state) => state === 'call:idle',
      onExecute: (audioId) => this.startRecvSession(audioId),
    });
  }

  get isSpectatorExitPending(): boolean {
    return this.pendingSpectatorExit !== undefined;
  }

  handleRoleChange({ previous, next }: RoleChange): void {
    const exit = this.pendingSpectatorExit;
    if (next.type === 'spectator') {
      this.cancelSpectatorExit();
      // The pending exit was never applied, so the change is measured from its spectator. After
      // '1', coming back with '1' leaves nothing to do; with '2' a session is started, and the
      // bitrates stay as they were set for a spectator.
      if (exit && isSameRole(exit.previous, next)) log('onRoleChangeRequested: reuse spectator session');
      else this.applyRoleChange({ previous: exit?.previous ?? previous, next });
    } else if (exit) {
      // A further change restarts the delay but keeps the original spectator as previous, or
      // applyRoleChange would not stop the session.
      this.scheduleSpectatorExit({ previous: exit.previous, next });
    } else if (previous.type === 'spectator' && this.owner.recvSessions.session) {
      // Only an existing session is worth the delay; a start still waiting for the room is
      // cancelled at once.
      this.scheduleSpectatorExit({ previous, next });
    } else {
      this.applyRoleChange({ previous, next });
    }
  }

  cancelSpectatorExit(): void {
    clearTimeout(this.spectatorExitTimeout);
    this.pendingSpectatorExit = undefined;
  }

  cancelDeferredStart(): void {
    this.deferredStartRecvSessionRunner.cancel();
  }

  private scheduleSpectatorExit(change: RoleChange): void {
    this.cancelSpectatorExit();
    this.pendingSpectatorExit = change;
    this.spectatorExitTimeout = setTimeout(() => {
      this.pendingSpectatorExit = undefined;
      this.applyRoleChange(change);
    }, SPECTATOR_EXIT_DELAY);
  }

  private applyRoleChange({ previous, next }: RoleChange): void {
    const { stateMachine, mcuSession, recvSessions, announceStreams } = this.owner;
    if (next.type === 'spectator') {
      const { audioId } = next.recvParams;
      if (stateMachine.isInRoom) this.startRecvSession(audioId);
      else this.deferredStartRecvSessionRunner.set(audioId);
    } else if (previous.type === 'spectator') {
      recvSessions.stop();
      // A start still waiting would otherwise open a session on entering the room for someone who
      // is no longer a spectator.
      this.cancelDeferredStart();
      announceStreams();
    }
    // For the bitrates both kinds of spectator count alike, so going from spectator to
    // spectator_synthetic stops the session but leaves the senders as they are.
    if (isSpectatorAny(previous) === isSpectatorAny(next)) return;
    if (isSpectatorAny(next)) mcuSession.setMinBitrateForSenders();
    else mcuSession.restoreBitrateForSenders();
  }

  /** A failure has ended the call, which tells enough. */
  private startRecvSession(audioChannel: string): void {
    this.owner.recvSessions.start({ audioChannel, quality: 'auto' }).catch(() => {});
  }
}
