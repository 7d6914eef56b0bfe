/*
 * Connects the page's requests about serial ports to one SerialPortProcessor, and sends the page
 * the list of ports when it changes. A handler first checks that the request comes from the main
 * frame of the main window. A request that fails this check, or names no usable port, is rejected,
 * whereas a failed switch ends in the log and the request still resolves.
 */
import type { MessageSender, PageMessages } from '@pelora/desktop';
import {
  GET_SERIAL_PORTS,
  SEND_POWER_OFF_TO_SERIAL_PORT,
  SEND_POWER_ON_TO_SERIAL_PORT,
  SERIAL_PORTS_CHANGED,
} from '@pelora/shell-bridge';

import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';
import { isEventFromMainFrame } from '../createTrustedIpc';
import type { MainWindowHolder } from '../deepLinks';
import { sendToPage } from '../sendToPage';
import { type SerialPortLibrary, SerialPortProcessor } from './SerialPortProcessor';

interface Parameters {
  /** Without one the page's requests have no handler. */
  library: SerialPortLibrary | undefined;
  messages: PageMessages;
  mainWindow: MainWindowHolder;
  log: Pick<ShellLog, 'info'>;
}

/**
 * Lets the page switch a device on a serial port. The returned function switches it off at the client's end; it rejects
 * when there is nothing to switch off.
 */
export function defineSendMessageToPort({ library, messages, mainWindow, log }: Parameters): () => Promise<void> {
  // Returns before anything is registered, so there is no polling either.
  if (!library) return () => Promise.reject(new Error('serial port notification is not supported'));
  const processor = new SerialPortProcessor(library, log);

  async function assertTrustedSender(sender: MessageSender) {
    // Asked for at each request, so the sender is compared with the window of that moment.
    const { window } = await mainWindow.getWindowTools();
    if (!isEventFromMainFrame(sender, window))
      throw new Error('Blocked serial port request from an untrusted renderer');
  }

  /** The page learns nothing of a device that doesn't answer. */
  async function logOutcome(name: string, sending: Promise<void>) {
    // The sending has already begun when it gets here. The processor's methods are async, so even
    // a power-off that is refused at once arrives as a rejection and is logged.
    try {
      await sending;
      log.info(`succeed sending "${name}" message to serial port: ${JSON.stringify(processor.port)}`);
    } catch (error) {
      log.info(`failed to send "${name}" message to serial port: ${errorToJson(error)}`);
    }
  }

  messages.handle(GET_SERIAL_PORTS, async (sender) => {
    await assertTrustedSender(sender);
    return processor.getSerialPorts();
  });
  messages.handle(SEND_POWER_ON_TO_SERIAL_PORT, async (sender, port) => {
    await assertTrustedSender(sender);
    // The value comes from the page and may be anything. Undefined and null become an empty
    // object, so they fail the path check below with the same message as { path: '' }.
    const { path } = (port ?? {}) as Record<string, unknown>;
    if (typeof path !== 'string' || path === '') throw new Error('Serial port path must be a non-empty string');
    // The port stays set, as a power-off request carries none and goes to the port of the last
    // power-on request.
    processor.setPort({ path });
    await logOutcome('power on', processor.sendPowerOnMessage());
  });
  messages.handle(SEND_POWER_OFF_TO_SERIAL_PORT, async (sender) => {
    await assertTrustedSender(sender);
    await logOutcome('power off', processor.sendPowerOffMessage());
  });

  processor.onChangeSerialPorts((ports) => {
    // A window that can't be had costs this one notice; polling goes on.
    mainWindow
      .getWindowTools()
      .then(({ window }) => sendToPage(window.page, SERIAL_PORTS_CHANGED, ports))
      .catch((error: unknown) => log.info(`Failed to subscribe on change serial port: ${errorToJson(error)}`));
  });
  return () => processor.reset();
}
