// A value may run on over lines that begin with a blank.
const SECRET_HEADER = /^((?:authorization|proxy-authorization|x-bearer-token)[ \t]*:)[^\r\n]*(?:\r\n[ \t][^\r\n]*)*/gim;
// The server hands out tokens inside JSON, which may itself be quoted.
const SECRET_FIELD = /("jwt\\*"\s*:\s*\\*")[^"\\]*/gi;

/** A SIP message as it may be logged. */
export function maskSecrets(message: string): string {
  return message.replaceAll(SECRET_HEADER, '$1 ***').replaceAll(SECRET_FIELD, '$1***');
}
