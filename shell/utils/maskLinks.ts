/**
 * A link as the log may show it, with or without its scheme. Three asterisks stand for what lets others in: the
 * conference's PIN, after the "#" or as a parameter, and the code of a sign-in. Invitations escape their separators.
 */
export function maskLink(link: string): string {
  return link.replace(/(#|%23).+/is, '$1***').replaceAll(/((?:[?&]|%3f|%26)(?:code|pin)=)[^&#]*/gi, '$1***');
}

/** A command line as the log may show it: every link in it is masked. */
export function maskLinks(commandLine: readonly string[]): string[] {
  return commandLine.map((argument) => (argument.includes(':') ? maskLink(argument) : argument));
}
