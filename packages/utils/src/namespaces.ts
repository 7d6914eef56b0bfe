// The same functions by topic, for callers that like to say where one comes from: `canvasUtils.fill`.
import * as canvas from './canvas';
import * as combinators from './combinators';
import * as componentFunctions from './componentFunctions';
import { deleteCookie, getCookie, setCookie } from './cookies';
import { deferred } from './deferred';
import { addOnceEventListener, addToBodyElement, createDocumentElement } from './documentFunctions';
import { getRemainingTime, IntlDurationFormatter, relativeTime } from './durations';
import * as fullscreen from './fullscreen';
import * as images from './images';
import { getViewport, resize, resizeCover } from './imageSizes';
import { getInitialsFromName } from './initials';
import { devicesResolvers } from './mediaDevices';
import { clampResolve, resolveEqualsByProperty, resolveFindById } from './objects';
import { pipe } from './pipe';
import * as semanticVersion from './semanticVersion';
import * as text from './text';
import * as time from './time';
import { hasTimeoutError, resolveAwaitedPromiseWithTimeout, resolveRejectionPromise } from './timeouts';
import * as urlParameters from './urlParameters';
import * as validators from './validators';
import * as workerMessages from './workerMessages';

/**
 * The spread copies the exports into a plain object when this module loads. A new export of a
 * spread module therefore shows up by itself, while names listed by hand have to be added here.
 * Frozen members can't be replaced, not even by a mock in a test.
 */
export const semverUtils = Object.freeze({ ...semanticVersion });
export const validatorUtils = Object.freeze({ ...validators });
/**
 * Names after the spread win over an export of the same name.
 */
export const timeUtils = Object.freeze({ ...time, getRemainingTime, relativeTime, IntlDurationFormatter });
export const stringUtils = Object.freeze({ ...text, devicesResolvers, getCookie, setCookie, deleteCookie });
export const canvasUtils = Object.freeze({ ...canvas });
/**
 * `images` uses `resize` but doesn't export it, so the size functions are added by name.
 */
export const imageUtils = Object.freeze({ ...images, resize, getViewport, resizeCover });
export const fullscreenUtils = Object.freeze({ ...fullscreen });
export const urlParameterUtils = Object.freeze({ ...urlParameters });

/**
 * Picked by hand: a new export of `documentFunctions` doesn't appear here until it is listed.
 */
export const domUtils = Object.freeze({
  addOnceEventListener,
  addToBodyElement,
  createDocumentElement,
  getInitialsFromName,
});

/**
 * `Object.freeze` reaches one level only, so each inner object is frozen on its own.
 */
export const functionUtils = Object.freeze({
  clampResolve,
  components: Object.freeze({ ...componentFunctions }),
  functions: Object.freeze({ ...combinators, deferred, pipe }),
  objects: Object.freeze({ resolveEqualsByProperty, resolveFindById }),
  worker: Object.freeze({ ...workerMessages }),
  hasTimeoutError,
  resolveAwaitedPromiseWithTimeout,
  resolveRejectionPromise,
});
