import { assign, setup } from 'xstate';

import type { CallStatus } from '../session/sessionSnapshot';
import {
  type CallFacts,
  type CallStateContexts,
  type EnteredRoom,
  enterRoom,
  type IssuedToken,
  refuseToken,
  resolveCallStatus,
  resolveStateContext,
  startClock,
  takeToken,
} from './callRecord';

type Placed = { number: string; answer: boolean; extraHeaders?: readonly string[] };

export type CallMachineEvent =
  | ({ type: 'CALL.CONNECTING' } & Placed)
  | ({ type: 'CALL.ENTER_ROOM' } & EnteredRoom)
  | ({ type: 'CALL.TOKEN_ISSUED' } & IssuedToken)
  /** The server has refused a request that carried it. */
  | { type: 'CALL.TOKEN_REFUSED'; token: string }
  /** The call is confirmed; whether it is one for a presentation, its headers tell. */
  | { type: 'CALL.PRESENTATION_CALL' }
  | { type: 'CALL.START_DISCONNECT' }
  | { type: 'CALL.RESET' };

/** `raw` holds every fact of the call, `state` what the current state tells of them. */
export type CallContext = { raw: CallFacts; state: CallStateContexts[CallStatus] };

function addToFacts(facts: CallFacts, event: CallMachineEvent): CallFacts {
  switch (event.type) {
    case 'CALL.CONNECTING':
      return { number: event.number, answer: event.answer, extraHeaders: event.extraHeaders };
    case 'CALL.ENTER_ROOM':
      return enterRoom(facts, event);
    case 'CALL.TOKEN_ISSUED':
      return takeToken(facts, event);
    case 'CALL.TOKEN_REFUSED':
      return refuseToken(facts, event.token);
    case 'CALL.PRESENTATION_CALL':
      return { ...startClock(facts), isConfirmed: true };
    case 'CALL.START_DISCONNECT':
      return { pendingDisconnect: true };
    default:
      return {};
  }
}

const machineSetup = setup({
  types: { context: {} as CallContext, events: {} as CallMachineEvent },
  actions: { addToFacts: assign(({ context, event }) => ({ raw: addToFacts(context.raw, event) })) },
});

/** Every event only adds to the facts. Where the call then stands follows from them, whatever their order was. */
const evaluate = { target: 'evaluate', actions: 'addToFacts' } as const;

function settleIn<Status extends CallStatus>(status: Status) {
  return {
    target: status,
    guard: ({ context }: { context: CallContext }) => resolveCallStatus(context.raw) === status,
    actions: machineSetup.assign(({ context }) => ({ state: resolveStateContext(status, context.raw) })),
  };
}

const room = {
  on: {
    'CALL.ENTER_ROOM': evaluate,
    'CALL.TOKEN_ISSUED': evaluate,
    'CALL.START_DISCONNECT': evaluate,
    'CALL.RESET': evaluate,
  },
} as const;

/** What the connector's one call is doing, and in what kind of room it is. */
export const callMachine = machineSetup.createMachine({
  id: 'call',
  initial: 'call:idle',
  context: { raw: {}, state: {} },
  states: {
    'call:idle': { on: { 'CALL.CONNECTING': evaluate } },
    'call:connecting': { on: { ...room.on, 'CALL.PRESENTATION_CALL': evaluate } },
    'call:presentationCall': { on: { 'CALL.START_DISCONNECT': evaluate, 'CALL.RESET': evaluate } },
    'call:roomPendingAuth': room,
    'call:purgatory': room,
    'call:p2pRoom': room,
    'call:directP2pRoom': room,
    'call:inRoom': { on: { ...room.on, 'CALL.TOKEN_REFUSED': evaluate } },
    'call:disconnecting': { on: { 'CALL.RESET': evaluate } },
    /** Left in the step that enters it, so nobody ever sees it. */
    evaluate: {
      always: [
        settleIn('call:disconnecting'),
        settleIn('call:presentationCall'),
        settleIn('call:inRoom'),
        settleIn('call:directP2pRoom'),
        settleIn('call:p2pRoom'),
        settleIn('call:purgatory'),
        settleIn('call:roomPendingAuth'),
        settleIn('call:connecting'),
        settleIn('call:idle'),
      ],
    },
  },
});
