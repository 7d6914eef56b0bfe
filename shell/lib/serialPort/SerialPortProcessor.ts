/*
 * Sends one-letter commands to a serial port, which is opened for each command and closed after
 * it. A port has to be set before the first command, and power-off is accepted only after
 * power-on. A failure to open rejects the caller's promise, while errors of writing and closing go
 * to the log. Apart from that, it polls the library's list of ports and reports when it changes.
 */
import type { SerialPortInfo } from '@pelora/shell-bridge';
import { createIntervalRequester } from '@pelora/timeout-requester';

import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';

const BAUD_RATE = 9600;
const CHECK_SERIAL_PORTS_TIMEOUT = 5000;

/** What the device on the port understands. */
const ESerialPortMessages = { POWER_ON_MESSAGE: 'n', POWER_OFF_MESSAGE: 'f' } as const;
type SerialPortMessage = (typeof ESerialPortMessages)[keyof typeof ESerialPortMessages];

type OnEnd = (error?: Error | null) => void;

export interface SerialPort {
  open(onEnd: OnEnd): void;
  on(event: 'open' | 'error' | 'close', listener: OnEnd): void;
  off(event: 'open' | 'error' | 'close', listener: OnEnd): void;
  write(chunk: string, encoding: 'ascii', onEnd: OnEnd): void;
  close(onEnd: OnEnd): void;
}

/** What the shell needs of a library for serial ports. */
export interface SerialPortLibrary {
  list(): Promise<SerialPortInfo[]>;
  /** The port is opened later. `onError` hears of every error of its life. */
  createPort(
    options: { path: string; baudRate: number; autoOpen: false; hupcl: false },
    onError: (error: Error) => void,
  ): SerialPort;
}

/** Switches a device on a serial port, a lamp say, on and off. */
export class SerialPortProcessor {
  #port: { path: string } | undefined;
  /**
   * Tells what was last asked for, not what the device did. It is set before sending, so after a
   * power-on that failed to open the port, power-off is still allowed.
   */
  #isPowerOn = false;

  constructor(
    private readonly library: SerialPortLibrary,
    private readonly log: Pick<ShellLog, 'info'>,
  ) {}

  get port(): { path: string } | undefined {
    return this.#port;
  }

  setPort(port: { path: string }): void {
    this.#port = port;
  }

  getSerialPorts(): Promise<SerialPortInfo[]> {
    return this.library.list();
  }

  /** Looks at the ports every few seconds, for as long as the client runs. */
  onChangeSerialPorts(callback: (ports: SerialPortInfo[]) => void): void {
    let last: string | undefined;
    createIntervalRequester({
      request: () => this.library.list(),
      requestInterval: CHECK_SERIAL_PORTS_TIMEOUT,
      isDontStopOnFail: true,
      onSuccess: (ports) => {
        // Ports are compared as text, so the same ports in another order count as a change. The
        // first list is reported too, since there is nothing to compare it with.
        const next = JSON.stringify(ports);
        if (next === last) return;
        last = next;
        callback(ports);
      },
      onFail: (error) => this.log.info(`Failed to check serial ports: ${errorToJson(error)}`),
    }).start();
  }

  async sendPowerOnMessage(): Promise<void> {
    this.#isPowerOn = true;
    await this.sendToPort(ESerialPortMessages.POWER_ON_MESSAGE);
  }

  async sendPowerOffMessage(): Promise<void> {
    if (!this.#isPowerOn) throw new Error('power-off message is not allowed');
    this.#isPowerOn = false;
    await this.sendToPort(ESerialPortMessages.POWER_OFF_MESSAGE);
  }

  /** The client ends: a device that is still on goes off. */
  async reset(): Promise<void> {
    if (!this.#isPowerOn) throw new Error('power is off already');
    await this.sendPowerOffMessage();
  }

  private async sendToPort(message: SerialPortMessage): Promise<void> {
    if (!this.#port) throw new Error('port has not set');
    const port = await this.createAndOpenSerialPort(this.#port);
    // Resolves after a failed write as well, so that the port is closed in either case.
    await new Promise<void>((resolve) => {
      port.write(message, 'ascii', (error) => {
        this.logFailure(error);
        resolve();
      });
    });
    // Nobody waits for the port to close.
    port.close(this.logFailure);
  }

  private createAndOpenSerialPort({ path }: { path: string }): Promise<SerialPort> {
    return new Promise((resolve, reject) => {
      // hupcl is the terminal setting that drops the modem control lines on closing. It is off
      // here, where the port closes after each message.
      const options = { path, baudRate: BAUD_RATE, autoOpen: false, hupcl: false } as const;
      // This listener stays for the life of the port. The one added below goes once opening has
      // ended, and an error event that nobody listens to would be thrown.
      const port = this.library.createPort(options, this.logFailure);
      const onClose = () => settle(new Error(`closed from open serial port (${path})`));
      const onOpen = () => settle();
      // The first outcome counts: it takes all three listeners off, and a promise that has settled
      // ignores later calls. If the port closes while opening, onClose supplies the error and the
      // promise rejects.
      function settle(error?: Error | null) {
        port.off('open', onOpen);
        port.off('error', settle);
        port.off('close', onClose);
        if (error) reject(error);
        else resolve(port);
      }
      port.on('open', onOpen);
      port.on('error', settle);
      port.on('close', onClose);
      port.open((error) => {
        if (error) settle(error);
      });
    });
  }

  /**
   * An arrow function in a field, because it is handed over as a bare callback and needs its own
   * "this".
   */
  private logFailure = (error?: Error | null): void => {
    if (error) this.log.info(error.message);
  };
}
