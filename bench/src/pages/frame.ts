// A page that shows one long list after another, each in the same frame.
import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';

export const frame = document.body.appendChild(document.createElement('div'));

export const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

export async function shows(text: string) {
  // oxlint-disable-next-line no-await-in-loop -- frame by frame
  while (!frame.textContent.includes(text)) await painted();
  await painted();
}

let unmount = () => {};

export function render(content: ReactNode, onHide = () => {}) {
  const holder = frame.appendChild(document.createElement('div'));
  holder.style.height = '100%';
  const root = createRoot(holder);
  root.render(content);
  unmount = () => {
    root.unmount();
    onHide();
  };
}

export function hide() {
  unmount();
  unmount = () => {};
  frame.replaceChildren();
}

let longTasks = 0;
const longTaskObserver = new PerformanceObserver((found) => {
  longTasks += found.getEntries().length;
});
longTaskObserver.observe({ entryTypes: ['longtask'] });

/** Of more than 50 ms, since it was last asked. */
export function takeLongTasks(): number {
  const count = longTasks + longTaskObserver.takeRecords().length;
  longTasks = 0;
  return count;
}
