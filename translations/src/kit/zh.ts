import type { UnfinishedKitTexts } from './kitTexts';

export const zh = { settings: {}, actions: {}, terms: {}, errors: {} } satisfies UnfinishedKitTexts;
