/*
 * Models one stored call as a MobX-State-Tree node and derives from it what a list shows and what
 * is dialled again. The node keeps what was known at the time of the call, while contact, status
 * and names are looked up on reading in the directories of the environment, so they follow later
 * changes there. The first block of views does the lookups, and the second turns them into texts
 * for a given viewer. The tree that holds a node has to be created with `Directories` as its
 * environment.
 */
import { isSameServerOrigin } from '@pelora/auth-service';
import { resolveSetter } from '@pelora/framework';
import { getEnv, types, type Instance } from 'mobx-state-tree';

import { type AddressBookContact, type Contact, type ContactStatus, createPrepareNumber } from '../../contacts';
import { formatCallerName, formatGroupCallTitle } from '../titles';
import { type Directories, resolveNamesOrNumbers } from './directories';

/** The two FAILED ones are only found in what earlier versions have stored. */
const CALL_HISTORY_TYPES = [
  'SUCCESSFUL_OUTGOING_CALL',
  'FAILED_OUTGOING_CALL',
  'SUCCESSFUL_INCOMING_CALL',
  'FAILED_INCOMING_CALL',
  'DECLINED_INCOMING_CALL',
  'MISSED_INCOMING_CALL',
] as const;

export type CallHistoryType = (typeof CALL_HISTORY_TYPES)[number];

/** Who looks at the history. `serverUrlUser` is the server of the current profile, which needs no mention. */
export type Viewer = { user?: string; displayName?: string; serverUrlUser?: string };

/**
 * An entry with this number is shown and called as its server alone, without a number in front.
 */
const WAITING_ROOM = 'purgatory';

export const CallHistoryItemModel = types
  .model('CallHistoryItem', {
    /** The start time as text. */
    id: types.identifier,
    serverUrl: types.string,
    serverIp: types.string,
    startTime: types.number,
    number: types.maybe(types.string),
    dialedPin: types.maybe(types.string),
    endTime: types.maybe(types.number),
    type: types.optional(types.enumeration(CALL_HISTORY_TYPES), 'SUCCESSFUL_OUTGOING_CALL'),
    /** The name that the other side gave. */
    callerId: types.maybe(types.string),
    groupCallNumbers: types.array(types.string),
  })
  .views((self) => {
    const directories = getEnv<Directories>(self);
    /** The same number on another server is somebody else, who gets neither a contact's name nor the PIN. */
    const findIn = <Entry>(directory: {
      getContactByNumber(number: string, options: { prepareNumber: (text: string) => string }): Entry | undefined;
    }) => {
      const { number, serverIp } = self;
      if (!number) return undefined;
      const serverUrl = directories.getServerUrl();
      // Compared with the server of the moment, not with the one at the time of the call, so an
      // entry can gain or lose its contact when the profile changes.
      const isOwn = isSameServerOrigin(self.serverUrl, serverUrl);
      const prepareNumber = createPrepareNumber({ serverUrl, sipServerIp: isOwn ? serverIp : undefined });
      // With `s` as the current server, number 7 of `s3` is looked up as `7@s3`. That finds a
      // contact kept as `7@s3#11`, but not one kept as `7#99`.
      return directory.getContactByNumber(isOwn ? number : `${number}@${self.serverUrl}`, { prepareNumber });
    };
    return {
      get numberToCall(): string | undefined {
        return self.number ? `${self.number}@${self.serverUrl}` : undefined;
      },
      get contact(): Contact | undefined {
        return findIn(directories.contacts);
      },
      get addressBookContact(): AddressBookContact | undefined {
        return findIn(directories.addressBook);
      },
      get associatedContact(): Contact | AddressBookContact | undefined {
        // The user's own contact goes before an entry of the address book, and name and status are
        // taken from whichever is found first.
        return this.contact ?? this.addressBookContact;
      },
      get nameAssociatedContact(): string | undefined {
        return this.associatedContact?.name;
      },
      get contactStatus(): ContactStatus {
        return this.associatedContact?.status ?? 'offline';
      },
      get isAvailableContact(): boolean {
        return this.associatedContact !== undefined;
      },
      get duration() {
        // Milliseconds, or undefined while the call is running. A call closed by `endLostCalls`
        // has its start as its end and gives 0.
        return self.endTime === undefined ? undefined : self.endTime - self.startTime;
      },
      get outgoingPin() {
        // An incoming call shows no dialled PIN even if one is stored with it.
        const isOutgoing = self.type === 'SUCCESSFUL_OUTGOING_CALL' || self.type === 'FAILED_OUTGOING_CALL';
        return isOutgoing ? self.dialedPin : undefined;
      },
      get pin(): string | undefined {
        // A contact's PIN wins over the dialled one: 7 dialled with PIN 5 becomes `7#99` if the
        // contact has 99. An address book entry contributes none.
        return this.contact?.pin ?? this.outgoingPin;
      },
      get sizeGroupCallNumbers() {
        return self.groupCallNumbers.length;
      },
      get isGroupCall() {
        return self.groupCallNumbers.length > 0;
      },
      /** None until their names are known. */
      get participantsGroupCall(): string[] | undefined {
        if (!this.isGroupCall || !directories.isSyncedContacts) return undefined;
        return resolveNamesOrNumbers(self.groupCallNumbers, directories);
      },
      get namesOrNumbersParticipantsGroupCall(): string | undefined {
        return this.participantsGroupCall?.join(', ');
      },
    };
  })
  .views((self) => {
    const isOnOwnServer = ({ serverUrlUser }: Viewer) =>
      Boolean(self.number) && isSameServerOrigin(self.serverUrl, serverUrlUser);

    // For a viewer on `s`, 1234 on `s` stays `1234`, while 1234 on `s2` becomes `1234@s2`. Without
    // a number the server stands alone.
    function formatNumberToView(viewer: Viewer): string {
      if (!self.number || self.number === WAITING_ROOM) return self.serverUrl;
      // Alone, what has a dot may be dialled as another server.
      return isOnOwnServer(viewer) && !self.number.includes('.') ? self.number : `${self.number}@${self.serverUrl}`;
    }

    return {
      getGroupCallNumbers: () => [...self.groupCallNumbers],
      getNumberToCallWithPin: (viewer: Viewer) => formatNumberToView(viewer) + (self.pin ? `#${self.pin}` : ''),
      // Only an undefined `callerId` is replaced by the formatted number. An empty one is passed
      // on, and `formatCallerName` then falls back to the bare number.
      getName: (viewer: Viewer) =>
        formatCallerName({
          contactName: self.nameAssociatedContact,
          displayName: self.callerId ?? (isOnOwnServer(viewer) ? formatNumberToView(viewer) : ''),
          number: self.number,
        }),
      getTitle(viewer: Viewer): string {
        const { user, displayName } = viewer;
        const participants = self.participantsGroupCall;
        // A group call needs both its participants and a user to name as creator. Otherwise it
        // gets the title of a single call, in which an empty name counts as none.
        if (participants && user) return formatGroupCallTitle({ creator: { user, displayName }, participants });
        return self.nameAssociatedContact || self.callerId || formatNumberToView(viewer);
      },
    };
  })
  .actions((self) => ({
    setEndTime: resolveSetter(self)('endTime'),
    setCallerId: resolveSetter(self)('callerId'),
  }));

export interface CallHistoryItem extends Instance<typeof CallHistoryItemModel> {}
