import { isByMouse } from '../clicks';
import { CONTROLS, isControl, isUsable, listControls, readName } from './controls';

const COLUMN = '.layout__aside-content';
/** Beside the column. */
const SCREEN = 'main > section';
/** They outlast the screen between them. */
const BARS = 'nav, footer';
/** What has gone is replaced by something in the same of these, or else by where the focus was before. */
const REGIONS = `${BARS}, ${COLUMN}, ${SCREEN}, main, [role="dialog"], #portals-root > *, body`;
const REMEMBERED = 6;
/** For so many ms a control that is disabled keeps its claim to the focus. */
const PATIENCE = 2000;

type Control = HTMLElement | undefined;
type Place = {
  element: HTMLElement;
  region: Element;
  /** Nothing else has had the focus since. */
  isLatest: boolean;
  /** By which the screen of that time is known: its first control. */
  screen: Control;
  /** From the inside out: each element around, with the controls beside the branch that leads to the focused one. */
  levels: { parent: Element; next: Control; previous: Control }[];
};

function describePlace(element: HTMLElement): Place {
  const region = element.parentElement?.closest(REGIONS) ?? document.body;
  // Side by side stand buttons there that have nothing in common: beside "Mute", say, "End the call".
  const isApart = region.matches(`${BARS}, ${SCREEN}`) && !element.closest('li');
  // In a list the same button of the next entry: its first one may call somebody.
  const isNamesake = (other: HTMLElement) => readName(other) === readName(element) && isUsable(other);
  const levels: Place['levels'] = [];
  for (let branch: Element = element; branch !== region && branch.parentElement; branch = branch.parentElement) {
    const after = listControls(branch.nextElementSibling);
    const before = listControls(branch.previousElementSibling);
    const next = after.find(isNamesake) ?? after.find(isUsable);
    const previous = before.findLast(isNamesake) ?? before.findLast(isUsable);
    if (isApart && (next || previous || branch.parentElement === region)) break;
    levels.push({ parent: branch.parentElement, next, previous });
  }
  const screen = listControls(document.querySelector(SCREEN)).find(isUsable);
  return { element, region, isLatest: true, screen, levels };
}

function findNear({ element, region, levels }: Place): Control {
  // The same tab, say, in the panel that it has opened.
  const text = element.textContent;
  const isAlike = (other: HTMLElement) => text !== '' && other.textContent === text && isUsable(other);
  for (const { parent, next, previous } of levels) {
    if (!parent.isConnected) continue;
    const related = [next, previous].find(isUsable) ?? listControls(parent).find(isAlike);
    // Another screen may have come, whose first button is no more than the first.
    const control = related ?? (region.matches(`main, ${SCREEN}`) ? undefined : listControls(parent).find(isUsable));
    if (control) return control;
  }
  return undefined;
}

/** Itself or, if it has gone, what stood beside it: the next entry's same button, say, which rests while the list is saved. */
function findHeir({ element, levels }: Place): Control {
  if (element.isConnected) return element;
  const level = levels.find(({ parent }) => parent.isConnected);
  return [level?.next, level?.previous].find((control) => control?.isConnected);
}

/** Nobody gets the focus, but Tab goes on from here. */
function continueFrom(place: HTMLElement | null): void {
  if (!place) return;
  const isControlled = isControl(place);
  if (!isControlled) place.tabIndex = -1;
  place.focus({ preventScroll: true });
  place.blur();
  if (!isControlled) place.removeAttribute('tabindex');
}

/**
 * For whoever has opened the side column by key, but from elsewhere: to the field for a message, or else to the first control.
 * The panel may still be being loaded, and the field comes later than the panel's head.
 */
export function focusSideColumn(): void {
  const column = document.querySelector(COLUMN);
  let { activeElement } = document;
  const enter = () => {
    const hasMovedOn = document.activeElement !== activeElement;
    if (hasMovedOn) return true;
    const controls = listControls(column).filter(isUsable);
    const field = controls.find((control) => control.matches('textarea'));
    (field ?? controls[0])?.focus({ preventScroll: true });
    ({ activeElement } = document);
    return field !== undefined;
  };
  if (!column || enter()) return;
  const observer = new MutationObserver(() => {
    if (enter()) observer.disconnect();
  });
  observer.observe(column, { childList: true, subtree: true });
  setTimeout(() => observer.disconnect(), PATIENCE);
}

/**
 * For whoever has no mouse: when the focused control leaves the page, the focus goes to its neighbour, to what has taken
 * its place, or back to where it was before. Returns what ends this.
 */
export function keepFocus(): () => void {
  const life = new AbortController();
  const options = { capture: true, signal: life.signal };
  let places: Place[] = [];
  /** Where a key was pressed, and not only Tab to pass by. */
  const chosen = new WeakSet<Element>();
  /** What a mouse has pressed last, outside of dialogs: the button, say, that has opened the one that is finished by key. */
  let pressed: Control;
  let hasBeenAtControl = false;
  let isByKey = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let patience: ReturnType<typeof setTimeout> | undefined;

  const endPatience = () => {
    clearTimeout(patience);
    patience = undefined;
  };
  const moveOn = () => {
    endPatience();
    restore(true);
  };
  const restore = (isOverdue = false) => {
    timer = undefined;
    if (!isByKey || document.activeElement !== document.body) return;
    for (const place of places) {
      const { element, region, isLatest, screen } = place;
      // One that is disabled for a while gets the focus back, and nothing else is pressed in its place meanwhile.
      const heir = findHeir(place);
      const isWaiting = heir?.matches(':disabled') === true && heir.checkVisibility();
      if (isWaiting && !isOverdue) {
        patience ??= setTimeout(moveOn, PATIENCE);
        return;
      }
      const control = isUsable(element) ? element : findNear(place);
      // Another screen has come, and there nobody has chosen anything yet.
      if (control?.closest(BARS) && screen?.isConnected === false) break;
      if (control) {
        control.focus({ preventScroll: true });
        return;
      }
      // The next panel is still being loaded.
      if (region.matches(COLUMN) && region.checkVisibility()) return;
      // It was gone before, like the button that ended another call: Tab doesn't go on from there.
      if (region.matches(BARS) && !isLatest) break;
      // Tab goes on from there by itself.
      if (isWaiting || region.matches(BARS)) {
        isByKey = false;
        return;
      }
    }
    if (!hasBeenAtControl) return;
    // The next key is to press nothing that nobody has chosen: in a call that has just begun, Space is to talk.
    isByKey = false;
    continueFrom(isUsable(pressed) ? pressed : document.querySelector('main'));
  };
  // Later than whoever gives the focus back by themselves, as a dialog does.
  const restoreSoon = () => {
    if (isByKey && document.activeElement === document.body) timer ??= setTimeout(() => restore());
  };

  const remember = () => {
    const { activeElement: focused } = document;
    if (!isByKey || !(focused instanceof HTMLElement && isControl(focused))) return;
    hasBeenAtControl = true;
    const earlier = places.filter(({ element }) => chosen.has(element) && element !== focused);
    places = [describePlace(focused), ...earlier.map((place) => ({ ...place, isLatest: false }))].slice(0, REMEMBERED);
  };
  const handleKey = ({ key }: Pick<KeyboardEvent, 'key'>) => {
    if (!isByKey) {
      // A click by mouse may have left nothing with the focus, and it stays so: Space is to talk, and to press no button.
      isByKey = key === 'Tab' || document.activeElement !== document.body;
      remember();
    }
    if (document.activeElement && key !== 'Tab' && key !== 'Shift') chosen.add(document.activeElement);
  };
  const handlePress = (event: MouseEvent) => {
    if (isByMouse(event)) forget(event);
    else handleKey({ key: 'Enter' });
  };
  const forget = ({ target }: MouseEvent) => {
    const control = target instanceof Element ? target.closest<HTMLElement>(CONTROLS) : null;
    if (control && !control.closest('[role="dialog"]')) pressed = control;
    isByKey = false;
    hasBeenAtControl = false;
    places = [];
  };
  const handlePressOfDisabled = (event: PointerEvent) => {
    if (event.target instanceof Element && event.target.closest(':disabled')) forget(event);
  };
  document.addEventListener('keydown', handleKey, options);
  // A "pointerdown" doesn't tell by what, but is all that is heard of a mouse on something disabled.
  document.addEventListener('mousedown', handlePress, options);
  document.addEventListener('pointerdown', handlePressOfDisabled, options);
  document.addEventListener('focusin', remember, options);
  document.addEventListener('focusout', restoreSoon, options);
  document.addEventListener('focusin', endPatience, options);
  const observer = new MutationObserver(() => {
    // A closed menu leads nowhere, and would be kept with all that it has shown.
    places = places.filter(({ element, region }) => element.isConnected || region.isConnected);
    if (!pressed?.isConnected) pressed = undefined;
    restoreSoon();
  });
  observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] });
  return () => {
    life.abort();
    observer.disconnect();
    clearTimeout(timer);
    endPatience();
  };
}
