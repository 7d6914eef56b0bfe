import { isByMouse } from '@pelora/clients-ui';

/** What a click is meant for: a person, an entry in the menu of a person or group, or what else a group has. */
const PLACES = '.participants li, .participants [role="group"], .participants-menu__section li';

/** In ms. It takes longer to see who has come, and to click because of it. */
const TIME_TO_SEE = 400;

/** In pixels, and less than the way to the next button. A hand that clicks trembles. */
const STEP = 20;

const findPlace = (target?: EventTarget | null) => (target instanceof Element ? target.closest(PLACES) : null);

/**
 * The list moves by itself while people speak, and an open menu moves with its row. Where that has just brought another
 * place under the resting mouse, a click was meant for the one before, and does nothing. Returns what ends this.
 */
export function dropStrayClicks(): () => void {
  const life = new AbortController();
  const options = { capture: true, signal: life.signal };
  let latest: PointerEvent | undefined;
  /** Under the mouse. */
  let place: Element | null = null;
  /** Until then, whoever clicks without having moved on from `rest` can't have seen what is there. */
  let strayUntil = 0;
  let rest: PointerEvent | undefined;
  /** The place where the press began, if any. A stray press counts for nothing. */
  let pressed: Element | null | 'stray' = null;

  const findUnderRestingMouse = () => findPlace(latest && document.elementFromPoint(latest.clientX, latest.clientY));

  const follow = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse') return; // a finger rests nowhere
    const next = findPlace(event.target);
    if (next !== place) {
      const hasComeByItself = next !== null && next === findUnderRestingMouse();
      // Whoever lets in one after the other waits for the next, and is as quick as that. A double click is quicker.
      const isAwaited = place === pressed && place?.isConnected === false;
      rest = latest;
      strayUntil = hasComeByItself ? event.timeStamp + TIME_TO_SEE / (isAwaited ? 2 : 1) : 0;
    }
    place = next;
    latest = event;
  };
  // Whoever scrolls sees what comes. The browser tells of it half a second later, or at the press.
  const followScroll = ({ target }: Event) => {
    const next = findUnderRestingMouse();
    if (!(target as Node).contains(next)) return;
    place = next;
    strayUntil = 0;
  };
  const isResting = ({ clientX, clientY }: PointerEvent) =>
    rest !== undefined && Math.hypot(clientX - rest.clientX, clientY - rest.clientY) < STEP;
  const judge = (event: PointerEvent) => {
    follow(event);
    const isStray = event.pointerType === 'mouse' && event.timeStamp < strayUntil && isResting(event);
    pressed = isStray ? 'stray' : findPlace(event.target);
  };
  // The list may also move between press and release, and a finger's click then goes to whoever is there. The page itself,
  // as in the tour, and a screen reader click without a press.
  const drop = (event: MouseEvent) => {
    if (!event.isTrusted || !isByMouse(event) || findPlace(event.target) === pressed) return;
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener('pointerover', follow, options);
  document.addEventListener('pointermove', follow, options);
  document.addEventListener('scroll', followScroll, options);
  document.addEventListener('pointerdown', judge, options);
  document.addEventListener('mousedown', drop, options);
  document.addEventListener('click', drop, options);
  return () => life.abort();
}
