import type { ApiEvents } from '../bus/apiEvents';
import type { EventSource } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';
import { type BalanceResult, type MainCamControl, SenderBalancer, type SenderBalancerOptions } from './senderBalancer';
import type { OnSetParameters } from './senderParameters';
import { QueuedParametersSetter } from './taskQueue';
import { TrackMonitor } from './trackMonitor';

const log = createConnectorLogger('VideoSendingBalancer');

export type VideoSendingBalancerOptions = SenderBalancerOptions & {
  onSetParameters?: OnSetParameters;
  /** How often in ms the size of the picture is looked at. */
  pollIntervalMs?: number;
};

/** Keeps the bitrate of the main camera in step with its size and with what the server asks for. */
export class VideoSendingBalancer {
  private readonly parametersSetter: QueuedParametersSetter;
  private readonly senderBalancer: SenderBalancer;
  private readonly trackMonitor: TrackMonitor;
  private control: MainCamControl | undefined;
  private stopListening = () => {};
  /** Counts the resets: what was begun before one must not watch the sender after it. */
  private resets = 0;

  constructor(
    private readonly apiManager: EventSource<ApiEvents>,
    private readonly getConnection: () => RTCPeerConnection | undefined,
    options: VideoSendingBalancerOptions = {},
  ) {
    this.parametersSetter = new QueuedParametersSetter(options.onSetParameters);
    this.senderBalancer = new SenderBalancer(this.parametersSetter, options);
    this.trackMonitor = new TrackMonitor(options.pollIntervalMs);
  }

  /** From now on the server's commands count. */
  subscribe(): void {
    this.stopListening();
    this.stopListening = this.apiManager.on('main-cam-control', (control) => {
      this.control = control;
      this.balance().catch(log.resolveDebugByMessage('handleMainCamControl: error'));
    });
  }

  unsubscribe(): void {
    this.stopListening();
    this.stopListening = () => {};
    this.reset();
  }

  /** Balances now, and again whenever the picture changes its size. */
  async balance(): Promise<BalanceResult> {
    const connection = this.getConnection();
    if (!connection) throw new Error('connection is not exist');
    const { resets } = this;
    const result = await this.senderBalancer.balance(connection, this.control);
    if (resets !== this.resets) return result;
    this.trackMonitor.subscribe(result.sender, () => {
      this.balance().catch(log.resolveDebugByMessage('balance on track change: error'));
    });
    return result;
  }

  /** Forgets the server's commands, and sends again what the picture allows. */
  reset(): void {
    this.resets += 1;
    this.control = undefined;
    this.trackMonitor.unsubscribe();
    void this.resetEncodings().finally(() => this.parametersSetter.stop());
  }

  private async resetEncodings(): Promise<void> {
    const connection = this.getConnection();
    if (!connection) return;
    await this.senderBalancer.balance(connection).catch(log.resolveDebugByMessage('reset sender encodings: error'));
  }
}
