/*
 * Gives one set of functions for full screen, whether the browser knows the standard names or
 * prefixed ones. Standard names are tried first, then the prefixed ones in turn. No state is kept
 * here: the document is asked each time, and `toggleFullScreen` chooses between leaving and
 * entering by that answer.
 */
import { passiveEventOptions } from './componentFunctions';

/**
 * Prefixed methods may return nothing instead of a promise; `await` copes with both.
 */
type Request = (keyboardInput?: number) => Promise<void> | void;

/** What older browsers call these things. */
interface PrefixedElement {
  requestFullscreen?: Request;
  mozRequestFullScreen?: Request;
  webkitRequestFullscreen?: Request;
  webkitRequestFullScreen?: Request;
}
interface PrefixedDocument {
  fullscreenEnabled?: boolean;
  fullscreenElement?: Element | null;
  mozFullScreenElement?: Element | null;
  webkitFullscreenElement?: Element | null;
  webkitCurrentFullScreenElement?: Element | null;
  exitFullscreen?: Request;
  mozCancelFullScreen?: Request;
  webkitExitFullscreen?: Request;
  webkitCancelFullScreen?: Request;
}

const EVENTS = ['fullscreenchange', 'mozfullscreenchange', 'webkitfullscreenchange'];

/** `Element.ALLOW_KEYBOARD_INPUT`, which only browsers with a prefix know. */
const ALLOW_KEYBOARD_INPUT = 1;

/**
 * A `false` from the browser is final, as full screen may be forbidden for this page. Only where
 * the property is unknown do the prefixed methods count as support.
 */
export function hasSupportedFullScreen(): boolean {
  const { fullscreenEnabled } = document as PrefixedDocument;
  if (fullscreenEnabled !== undefined) return fullscreenEnabled;
  const element = document.documentElement as PrefixedElement;
  return Boolean(element.mozRequestFullScreen ?? element.webkitRequestFullscreen ?? element.webkitRequestFullScreen);
}

export function hasActiveFullScreen(): boolean {
  const page = document as PrefixedDocument;
  return Boolean(
    page.fullscreenElement ??
    page.mozFullScreenElement ??
    page.webkitFullscreenElement ??
    page.webkitCurrentFullScreenElement,
  );
}

/** Rejects when the browser refuses, say because the user hasn't clicked or pressed a key just before. */
export async function requestFullScreen(element: Element): Promise<void> {
  const target = element as PrefixedElement;
  if (target.requestFullscreen) await target.requestFullscreen();
  else if (target.mozRequestFullScreen) await target.mozRequestFullScreen();
  else if (target.webkitRequestFullscreen) await target.webkitRequestFullscreen(ALLOW_KEYBOARD_INPUT);
  else await target.webkitRequestFullScreen?.(ALLOW_KEYBOARD_INPUT);
}

export async function cancelFullScreen(): Promise<void> {
  // The standard method rejects when nothing is in full screen, so that case ends here quietly.
  if (!hasActiveFullScreen()) return;
  const page = document as PrefixedDocument;
  const exit =
    page.exitFullscreen ?? page.mozCancelFullScreen ?? page.webkitExitFullscreen ?? page.webkitCancelFullScreen;
  // Taken off the document, the method has lost its `this`, and browsers throw without it.
  await exit?.call(document);
}

export function toggleFullScreen(element: Element): Promise<void> {
  return hasActiveFullScreen() ? cancelFullScreen() : requestFullScreen(element);
}

export function onFullScreenChange(handler: (event: Event) => void): void {
  for (const name of EVENTS) document.addEventListener(name, handler, passiveEventOptions);
}

/**
 * Needs the very function that was given to `onFullScreenChange`; a new arrow function with the
 * same body removes nothing.
 */
export function offFullScreenChange(handler: (event: Event) => void): void {
  for (const name of EVENTS) document.removeEventListener(name, handler);
}
