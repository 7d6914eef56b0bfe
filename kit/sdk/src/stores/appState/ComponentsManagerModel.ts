/*
 * Answers, part by part, whether a piece of the interface is offered. Ids switched off by the
 * address and by the configuration are merged into one list, and hasAvailable looks an id up in
 * it. The named checks add what else matters: device, browser, installed application or feature
 * flags. The views come in several blocks because each block uses, through self, what an earlier
 * one has defined.
 */
import { getBrowserInfo } from '@pelora/utils';
import { getEnv, types } from 'mobx-state-tree';

import type { AppStateEnvironment } from '../../application/facade/ports';

/**
 * The ids that "all" expands to, in lower case because the lookup compares lower-case text. An id
 * missing here would stay available under "all".
 */
const COMPONENT_IDS = [
  'chat',
  'clipboard',
  'fullscreen',
  'hangup',
  'mic',
  'recording',
  'offerdesktop',
  'offermobile',
  'statistics',
  'usermedia',
  'videocam',
  'channels',
  'screenshare',
  'sharefile',
  'sharesecondcam',
  'dtmfdialpad',
  'avatar',
  'logo',
  'callinfo',
  'conferenceparticipants',
  'navigation',
  'pip',
  'lang',
  'ptz',
  'reactions',
  'secondtabwarning',
  'secondcampreview',
  'controlsurfocall',
] as const;
const ALL_COMPONENTS = 'all';

/**
 * ' Chat, MIC' gives ['chat', 'mic']. The empty text is handled apart, since splitting it would
 * give one empty id instead of none.
 */
const parseNoControls = (text: string): string[] => (text ? text.split(',').map((id) => id.trim().toLowerCase()) : []);

/** Effects on the own video are computed beside the page's thread, on a canvas of their own. */
const canProcessBackground = () => 'Worker' in globalThis && 'OffscreenCanvas' in globalThis;

/**
 * Which parts of the interface exist here: an address or a configuration can switch each of them off, and some need what
 * not every browser has.
 */
export const ComponentsManagerModel = types
  .model('ComponentsManager', {
    /** Ids with commas between them; "all" stands for every one. */
    noControlsFromUrl: '',
    noControlsFromConfig: '',
    isPreviewVersion: false,
    isAllowAuthForm: false,
    isAutoShareSecondCam: false,
    isPWA: false,
    isAvailableStats: false,
    isAvailableContentHint: false,
    isAvailableReplaceBackgroundVideoMode: false,
  })
  .views((self) => ({
    get disabledComponentsFromUrl() {
      // An installed application has no address that somebody could have sent.
      return self.isPWA ? [] : parseNoControls(self.noControlsFromUrl);
    },
    // Unlike the address, the configuration counts in an installed application too.
    get disabledComponentsFromConfig() {
      return parseNoControls(self.noControlsFromConfig);
    },
    get disabledComponents(): string[] {
      // Ids named in both texts appear twice, which does not matter for a lookup. It reads through
      // this because self does not yet have the getters of its own block.
      return [...this.disabledComponentsFromUrl, ...this.disabledComponentsFromConfig];
    },
  }))
  .views((self) => ({
    /** The ids of all that is switched off. */
    getComponents: (): string[] =>
      self.disabledComponents.includes(ALL_COMPONENTS) ? [...COMPONENT_IDS] : [...self.disabledComponents],
  }))
  .views((self) => ({
    // An id that is not in COMPONENT_IDS is accepted as well: it is available unless one of the
    // texts names it.
    hasAvailable: (id: string) => !self.getComponents().includes(id.toLowerCase()),
  }))
  .views((self) => {
    // Returns a function, so the lists are read when somebody asks and not when the model is
    // created.
    const has = (id: (typeof COMPONENT_IDS)[number]) => () => self.hasAvailable(id);
    // On a mobile device the answer is no, whatever the lists say.
    const hasOnDesktop = (id: (typeof COMPONENT_IDS)[number]) => () =>
      self.hasAvailable(id) && !getBrowserInfo().isMobileDevice;
    return {
      hasAvailableCallInfo: has('callinfo'),
      hasAvailableChannels: has('channels'),
      hasAvailableChat: has('chat'),
      hasAvailableClipboard: has('clipboard'),
      hasAvailableConferenceParticipants: has('conferenceparticipants'),
      hasAvailableDTMFDialPad: has('dtmfdialpad'),
      hasAvailableHangUp: has('hangup'),
      hasAvailableLang: has('lang'),
      hasAvailableLogo: has('logo'),
      hasAvailableMic: has('mic'),
      hasAvailableNavigation: has('navigation'),
      hasAvailableReactions: has('reactions'),
      hasAvailableRecording: has('recording'),
      hasAvailableSecondCamPreview: has('secondcampreview'),
      hasAvailableVideoCam: has('videocam'),

      hasAvailableAvatar: hasOnDesktop('avatar'),
      hasAvailableShareFile: hasOnDesktop('sharefile'),
      hasAvailableShareSecondCam: hasOnDesktop('sharesecondcam'),
      hasAvailableUserMedia: hasOnDesktop('usermedia'),

      // Depends on its flag alone; there is no id for it, so even "all" does not switch it off.
      hasAvailableContentHint: () => self.isAvailableContentHint,
      hasAvailableMuteRecentlySpeakers: () => self.isPreviewVersion,
      hasAvailableQuillo: () => self.isPreviewVersion,
      hasAvailableSurfoCall: () => self.isPreviewVersion,
      // Needs both: the preview version, and 'controlsurfocall' not switched off.
      hasAvailableRemoteBrowser: () => self.isPreviewVersion && self.hasAvailable('controlsurfocall'),
      hasAvailableStatistics: () => self.isAvailableStats && self.hasAvailable('statistics'),

      hasAvailableBlurBackgroundMode: canProcessBackground,
      hasAvailableReplaceBackgroundImageMode: canProcessBackground,
      // The flag alone is not enough, the browser must also have workers and an offscreen canvas.
      hasAvailableReplaceBackgroundVideoMode: () =>
        self.isAvailableReplaceBackgroundVideoMode && canProcessBackground(),

      // Either reason is enough, and the id lists are not asked: an installed application has the
      // form even without isAllowAuthForm.
      hasAvailableAuthForm: () => self.isPWA || self.isAllowAuthForm,
      hasAvailableToShowSecondTabWarning: () => !self.isPWA && self.hasAvailable('secondtabwarning'),
      // The environment supplies the check for browser support. If it has no such function, full
      // screen counts as unsupported.
      hasAvailableFullscreen: () =>
        !self.isPWA &&
        self.hasAvailable('fullscreen') &&
        (getEnv<AppStateEnvironment>(self).hasSupportedFullScreen?.() ?? false),

      hasAvailablePIP() {
        const { isSafari, isMobileSafari } = getBrowserInfo();
        return self.hasAvailable('pip') && !isSafari && !isMobileSafari;
      },
      hasAvailablePTZ: () => self.hasAvailable('ptz') && !getBrowserInfo().isYandexBrowser,
      // The touch checks stand beside the mobile one, so a touch device that is not reported as
      // mobile is refused too.
      hasAvailableScreenShare() {
        const { isMobileDevice, isTouchMacOS, isTouchIOS } = getBrowserInfo();
        return self.hasAvailable('screenshare') && !isMobileDevice && !isTouchMacOS && !isTouchIOS;
      },
      // Decided by browser and device alone; the id lists have no say.
      hasAvailableVideoSourcesList() {
        const { isSafari, isMobileSafari, isMobileDevice } = getBrowserInfo();
        return !isSafari && !isMobileSafari && !isMobileDevice;
      },

      hasAvailableOfferMobilePage: () => !self.isPWA && self.hasAvailable('offermobile') && !getBrowserInfo().isAurora,
      hasAvailableOfferDesktopPage: () => !self.isPWA && self.hasAvailable('offerdesktop'),
    };
  })
  .views((self) => ({
    // The device picks the one check that counts. On a mobile device with 'offermobile' switched
    // off the answer is no, even if the desktop page would be available.
    hasAvailableOfferPage: () =>
      getBrowserInfo().isMobileDevice ? self.hasAvailableOfferMobilePage() : self.hasAvailableOfferDesktopPage(),
  }));
