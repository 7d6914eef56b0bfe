/*
 * Holds one page and one frame for all who connect, so whoever takes over finds the page as the
 * last one left it. Each offer gets a link of its own, and links leave the set by themselves when
 * they close.
 */
import { createSilentAnswer } from '../api/silentAnswer';
import { loadWrtc } from '../rooms/media/wrtc';
import { createFrame, type Frame } from '../rooms/picture/frame';
import { BrowserPage } from './BrowserPage';
import { drawPage } from './drawPage';
import { OperatorLink } from './OperatorLink';

const HEIGHTS = new Map([
  ['640x360', 360],
  ['1920x1080', 1080],
]);
const USUAL_HEIGHT = 720;

/** A browser in a conference. Whoever connected last sees and drives it. */
export class RemoteBrowser {
  readonly #page: BrowserPage;
  readonly #frame: Frame;
  readonly #links = new Set<OperatorLink>();

  constructor(address: string, resolution: string) {
    // The width follows at 16:9, so 720 gives 1280.
    const height = HEIGHTS.get(resolution) ?? USUAL_HEIGHT;
    this.#page = new BrowserPage(address);
    this.#frame = createFrame((height * 16) / 9, height);
  }

  /** Gives the answer. An offer that fails takes the browser from nobody. */
  async connect(offer: string): Promise<string> {
    const wrtc = loadWrtc();
    if (!wrtc) return createSilentAnswer(offer);
    // Copied before the wait, so that a link made meanwhile isn't replaced by this older one.
    const earlier = [...this.#links];
    const link: OperatorLink = new OperatorLink(wrtc, {
      draw: () => {
        drawPage(this.#frame, this.#page, Date.now());
        return this.#frame;
      },
      handleMessage: (text) => this.#page.handleMessage(text),
      handleClosed: () => this.#links.delete(link),
    });
    // Added before the answer is ready, so that close() also ends a link that is still
    // negotiating.
    this.#links.add(link);
    try {
      const answer = await link.answer(offer);
      for (const other of earlier) other.replace();
      return answer;
    } catch (error) {
      link.close();
      throw error;
    }
  }

  close(): void {
    // Each close deletes its link from the set during the loop, which a Set allows.
    for (const link of this.#links) link.close();
  }
}
