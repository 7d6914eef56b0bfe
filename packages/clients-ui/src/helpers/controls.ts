export const CONTROLS = ':is(button, input, textarea, select):enabled, a[href], [tabindex="0"]';

/** Enter does something on them by itself. */
export const PRESSED_BY_ENTER = 'button, a[href], summary';

export const isControl = (element: Element): boolean => element.matches(CONTROLS);

/** Whether somebody can get to it and use it now. */
export const isUsable = (element: HTMLElement | undefined): element is HTMLElement =>
  element !== undefined &&
  element.isConnected &&
  isControl(element) &&
  element.checkVisibility({ visibilityProperty: true }) &&
  element.closest('[inert]') === null;

/** The place itself and the controls inside, whether usable or not. */
export const listControls = (place: Element | null) =>
  (place ? [place, ...place.querySelectorAll(CONTROLS)] : []) as HTMLElement[];

/** What tells a control from others, for whoever sees or hears it. */
export const readName = ({ ariaLabel, title, textContent }: HTMLElement) => `${ariaLabel ?? ''}${title}${textContent}`;
