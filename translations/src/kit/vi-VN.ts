import type { UnfinishedKitTexts } from './kitTexts';

export const viVN = { settings: {}, actions: {}, terms: {}, errors: {} } satisfies UnfinishedKitTexts;
