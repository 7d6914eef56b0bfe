import type { UnfinishedKitTexts } from './kitTexts';

export const es = { settings: {}, actions: {}, terms: {}, errors: {} } satisfies UnfinishedKitTexts;
