/*
 * Defines the messages that carry reactions over the service channel, and checks and builds them.
 * Received values have an unknown shape and pass `hasValidReceivedMessage` before they count as
 * messages; outgoing ones need an id as well. `createReaction` and `withNewId` give each message a
 * fresh id, so ids from outside are not taken over.
 */
import { isValidObject, isValidString } from '@pelora/utils';

/**
 * Both the type and the guard are derived from this list, so a name added here is accepted by
 * both.
 */
const REACTION_TYPES = [
  'ASTONISHED_FACE',
  'CRYING_FACE',
  'FIRE',
  'GRINNING_FACE',
  'HEART',
  'LAUGHING',
  'THINKING_FACE',
  'THUMBS_DOWN',
  'THUMBS_UP',
  'CLAPPING_HANDS',
] as const;

type EmojiReactionType = (typeof REACTION_TYPES)[number];
export type ReactionType = EmojiReactionType | 'WAVING_HAND';

type Reaction =
  | { type: 'reaction'; payload: { authorId: string; type: EmojiReactionType; referenceId?: string } }
  | { type: 'reaction_v2'; payload: { authorId: string; type: 'WAVING_HAND'; referenceId: string } };
/** Takes back the reactions that have its `referenceId`. */
type Withdrawal = { type: 'delete_reaction'; payload: { referenceId: string } };
type WithId = { id: string };

export type ReceivedMessage = Reaction | Withdrawal;
export type ReactionMessage = ReceivedMessage & WithId;

const hasReactionType = (name: unknown): name is EmojiReactionType => REACTION_TYPES.some((type) => type === name);
const hasReactionV2Type = (name: unknown): name is 'WAVING_HAND' => name === 'WAVING_HAND';

/**
 * Checks the fields this code relies on and lets additional ones pass. An `id` is not required
 * here, as `withNewId` sets a new one.
 */
function hasValidReceivedMessage(value: unknown): value is ReceivedMessage {
  if (!isValidObject(value) || !isValidObject(value.payload)) return false;
  const { authorId, type, referenceId } = value.payload;
  switch (value.type) {
    case 'reaction':
      // A missing `referenceId` is accepted here, but null is not. With 'reaction_v2' it must be
      // there.
      return (
        isValidString(authorId) && hasReactionType(type) && (referenceId === undefined || isValidString(referenceId))
      );
    case 'reaction_v2':
      return isValidString(authorId) && hasReactionV2Type(type) && isValidString(referenceId);
    case 'delete_reaction':
      return isValidString(referenceId);
    default:
      // An unknown kind of message is refused, not thrown on.
      return false;
  }
}

const hasOutgoingMessage = (value: unknown): value is ReactionMessage =>
  isValidObject(value) && isValidString(value.id) && hasValidReceivedMessage(value);

export const ReactionMessageGuards = {
  hasReactionType,
  hasReactionV2Type,
  hasValidReceivedMessage,
  // Narrows an outgoing message by exclusion: what is valid and no withdrawal is one of the two
  // kinds of reaction.
  hasReactionOutgoingMessage: (value: unknown): value is Reaction & WithId =>
    hasOutgoingMessage(value) && value.type !== 'delete_reaction',
  hasDeleteReactionOutgoingMessage: (value: unknown): value is Withdrawal & WithId =>
    hasOutgoingMessage(value) && value.type === 'delete_reaction',
};

/** It refers to itself, so that a withdrawal can name it by its id. Nothing for a name that is no reaction. */
export function createReaction(authorId: string, type: string): ReactionMessage | undefined {
  const id = crypto.randomUUID();
  // 'WAVING_HAND' isn't in `REACTION_TYPES`, so no name matches both guards and the order of these
  // two checks doesn't matter.
  if (hasReactionV2Type(type)) return { id, type: 'reaction_v2', payload: { authorId, type, referenceId: id } };
  if (hasReactionType(type)) return { id, type: 'reaction', payload: { authorId, type, referenceId: id } };
  return undefined;
}

/** The id that a stranger gave it may be missing, or taken. */
export const withNewId = ({ type, payload }: ReceivedMessage) =>
  ({ id: crypto.randomUUID(), type, payload }) as ReactionMessage;
