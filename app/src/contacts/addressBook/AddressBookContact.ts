import type { ContactProtocol, ContactResolution, ContactStatus } from '../records/values';

export type PlainAddressBookContact = {
  uuid: string;
  name: string;
  number: string;
  email?: string;
  abbr?: string;
  arbitraryData?: string;
  status?: ContactStatus;
  fps?: number;
  protocol?: ContactProtocol;
  resolution?: ContactResolution;
};

/** By number, and observable. Whoever isn't in it is offline. */
export type Presences = Map<string, ContactStatus>;

/** A plain record, since a book may have ten thousand: only its status changes, and only that is observable. */
export class AddressBookContact {
  readonly uuid: string;
  /** Unlike the uuid, it differs from group to group. */
  readonly key: string;
  readonly name: string;
  readonly number: string;
  readonly email?: string;
  readonly abbr?: string;
  readonly arbitraryData?: string;
  readonly fps?: number;
  readonly protocol?: ContactProtocol;
  readonly resolution?: ContactResolution;
  readonly #presences: Presences;

  constructor(plain: PlainAddressBookContact, groupUuid: string, presences: Presences) {
    this.uuid = plain.uuid;
    this.key = plain.uuid + groupUuid;
    this.name = plain.name;
    this.number = plain.number;
    this.email = plain.email;
    this.abbr = plain.abbr;
    this.arbitraryData = plain.arbitraryData;
    this.fps = plain.fps;
    this.protocol = plain.protocol;
    this.resolution = plain.resolution;
    this.#presences = presences;
  }

  get status(): ContactStatus {
    return this.#presences.get(this.number) ?? 'offline';
  }

  get isRegisteredStatus() {
    return this.status === 'registered';
  }

  get isDndStatus() {
    return this.status === 'dnd';
  }

  get isInCallStatus() {
    return this.status === 'inCall';
  }

  get isOfflineStatus() {
    return this.status === 'offline';
  }
}
