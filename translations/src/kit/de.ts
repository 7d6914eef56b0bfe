import type { UnfinishedKitTexts } from './kitTexts';

export const de = { settings: {}, actions: {}, terms: {}, errors: {} } satisfies UnfinishedKitTexts;
