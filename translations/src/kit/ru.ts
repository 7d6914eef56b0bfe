import type { UnfinishedKitTexts } from './kitTexts';

export const ru = { settings: {}, actions: {}, terms: {}, errors: {} } satisfies UnfinishedKitTexts;
