import { TimeoutRequester } from '@pelora/timeout-requester';
import { deferred } from '@pelora/utils';

import type { HidDevice, HidInputReport } from './hid';

const CONFIRM_TIMEOUT = 1000;

/** The answer of a device to the state that it is sent. Listens from the beginning, since the answer may be quick. */
export class ConfirmSignal {
  private readonly answer = deferred();
  private readonly timeLimit = new TimeoutRequester();

  constructor(
    private readonly device: HidDevice,
    private readonly isConfirmation: (report: HidInputReport) => boolean,
  ) {
    this.answer.promise.catch(() => {}); // told to whoever waits
    device.addEventListener('inputreport', this.listen);
  }

  /** Gives the device one more second. */
  async wait(): Promise<void> {
    const fail = () => this.answer.reject(new Error('Device is not received confirm signal'));
    this.timeLimit.request(fail, CONFIRM_TIMEOUT);
    await this.answer.promise;
  }

  cancel(): void {
    this.answer.reject(new Error('Wait confirm signal request is cancelled'));
  }

  end(): void {
    this.device.removeEventListener('inputreport', this.listen);
    this.timeLimit.cancelRequest();
  }

  private readonly listen = (report: HidInputReport) => {
    if (this.isConfirmation(report)) this.answer.resolve();
  };
}
