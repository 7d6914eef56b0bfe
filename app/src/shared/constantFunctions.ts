/*
 * Ready-made functions without parameters, for callers that need one.
 */
import type { AbortableRequest } from '@pelora/async';
import { noop } from '@pelora/utils';

export const noopAsync = (): Promise<void> => Promise.resolve();

export const resolvedRequest = (): AbortableRequest<void> => ({ promise: Promise.resolve(), abort: noop });

export const alwaysTrue = (): boolean => true;

/**
 * Browsers offer `randomUUID` in secure contexts only.
 */
export const createUuid = (): string => crypto.randomUUID();
