import { isValidString } from '@pelora/utils';

import type { ApiEvent } from './readInfo';

type InBody<Body> = { body: Body };

/** What the server writes. Nothing is checked here: a command that lacks its record throws as it is read. */
type NotifyCommand =
  | { cmd: 'channels'; input: string; output: string }
  | ({ cmd: 'WebcastStarted' | 'WebcastStopped' } & InBody<{ conference: string; type: string }>)
  | { cmd: 'accountChanged' | 'accountDeleted' }
  | { cmd: 'addedToListModerators' | 'removedFromListModerators'; conference: string }
  | ({
      cmd: 'ParticipationRequestAccepted' | 'ParticipationRequestRejected' | 'ParticipantMovedToWebcast';
    } & InBody<{ conference: string }>)
  | ({ cmd: 'ConferenceParticipantTokenIssued' } & InBody<{ conference: unknown; participant: unknown; jwt: unknown }>);

/** A command that this client doesn't know, as the server wrote it. */
export class UnknownCommand {
  constructor(readonly command: unknown) {}
}

/** The event that a command stands for, if it stands for one. Throws when it can't be read. */
export function readNotify(text: string): ApiEvent | UnknownCommand | undefined {
  const command = parseCommand(text);
  switch (command.cmd) {
    case 'channels':
      return ['channels:notify', { inputChannels: command.input, outputChannels: command.output }];
    case 'WebcastStarted':
      return ['webcast:started', pickWebcast(command.body)];
    case 'WebcastStopped':
      return ['webcast:stopped', pickWebcast(command.body)];
    case 'accountChanged':
      return ['account:changed'];
    case 'accountDeleted':
      return ['account:deleted'];
    case 'addedToListModerators':
      return ['participant:added-to-list-moderators', { conference: command.conference }];
    case 'removedFromListModerators':
      return ['participant:removed-from-list-moderators', { conference: command.conference }];
    case 'ParticipationRequestAccepted':
      return ['participation:accepting-word-request', { conference: command.body.conference }];
    case 'ParticipationRequestRejected':
      return ['participation:cancelling-word-request', { conference: command.body.conference }];
    case 'ParticipantMovedToWebcast':
      return ['participant:move-request-to-stream', { conference: command.body.conference }];
    case 'ConferenceParticipantTokenIssued': {
      const { conference, participant, jwt } = command.body;
      if (!isValidString(conference) || !isValidString(participant) || !isValidString(jwt)) return undefined;
      return ['conference:participant-token-issued', { conference, participant, jwt }];
    }
    default:
      return new UnknownCommand(command);
  }
}

function parseCommand(text: string): NotifyCommand {
  try {
    return JSON.parse(text) as NotifyCommand;
  } catch {
    // The parser's own message quotes the text around the fault, which may be a piece of a token.
    throw new SyntaxError(`not a JSON text (${text.length} characters)`);
  }
}

function pickWebcast({ conference, type }: { conference: string; type: string }) {
  return { conference, type };
}
