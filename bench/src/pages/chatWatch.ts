export type ChatWatch = ReturnType<typeof createChatWatch>;
export type BareChat = ReturnType<typeof createBareChat>;

/** Times the chat of the client's own page. It goes there as text, so it can use nothing from outside. */
export function createChatWatch() {
  const find = (selector: string) => document.querySelector<HTMLElement>(`[data-testid="user-chat-panel"] ${selector}`);
  const until = async (holds: () => unknown) => {
    for (const end = performance.now() + 30_000; !holds();) {
      if (performance.now() > end) throw new Error(`The chat does not go on: ${document.body.innerText}`);
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  };
  const whenDrawn = (text: string) =>
    new Promise<void>((resolve) => {
      const watching = new MutationObserver(() => {
        if (!find('[role="list"]')?.textContent.includes(text)) return;
        watching.disconnect();
        resolve();
      });
      watching.observe(find('[role="list"]')!.closest('.messenger')!, { childList: true, subtree: true });
    });

  let isPanelOpen = false;
  let answeredAt = 0;
  let history = '';
  // The clock starts when the bytes are there; the first list is held back until the panel is open.
  Response.prototype.json = async function (this: Response) {
    const text = await this.text();
    if (/messages\/\d+\?last=0$/.test(this.url)) {
      history = text;
      await until(() => isPanelOpen);
    }
    if (/messages(\/\d+\?last=0)?$/.test(this.url)) answeredAt = performance.now();
    return JSON.parse(text) as unknown;
  };

  return {
    getHistory: () => history,
    /** In a call that has just begun: from the answer until the newest message is painted. */
    async open() {
      const findItem = () => [...document.querySelectorAll('button')].find((it) => it.innerText.endsWith('Chat'));
      await until(() => findItem() && history);
      findItem()?.click();
      await until(() => find('textarea') && find('[role="list"]'));
      await new Promise((resolve) => setTimeout(resolve, 500));
      const drawn = whenDrawn('Tim 39');
      isPanelOpen = true;
      await drawn;
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      return performance.now() - answeredAt;
    },
    /** From the server's answer to a sent message until that is laid out. */
    async add(text: string) {
      await new Promise((resolve) => setTimeout(resolve, 500));
      const input = find('textarea')!;
      input.focus();
      document.execCommand('insertText', false, text);
      const drawn = whenDrawn(text);
      input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
      await drawn;
      document.body.getBoundingClientRect();
      return performance.now() - answeredAt;
    },
    reset() {
      isPanelOpen = false;
      history = '';
    },
  };
}

/** The barest page that shows the end of the same answer: rows of one height, and only those in view. */
export function createBareChat() {
  const ROW = 48;
  const ROWS = 23;
  return {
    async open(history: string) {
      document.body.innerHTML =
        '<div style="height:600px;width:360px;overflow:auto;position:relative"><div></div></div>';
      const feed = document.body.firstElementChild!;
      const room = feed.firstElementChild as HTMLElement;
      await new Promise((resolve) => setTimeout(resolve, 500));

      const answeredAt = performance.now();
      const { messages } = (JSON.parse(history) as { data: { messages: Record<string, string>[] } }).data;
      room.style.height = `${messages.length * ROW}px`;
      for (const [index, { displayName, message }] of messages.slice(-ROWS).entries()) {
        const row = room.appendChild(document.createElement('p'));
        row.textContent = `${displayName}: ${message}`;
        row.style.cssText = `margin:0;position:absolute;top:${(messages.length - ROWS + index) * ROW}px`;
      }
      feed.scrollTop = feed.scrollHeight;
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      return performance.now() - answeredAt;
    },
  };
}
