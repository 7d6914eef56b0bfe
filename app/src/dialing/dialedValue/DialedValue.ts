import { types } from 'mobx-state-tree';

import {
  findDialedValueError,
  isServerAddress,
  normalizeDialedValue,
  parseDialedValue,
  splitDialedValue,
} from './grammar';

/** The text that names whom to call. Any text is kept; all else is derived, so no verdict is ever older than the text. */
export const DialedValue = types
  .model('DialedValue', { dialedValue: '' })
  .views((self) => ({
    get parsedDialedValue() {
      return parseDialedValue(self.dialedValue);
    },
    get dialedParts() {
      return splitDialedValue(this.parsedDialedValue);
    },
    get conference() {
      return this.dialedParts.conference;
    },
    get sipServerUrl() {
      return this.dialedParts.sipServerUrl;
    },
    get pin() {
      return this.dialedParts.pin;
    },
    get error() {
      return findDialedValueError(this.dialedParts);
    },
    get isValid() {
      return this.error === undefined;
    },
    get isRequiredPin() {
      return this.pin !== undefined;
    },
    get isDialedConferenceOnly() {
      return Boolean(this.conference) && !this.sipServerUrl;
    },
    get isValidUrlOrIp() {
      return isServerAddress(this.sipServerUrl ?? '');
    },
    get isValidSipServerUrl() {
      return this.error !== 'serverURLInvalid' && this.error !== 'domainNameTooLong';
    },
    get isValidConference() {
      return this.error !== 'fieldIsRequired' && this.error !== 'invalidConferenceNumber';
    },
  }))
  .actions((self) => ({
    setDialedValue(text: string) {
      self.dialedValue = normalizeDialedValue(text);
    },
    resetDialedValue() {
      self.dialedValue = '';
    },
  }));
