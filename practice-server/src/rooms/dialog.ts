import { randomBytes } from 'node:crypto';

import { newTag, SipMessage } from '../sip/sipMessage';

/** Milliseconds. */
const CANCEL_PATIENCE = 5000;

const newBranch = () => `z9hG4bK${randomBytes(8).toString('hex')}`;

/** The final answer to a request. Status 0 means that the call has ended before. */
export type Outcome = { status: number; body: string; answer?: SipMessage };

/** The two ends of a call as SIP writes them. */
export interface Ends {
  readonly callId: string;
  /** Of the server, without the tag that it adds. */
  readonly own: string;
  readonly client: string;
  /** Where the client takes requests. */
  readonly target: string;
}

export const readEnds = (invite: SipMessage): Ends => ({
  callId: invite.get('call-id'),
  own: invite.get('to'),
  client: invite.get('from'),
  target: invite.contact,
});

/** The server's end of a call in SIP: one tag for all its answers, rising numbers for its own requests. */
export class Dialog {
  readonly #tag = newTag();
  readonly #contact: string;
  /** By number and method, as answers repeat them. */
  readonly #waiting = new Map<string, (outcome: Outcome) => void>();
  #client: string;
  #target: string;
  #sequence = 0;
  /** Of the latest INVITE, which a CANCEL names again. */
  #inviteBranch = '';

  constructor(
    private readonly ends: Ends,
    private readonly host: string,
    private readonly send: (message: SipMessage) => void,
  ) {
    this.#contact = `Contact: <sip:${host};transport=ws>`;
    this.#client = ends.client;
    this.#target = ends.target;
  }

  answer(request: SipMessage, status: string, lines: readonly string[] = []): void {
    this.send(request.answer(status, lines, { tag: this.#tag }));
  }

  acceptOffer(request: SipMessage, body: string): void {
    this.#target = request.contact || this.#target;
    const lines = [this.#contact, 'Content-Type: application/sdp'];
    this.send(request.answer('200 OK', lines, { tag: this.#tag, body }));
  }

  ask(method: string, lines: readonly string[], body?: string): Promise<Outcome> {
    this.#sequence += 1;
    const sequence = this.#sequence;
    const branch = newBranch();
    if (method === 'INVITE') this.#inviteBranch = branch;
    const answer = new Promise<Outcome>((resolve) => this.#waiting.set(`${sequence} ${method}`, resolve));
    this.send(this.#createRequest(method, { sequence, branch, lines: [this.#contact, ...lines], body }));
    return answer;
  }

  /** Takes back an INVITE that has no answer yet. */
  cancel(lines: readonly string[] = []): void {
    const asked = [...this.#waiting.keys()].find((key) => key.endsWith('INVITE'));
    if (asked === undefined) return;
    const sequence = Number.parseInt(asked, 10);
    this.send(this.#createRequest('CANCEL', { sequence, branch: this.#inviteBranch, lines }));
    // Nobody may be there to refuse it.
    setTimeout(() => this.#settle(asked, { status: 408, body: '' }), CANCEL_PATIENCE).unref();
  }

  handleAnswer(answer: SipMessage): void {
    const { status, body } = answer;
    if (status < 200) return;
    const asked = answer.get('cseq');
    const [sequence, method] = asked.split(' ');
    if (method === 'INVITE') {
      this.#client = answer.get('to');
      this.#target = answer.contact || this.#target;
      const branch = status < 300 ? newBranch() : answer.branch;
      this.send(this.#createRequest('ACK', { sequence: Number(sequence), branch, lines: [] }));
    }
    this.#settle(asked, { status, body, answer });
  }

  /** The client offers something itself: an own offer that is under way counts as refused, answered or not. */
  yieldOffer(): void {
    for (const asked of this.#waiting.keys())
      if (asked.endsWith('INVITE')) this.#settle(asked, { status: 491, body: '' });
  }

  /** Nobody waits for an answer any longer. */
  close(): void {
    for (const asked of this.#waiting.keys()) this.#settle(asked, { status: 0, body: '' });
  }

  #settle(asked: string, outcome: Outcome): void {
    this.#waiting.get(asked)?.(outcome);
    this.#waiting.delete(asked);
  }

  #createRequest(
    method: string,
    { sequence, branch, lines, body }: { sequence: number; branch: string; lines: readonly string[]; body?: string },
  ): SipMessage {
    const headers = [
      `Via: SIP/2.0/WSS ${this.host};branch=${branch}`,
      'Max-Forwards: 70',
      `From: ${this.ends.own};tag=${this.#tag}`,
      `To: ${this.#client}`,
      `Call-ID: ${this.ends.callId}`,
      `CSeq: ${sequence} ${method}`,
      ...lines,
    ];
    return SipMessage.create(`${method} ${this.#target} SIP/2.0`, headers, body);
  }
}
