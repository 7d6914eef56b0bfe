import type { AutoConnectorOptions } from '../autoConnect/autoConnectorOptions';
import type { CallReconnectOptions } from '../redial/callReconnectOptions';
import type { VideoBalancerOptions } from '../statistics/videoSendingBalancerManager';
import { browserFacts, type createUaParser } from '../tools/browserFacts';
import type { CodecLists } from './codecPreferences';

export type SipConnectorOptions = CodecLists & {
  /** Given, it takes the place of all defaults that depend on the browser. */
  videoBalancerOptions?: Omit<VideoBalancerOptions, 'getMaxResolution'>;
  autoConnectorOptions?: AutoConnectorOptions;
  callReconnectOptions?: CallReconnectOptions;
  /** 3 when absent. */
  numberOfConnectionAttempts?: number;
  /** After how many bad readings in a row the room's picture counts as lost. */
  minConsecutiveProblemSamplesCount?: number;
  /** Milliseconds between two renegotiations that are to bring the picture back. */
  throttleRecoveryTimeout?: number;
};

type BrowserDefaults = Pick<SipConnectorOptions, 'preferredMimeTypesVideoCodecs' | 'videoBalancerOptions'>;

export function resolveBrowserDefaults(browser: ReturnType<typeof createUaParser>): BrowserDefaults {
  const { isMobileDevice, isSafari, isOpera, isWindows, isYandexBrowser, hasGreaterThanBrowserVersion } = browser;
  const isVp8Preferred = isYandexBrowser && hasGreaterThanBrowserVersion({ major: 25, minor: 8, patch: 0 });
  const isH264LeftAlone = isMobileDevice || isSafari || (isOpera && isWindows);
  return {
    ...(isVp8Preferred && { preferredMimeTypesVideoCodecs: ['video/VP8'] }),
    videoBalancerOptions: isH264LeftAlone ? { ignoreForCodec: 'h264' } : {},
  };
}

export const BROWSER_DEFAULTS = resolveBrowserDefaults(browserFacts);
