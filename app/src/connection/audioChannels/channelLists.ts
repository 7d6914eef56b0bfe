/*
 * Converts audio channels between the server's text form and the lists of the profile, and
 * compares and checks such pairs. Reading goes through parseChannels and writing through
 * formatChannels, which the other functions build on. The functions keep no state and leave their
 * arguments unchanged.
 */
import type { SelectedChannels } from '../contracts';
import type {
  ChannelChoice,
  ChannelRecord,
  ChannelSelection,
  ProfileChannels,
  ServerChannel,
} from './audioChannelsPort';

/** A quieter channel travels as its number plus this. */
const QUIETER_OFFSET = 100;

/** The output of an interpreter who listens to nothing. */
const RESERVED_CHANNEL_ID = '99';

/**
 * '1,103' gives channel 1 at full volume and channel 3 quieter, as 103 - 100 = 3. Empty text
 * returns early, since splitting it would give one entry with an empty id.
 */
export function parseChannels(text: string | undefined): ChannelChoice[] {
  if (!text) return [];
  return text
    .split(',')
    .map((id) =>
      Number(id) >= QUIETER_OFFSET
        ? { id: String(Number(id) - QUIETER_OFFSET), isQuieter: true }
        : { id, isQuieter: false },
    );
}

export function formatChannels(channels: readonly ChannelChoice[]): string {
  return channels.map(({ id, isQuieter }) => (isQuieter ? Number(id) + QUIETER_OFFSET : id)).join(',');
}

/** The form in which pairs are compared and sent. */
export function toCanonical({ inputChannels, outputChannels }: SelectedChannels): SelectedChannels {
  // Sorts as text, so '2,10' becomes '10,2'. That is enough, as both sides of a comparison are
  // sorted alike.
  const sort = (text: string) => text.split(',').toSorted().join(',');
  return { inputChannels: sort(inputChannels), outputChannels: sort(outputChannels) };
}

export function isSamePair(one: SelectedChannels, other: SelectedChannels): boolean {
  const [first, second] = [toCanonical(one), toCanonical(other)];
  return first.inputChannels === second.inputChannels && first.outputChannels === second.outputChannels;
}

export function withoutReservedOutput({ inputChannels, outputChannels }: SelectedChannels): SelectedChannels {
  // '99' becomes an empty text, and '1,99' becomes '1'.
  const outputs = parseChannels(outputChannels).filter(({ id }) => id !== RESERVED_CHANNEL_ID);
  return { inputChannels, outputChannels: formatChannels(outputs) };
}

/** Both lists name something, and nothing that the room doesn't have. */
export function isValidPair(
  pair: Partial<SelectedChannels>,
  channels: readonly { id: string }[],
  privateChannel: string | undefined,
): pair is SelectedChannels {
  // The reserved id is no channel of the room, but without it an interpreter who has no output
  // would be refused.
  const known = new Set([...channels.map(({ id }) => id), RESERVED_CHANNEL_ID]);
  if (privateChannel) known.add(privateChannel);
  // An absent list parses to an empty one and fails, which is why the guard can promise both
  // texts. With channels 1 to 3, '1,103' passes and '7' doesn't.
  return [pair.inputChannels, pair.outputChannels]
    .map(parseChannels)
    .every((list) => list.length > 0 && list.every(({ id }) => known.has(id)));
}

export function toChannelRecords(channels: readonly ServerChannel[]): ChannelRecord[] {
  return channels
    .filter(({ enabled }) => enabled)
    .map(({ number, title, floor, tag }) => ({
      id: String(number),
      title,
      floor,
      tag: tag?.trim().toUpperCase() ?? '',
    }));
}

export function toProfileChannels(pair: SelectedChannels, privateChannel: string | undefined): ProfileChannels {
  // The inputs alone decide whether the private channel is in use. Without a private channel no id
  // matches undefined.
  const inputs = parseChannels(pair.inputChannels);
  return {
    inputChannelsConfigurable: inputs,
    outputChannelsConfigurable: parseChannels(pair.outputChannels),
    isUsingPrivateChannel: inputs.some(({ id }) => id === privateChannel),
  };
}

/** Doesn't ask for the role, which the profile may lose for a moment: nobody else has a private channel or no output. */
export function toServerChannels(
  { inputChannels, outputChannels, isUsingPrivateChannel }: ChannelSelection,
  privateChannel: string | undefined,
): SelectedChannels {
  // Drops a choice that the room has no channel for.
  const existing = (entries: ChannelSelection['inputChannels']) =>
    entries.flatMap(({ channel, isQuieter }) => (channel ? [{ id: channel.id, isQuieter }] : []));
  const own = privateChannel ? [{ id: privateChannel, isQuieter: false }] : [];
  const inputs = existing(inputChannels);
  const outputs = existing(outputChannels);
  // With own channel 10 in use, input 2 and no output, the result is '10,2' and '99'. With output
  // 3 it would be '10,2' and '10,3', as the own channel joins any other output.
  const isOwnMissing = isUsingPrivateChannel && !inputs.some(({ id }) => id === privateChannel);
  return toCanonical({
    inputChannels: formatChannels([...inputs, ...(isOwnMissing ? own : [])]),
    outputChannels: outputs.length === 0 ? RESERVED_CHANNEL_ID : formatChannels([...outputs, ...own]),
  });
}
