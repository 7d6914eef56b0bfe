import type { UnfinishedKitTexts } from './kitTexts';

export const fr = { settings: {}, actions: {}, terms: {}, errors: {} } satisfies UnfinishedKitTexts;
