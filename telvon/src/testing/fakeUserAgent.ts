/*
 * Lets transactions run in a test: they enter themselves in plain maps here and send over a fake
 * socket that is open from the start. Sessions and dialogs may report to it too, but those calls
 * do nothing.
 */
import { Contact } from '../contact';
import { URI } from '../messages/uri';
import type { RegisteredTransaction, TransactionRegistry } from '../transactions/transaction';
import { createConfiguration } from '../userAgent/configuration';
import {
  USER_AGENT_STATUS,
  type UserAgentOptions,
  type UserAgentServices,
  type UserAgentStatus,
} from '../userAgentServices';
import { FakeSocket } from './fakeSocket';

/** The services of a user agent, with nothing behind them but the registry of transactions and a fake socket. */
export class FakeUserAgent implements UserAgentServices {
  readonly transport = new FakeSocket();
  readonly configuration;
  readonly contact = new Contact(URI.parse('sip:device@me.invalid;transport=ws')!);
  readonly _transactions: TransactionRegistry = { nict: new Map(), nist: new Map(), ict: new Map(), ist: new Map() };
  status: UserAgentStatus = USER_AGENT_STATUS.STATUS_READY;

  constructor(options: Partial<UserAgentOptions> = {}) {
    // The options come last, so a test can replace the uri and even the sockets; transport stays
    // the fake one all the same.
    const configuration = createConfiguration({ uri: 'sip:2001@server.test', sockets: this.transport, ...options });
    this.configuration = { ...configuration, via_host: 'me.invalid', telvon_id: 'mine!' };
    // Set directly, so onconnect isn't called. With a closed socket send returns false, which a
    // transaction takes for a transport error.
    this.transport.isOpen = true;
  }

  newTransaction(transaction: RegisteredTransaction): void {
    // The transaction's type names the map, as checkTransaction expects when it looks in ist or
    // nist by branch. A second transaction with the same type and id replaces the first.
    const transactions: Map<string, RegisteredTransaction> = this._transactions[transaction.type];
    transactions.set(transaction.id, transaction);
  }

  destroyTransaction(transaction: RegisteredTransaction): void {
    this._transactions[transaction.type].delete(transaction.id);
  }

  set(parameter: 'realm' | 'ha1', value: string): void {
    this.configuration[parameter] = value;
  }

  normalizeTarget(target: string | URI | undefined): URI | undefined {
    return typeof target === 'string' ? URI.parse(target) : target;
  }

  newDialog(): void {}
  destroyDialog(): void {}
  newRTCSession(): void {}
  destroyRTCSession(): void {}
}
