type ControlMessage = {
  type?: unknown;
  url?: unknown;
  mouseEvent?: { type?: unknown; x?: unknown; y?: unknown };
  keyEvent?: { type?: unknown; key?: unknown; text?: unknown };
};

const MAX_MARKS = 50;
const MAX_TYPED = 200;

/** What a remote browser shows. It fetches nothing: each click follows a link to the next page of an invented site. */
export class BrowserPage {
  number = 1;
  reloads = 0;
  typed = '';
  marks: { x: number; y: number }[] = [];
  /** How far "forward" leads. */
  #lastNumber = 1;

  constructor(public address: string) {}

  /** Takes a text of the control channel. What makes no sense is dropped. */
  handleMessage(text: string): void {
    const { type, url, mouseEvent, keyEvent } = parse(text);
    if (type === 'navigate' && typeof url === 'string') this.#navigate(url);
    else if (type === 'mouse' && mouseEvent?.type === 'mouseReleased') this.#click(mouseEvent);
    else if (type === 'keyboard' && (keyEvent?.type === 'keyDown' || keyEvent?.type === 'char')) this.#type(keyEvent);
  }

  #navigate(url: string): void {
    if (url === 'back') this.number = Math.max(1, this.number - 1);
    else if (url === 'forward') this.number = Math.min(this.#lastNumber, this.number + 1);
    else if (url === 'reload') {
      this.reloads += 1;
      this.typed = '';
      this.marks = [];
    } else {
      this.address = url;
      this.#openNext();
    }
  }

  #click({ x, y }: { x?: unknown; y?: unknown }): void {
    if (typeof x !== 'number' || typeof y !== 'number') return;
    this.marks = [...this.marks, { x, y }].slice(-MAX_MARKS);
    this.#openNext();
  }

  #type({ key, text }: { key?: unknown; text?: unknown }): void {
    if (key === 'Backspace') this.typed = this.typed.slice(0, -1);
    else if (typeof text === 'string') this.typed = (this.typed + text).slice(-MAX_TYPED);
  }

  #openNext(): void {
    this.number += 1;
    this.#lastNumber = this.number;
  }
}

function parse(text: string): ControlMessage {
  try {
    return (JSON.parse(text) as ControlMessage | null) ?? {};
  } catch {
    return {};
  }
}
