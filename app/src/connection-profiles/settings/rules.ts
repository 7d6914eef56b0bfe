/*
 * Pure checks on values the user has typed or that were stored, built on the rules for addresses
 * and display names.
 */
import { urlRule } from '@pelora/validation-rules';

import { findDisplayNameError } from './displayName';

type CheckedSettings = {
  sipServerUrl?: string;
  displayName?: string;
  isRegisteredUser: boolean;
  enteredName?: string;
  enteredPassword?: string;
};

/** Nothing has to be asked of the user before connecting with these. */
export function isValidConnectionSettings(settings: CheckedSettings): boolean {
  const { sipServerUrl, displayName, isRegisteredUser, enteredName, enteredPassword } = settings;
  return (
    urlRule(sipServerUrl) === undefined &&
    findDisplayNameError(displayName) === undefined &&
    (!isRegisteredUser || Boolean(enteredName && enteredPassword))
  );
}

/**
 * A missing PIN is tested as '' and fails. Without the m flag $ matches at the very end alone, so
 * '1\n' fails too.
 */
export const isValidPin = (pin: string | undefined): boolean => /^\d{1,15}$/.test(pin ?? '');
