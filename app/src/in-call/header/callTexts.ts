import type { ConnectionPublicState } from '../../connection';

const PURGATORY_CONFERENCE_NUMBER = 'purgatory';
const COUNTDOWN_MS = 600_000;

type Call = Pick<
  ConnectionPublicState,
  | 'getRoom'
  | 'getNumber'
  | 'getNumberToCallLater'
  | 'getCallReconnectSnapshot'
  | 'getSipServerUrl'
  | 'hasPeerToPeerCall'
>;

/** Between the attempts of a redial, and while a connection for one call comes up, there is no call to ask. */
const getNumber = (call: Call) =>
  call.getNumber() ?? call.getCallReconnectSnapshot().context.parameters?.number ?? call.getNumberToCallLater();

/** Where a call goes: as the header shows it, and as the contacts would know it. */
export function getCallTarget(call: Call, configuredServer: string | undefined) {
  const room = call.getRoom();
  const number = getNumber(call);
  const server = call.getSipServerUrl() ?? '';
  const atServer = (name: string | undefined) => [name, server].filter(Boolean).join('@');
  const isWaitingRoom = room === PURGATORY_CONFERENCE_NUMBER && number !== server;
  return {
    shownNumber: atServer(room && !call.hasPeerToPeerCall() && !isWaitingRoom ? room : number),
    contactKey: number && server === configuredServer ? number : atServer(number),
  };
}

/** "25:00:01": the hours are neither padded nor capped. */
export function formatElapsed(milliseconds: number): string {
  const seconds = Math.floor(Math.abs(milliseconds) / 1000);
  const pad = (value: number) => String(value % 60).padStart(2, '0');
  return `${milliseconds < 0 ? '-' : ''}${Math.floor(seconds / 3600)}:${pad(Math.floor(seconds / 60))}:${pad(seconds)}`;
}

/** Also once the stop time has passed. Without a stop time it is 0. */
export const isNearStop = (stopTimeMs: number, now: number) => stopTimeMs > 0 && stopTimeMs - now <= COUNTDOWN_MS;
