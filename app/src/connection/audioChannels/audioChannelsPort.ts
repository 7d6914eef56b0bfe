/*
 * Describes what the synchronising of audio channels needs from outside: a profile that holds the
 * user's choice, a server that lists the channels, and effects that tell the rest of the page. A
 * ServerChannel becomes a ChannelRecord for the profile, and a ChannelChoice becomes text in
 * SelectedChannels when it is sent.
 */
import type { AbortableRequest } from '@pelora/async';

import type { SelectedChannels } from '../contracts';

/** A quieter channel is heard at lower volume. */
export type ChannelChoice = { id: string; isQuieter: boolean };
/**
 * The id is text even where the server gives a number, since choices are matched by strict
 * equality.
 */
export type ChannelRecord = { id: string; title: string; floor: boolean; tag: string };
export type ServerChannel = {
  number: number | string;
  title: string;
  tag?: string | null;
  floor: boolean;
  /**
   * A channel with false here never becomes a ChannelRecord.
   */
  enabled: boolean;
};

/** `channel` is there when the room has that channel. */
type SelectionEntry = ChannelChoice & { channel?: { id: string } };

export type ChannelSelection = {
  inputChannels: SelectionEntry[];
  outputChannels: SelectionEntry[];
  /**
   * Told apart from the lists, because the private channel can be in use without being among the
   * input entries.
   */
  isUsingPrivateChannel: boolean;
  isInterpreter: boolean;
};

export type ProfileChannels = {
  inputChannelsConfigurable: ChannelChoice[];
  outputChannelsConfigurable: ChannelChoice[];
  isUsingPrivateChannel: boolean;
};

export type AudioChannelsPort = {
  profile: {
    getSelection(): ChannelSelection;
    getChannels(): ChannelRecord[];
    getFloorChannelId(): string | undefined;
    updateChannels(channels: ChannelRecord[]): void;
    updatePrivateChannels(channels: ChannelRecord[]): void;
    setPrivateAudioChannel(id: string | undefined): void;
    setIsUsingPrivateChannel(isUsing: boolean): void;
    setPrimaryTranslationDirection(id: string | undefined): void;
    setSecondaryTranslationDirection(id: string | undefined): void;
    setAudioChannels(channels: ProfileChannels): void;
    setAvailable(): void;
    setRequested(): void;
    setNotAvailable(): void;
  };
  serverApi: {
    requestAudioChannels(room: {
      conference: string;
    }): AbortableRequest<{ public: readonly ServerChannel[]; private: readonly ServerChannel[] }>;
    /** The interpreter's own channel, or nothing. It fails only while the server is in trouble. */
    requestPrivateChannel(member: {
      conference: string;
      participant: string;
    }): AbortableRequest<number | string | undefined>;
  };
  effects: {
    onSendingChannels(channels: SelectedChannels): void;
    onSyncedChannels(): void;
    /** Returns the end of the hiding. */
    temporaryHideChannelSettings(): () => void;
    onIncorrectConfiguration(): void;
    onError(error: unknown): void;
  };
  /**
   * How many milliseconds a choice must rest before it is sent.
   */
  options: { waitDebounceSyncChannels?: number };
};
