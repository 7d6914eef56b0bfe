const SECRET_PARAMETER = /((?:[?&]|%(?:25)*(?:3f|26))(?:code|pin|\w*token|\w*password)(?:=|%(?:25)*3d))[^&#]*/gi;

/**
 * A link as the log may show it, with or without its scheme. Three asterisks stand for what lets others in: the
 * conference's PIN, after the "#" or as a parameter, the code of a sign-in, a token and a password. Invitations
 * escape their separators, and a link within a link escapes them again.
 */
export function maskLink(link: string): string {
  return link.replace(/(#|%(?:25)*23).+/is, '$1***').replaceAll(SECRET_PARAMETER, '$1***');
}

/** A command line as the log may show it: every link in it is masked. */
export function maskLinks(commandLine: readonly string[]): string[] {
  return commandLine.map((argument) => (argument.includes(':') ? maskLink(argument) : argument));
}
