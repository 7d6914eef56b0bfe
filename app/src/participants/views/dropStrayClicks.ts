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
  let place: Element | null = null;
  let arrival: PointerEvent | undefined;
  let latest: PointerEvent | undefined;
  /** The place that the user knew of when the mouse came to this one. */
  let known: Element | null = null;
  /** Where the press began, or undefined if it counts for nothing. */
  let pressed: Element | null | undefined;

  const findUnderRestingMouse = () => latest && document.elementFromPoint(latest.clientX, latest.clientY);
  const findMeant = ({ timeStamp }: Event) => (arrival && timeStamp - arrival.timeStamp < TIME_TO_SEE ? known : place);

  const follow = (event: PointerEvent) => {
    if (event.pointerType !== 'mouse') return; // a finger rests nowhere
    const next = findPlace(event.target);
    if (next !== place) {
      const hasComeByItself = findPlace(findUnderRestingMouse()) === next;
      known = hasComeByItself ? findMeant(event) : next;
      place = next;
      arrival = event;
    } else if (arrival && Math.hypot(event.clientX - arrival.clientX, event.clientY - arrival.clientY) > STEP) {
      known = place;
    }
    latest = event;
  };
  // Whoever scrolls sees what comes. The browser tells of it half a second later, or at the press.
  const followScroll = ({ target }: Event) => {
    const element = findUnderRestingMouse();
    if (element && (target as Node).contains(element)) known = place = findPlace(element);
  };
  const judge = (event: PointerEvent) => {
    follow(event);
    const isStray = event.pointerType === 'mouse' && findMeant(event) !== place;
    pressed = isStray ? undefined : findPlace(event.target);
    if (isStray) event.stopPropagation(); // or it would close an open menu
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
