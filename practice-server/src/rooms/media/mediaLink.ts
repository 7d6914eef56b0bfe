import type { Frame } from '../picture/frame';
import type { Block } from './sound';

/** What comes from a client. */
export interface MediaReceiver {
  handleCamera(picture: Frame): void;
  handleSound(sound: Block): void;
  /** A picture of its second stream. */
  handleContent(picture: Frame): void;
  /** Nothing has come through for so long that nothing will. */
  handleLost(): void;
}

/** Names of the streams that a client gets, as it tells them apart. */
export interface StreamNames {
  readonly room: string;
  readonly content: string;
}

/** The server's end of one peer connection. */
export interface MediaLink {
  /** The client is there, as far as the network tells. */
  readonly isWatched: boolean;
  showRoom(picture: Frame): void;
  playRoom(sound: Block): void;
  showContent(picture: Frame): void;
  /** Takes an offer of the client and gives the answer, complete with candidates. */
  answer(offer: string): Promise<string>;
  /** Offers the room to a client that hasn't called, like `offerContent`. */
  offerRoom(ask: (offer: string) => Promise<string | undefined>): Promise<boolean>;
  /**
   * Offers one more video section for the second stream, and takes the answer that `ask` gets for it. Without an answer
   * everything stays as it was. True when the client has the section, then or from before.
   */
  offerContent(ask: (offer: string) => Promise<string | undefined>): Promise<boolean>;
  close(): void;
}
