import type { URI } from './messages/uri';

/** Where the peers of this user agent reach it. Its text form is the value of a Contact header. */
export class Contact {
  /** Addresses that the server gave out, under which this very device can be reached from anywhere. */
  pub_gruu: string | null = null;
  temp_gruu: string | null = null;

  constructor(readonly uri: URI) {}

  /** `outbound` asks the server to send the requests of a dialog over the connection that opened it. */
  toString({ anonymous = false, outbound = false }: { anonymous?: boolean; outbound?: boolean } = {}): string {
    const gruu = anonymous ? this.temp_gruu : this.pub_gruu;
    const own = anonymous ? 'sip:anonymous@anonymous.invalid;transport=ws' : this.uri.toString();
    return `<${gruu ?? own}${outbound && !gruu ? ';ob' : ''}>`;
  }
}
