import { createFrame, type Frame } from '../picture/frame';
import { drawRoom, type Tile } from '../picture/roomPicture';
import { type Channels, getGain, ON_THE_FLOOR } from './channels';
import { type Block, mix, playTune, SoundQueue } from './sound';

const BLOCK_DURATION = 10;
/** Milliseconds after which a picture that stands still is taken away. */
const PICTURE_LIFETIME = 1000;

/** How the list of participants has somebody. A moderator may change it during the call. */
export interface Sitter {
  readonly caption: string;
  readonly isHidden: boolean;
}

/** What one participant gives to the room. */
export class Seat implements Tile {
  readonly sound = new SoundQueue();
  channels = ON_THE_FLOOR;
  #picture: Frame | undefined;
  #seenAt = 0;

  constructor(private readonly sitter: Sitter) {}

  get name(): string {
    return this.sitter.caption;
  }

  get isHidden(): boolean {
    return this.sitter.isHidden;
  }

  show(picture: Frame): void {
    this.#picture = picture;
    this.#seenAt = performance.now();
  }

  get picture(): Frame | undefined {
    return performance.now() - this.#seenAt < PICTURE_LIFETIME ? this.#picture : undefined;
  }
}

/** Somebody who sees and hears the room, but not what comes from the own seat. */
export interface Viewer {
  readonly seat?: Seat;
  /** Without them it hears the floor. */
  readonly channels?: Channels;
  /** Part of the room's width and height that is wanted: 1 for the whole. */
  readonly scale: number;
  /** While false nothing is made for it. */
  readonly isWatching: boolean;
  show(picture: Frame): void;
  play(sound: Block): void;
}

export interface PictureFormat {
  readonly width: number;
  readonly height: number;
  readonly framesPerSecond: number;
}

/** What a room looks and sounds like without anybody in it. */
export interface Scenery {
  readonly number: string;
  readonly title: string;
  readonly format: PictureFormat;
  /** Names of those who are there but send nothing. */
  listSilent(): string[];
}

/** Makes a picture and the sound of the room for each viewer. Without one it does nothing. */
export class Mixer {
  readonly #seats = new Set<Seat>();
  /** With the frame that is drawn anew each time. */
  readonly #viewers = new Map<Viewer, Frame>();
  #stop: (() => void) | undefined;

  constructor(private readonly scenery: Scenery) {}

  /** The result takes the viewer out again. */
  join(viewer: Viewer): () => void {
    if (viewer.seat) this.#seats.add(viewer.seat);
    const { width, height } = this.scenery.format;
    this.#viewers.set(viewer, createFrame(width * viewer.scale, height * viewer.scale));
    this.#stop ??= this.#start();
    return () => {
      if (viewer.seat) this.#seats.delete(viewer.seat);
      this.#viewers.delete(viewer);
      if (this.#viewers.size) return;
      this.#stop?.();
      this.#stop = undefined;
    };
  }

  #start(): () => void {
    const startedAt = performance.now();
    let played = 0;
    const pictures = setInterval(() => this.draw(performance.now()), 1000 / this.scenery.format.framesPerSecond);
    const sounds = setInterval(() => {
      const due = Math.floor((performance.now() - startedAt) / BLOCK_DURATION);
      // After a long standstill nobody wants to hear all that was missed.
      for (played = Math.max(played, due - 10); played < due; played += 1) this.play(played);
    }, BLOCK_DURATION);
    return () => {
      clearInterval(pictures);
      clearInterval(sounds);
    };
  }

  draw(time: number): void {
    const silent = this.scenery.listSilent().map((name): Tile => ({ name }));
    for (const [viewer, frame] of this.#viewers) {
      if (!viewer.isWatching) continue;
      const tiles: Tile[] = [...this.#seats].filter((seat) => seat !== viewer.seat && !seat.isHidden);
      const everybody = [...tiles, ...silent];
      drawRoom(frame, everybody.length ? everybody : [{ name: this.scenery.title }], time);
      viewer.show(frame);
    }
  }

  /** Whoever is the only one to make a sound hears the room's tune. */
  play(position: number): void {
    const blocks = [...this.#seats].map((seat) => ({ seat, block: seat.sound.take() }));
    for (const viewer of this.#viewers.keys()) {
      if (!viewer.isWatching) continue;
      const others = blocks.filter(({ seat }) => seat !== viewer.seat);
      const heard = others.flatMap(({ seat, block }) => {
        const gain = getGain(viewer.channels ?? ON_THE_FLOOR, seat.channels);
        if (!block || gain === 0) return [];
        return gain === 1 ? block : block.map((sample) => sample * gain);
      });
      viewer.play(others.length ? mix(heard) : playTune(this.scenery.number, position));
    }
  }
}
