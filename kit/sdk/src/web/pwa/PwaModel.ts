import { types, type Instance } from 'mobx-state-tree';

import type { PwaPhase } from '../../application/facade/variantModules';
import { PWA_STATES, toPwaState, type PwaState } from '../../preferences/pwaState';

export type PwaEvent = 'offerInstall' | 'skipInstall' | 'installed' | 'skipUpdate';
export type PwaStatus = { value: PwaState; phase: PwaPhase; error: unknown };

/** An event that a state doesn't name leaves it as it is. */
export const PwaMachine: Record<PwaState, Partial<Record<PwaEvent, PwaState>>> = {
  IDLE: { offerInstall: 'OFFERED_INSTALL', installed: 'INSTALLED' },
  OFFERED_INSTALL: { skipInstall: 'SKIPPING_OFFER_INSTALL', installed: 'INSTALLED' },
  SKIPPING_OFFER_INSTALL: { installed: 'INSTALLED' },
  INSTALLED: { skipUpdate: 'SKIPPING_UPDATE_PROMPT' },
  SKIPPING_UPDATE_PROMPT: {},
};

/** An update that was put off is offered again at the next start, an installation never. */
export const restorePwaState = (stored: unknown): PwaState =>
  stored === 'SKIPPING_UPDATE_PROMPT' ? 'INSTALLED' : toPwaState(stored);

export const PwaModel = types
  .model('Pwa', {
    value: types.enumeration([...PWA_STATES]),
    phase: types.optional(types.enumeration(['active', 'paused', 'stopped']), 'active'),
  })
  .volatile((): { error: unknown } => ({ error: undefined }))
  .actions((self) => ({ update: (patch: Partial<PwaStatus>) => void Object.assign(self, patch) }));
export type Pwa = Instance<typeof PwaModel>;
