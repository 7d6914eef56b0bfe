import type { Frame } from '../picture/frame';
import type { Channels } from './channels';
import { createLink } from './createLink';
import { Loudness } from './loudness';
import type { MediaLink } from './mediaLink';
import { type Mixer, Seat, type Sitter, type Viewer } from './mixer';

/** Part of the picture's width and height by the quality that a watching client asks for. */
const SCALES: Readonly<Record<string, number>> = { low: 0.25, medium: 0.5 };

interface Watching {
  link: MediaLink;
  /** Name of the client's connection, which may offer again. */
  session: string;
  leave: () => void;
}

/** What one client gives to a room and gets from it. */
export class Attendance {
  readonly link: MediaLink;
  /** Commanded by a test: the camera's picture goes into the others' second stream too. */
  isCameraPresented = false;
  readonly loudness = new Loudness();
  readonly #seat: Seat;
  #leave: (() => void) | undefined;
  #watching: Watching | undefined;

  constructor(
    sitter: Sitter,
    /** Whoever only presents has no seat in the room: its one picture is the second stream of the others. */
    private readonly on: { isPresentation: boolean; content: (picture: Frame) => void; lost: () => void },
  ) {
    this.#seat = new Seat(sitter);
    this.link = createLink({
      names: { room: 'room', content: 'content' },
      receiver: {
        handleCamera: (picture) => {
          if (on.isPresentation || this.isCameraPresented) on.content(picture);
          if (!on.isPresentation) this.#seat.show(picture);
        },
        handleSound: (sound) => {
          this.loudness.hear(sound);
          this.#seat.sound.add(sound);
        },
        handleContent: on.content,
        handleLost: on.lost,
      },
    });
  }

  tuneTo(channels: Channels): void {
    this.#seat.channels = channels;
  }

  /** Sees and hears the room from now on, and is seen and heard there. */
  join(mixer: Mixer): void {
    this.leave();
    this.#leave = mixer.join(this.#createViewer(this.link, 1, this.on.isPresentation ? undefined : this.#seat));
  }

  /** Sees and hears what `mixer` makes, and gives nothing to it. */
  wait(mixer: Mixer): void {
    this.leave();
    this.#leave = mixer.join(this.#createViewer(this.link, 1));
  }

  leave(): void {
    this.#leave?.();
    this.#leave = undefined;
  }

  /** Answers the offer of a second connection that only receives. */
  async watch(mixer: Mixer, { offer, quality }: { offer: string; quality: string }): Promise<string> {
    const [, session = ''] = /^o=\S+ (\S+)/m.exec(offer) ?? [];
    if (this.#watching?.session !== session) this.stopWatching();
    const link =
      this.#watching?.link ??
      createLink({
        names: { room: 'default', content: 'content_vp8' },
        hasContent: true,
        receiver: { handleLost: () => this.stopWatching() },
      });
    this.#watching?.leave();
    this.#watching = { link, session, leave: mixer.join(this.#createViewer(link, SCALES[quality] ?? 1)) };
    return link.answer(offer);
  }

  stopWatching(): void {
    this.#watching?.leave();
    this.#watching?.link.close();
    this.#watching = undefined;
  }

  showContent(picture: Frame): void {
    this.link.showContent(picture);
    this.#watching?.link.showContent(picture);
  }

  close(): void {
    this.leave();
    this.stopWatching();
    this.link.close();
  }

  #createViewer(link: MediaLink, scale: number, seat?: Seat): Viewer {
    const ownSeat = this.#seat;
    return {
      seat,
      scale,
      get channels() {
        return ownSeat.channels;
      },
      get isWatching() {
        return link.isWatched;
      },
      show: (picture) => link.showRoom(picture),
      play: (sound) => link.playRoom(sound),
    };
  }
}
