type UserAgentFacts = {
  /** The server works with unified-plan SDP. */
  isUnifiedSdpSemantic: boolean;
  appName: string;
  appVersion: string;
  browserName?: string;
  browserVersion?: string;
};

/** The client's name in SIP messages. The server tells by it which dialect of SDP it can speak. */
export function getUserAgent(facts: UserAgentFacts): string {
  if (!facts.isUnifiedSdpSemantic) return 'Chrome';
  const app = `${facts.appName.replaceAll(/[@*!|]/g, '_')} ${facts.appVersion}`;
  const browser = facts.browserName === undefined ? '' : `${facts.browserName} ${facts.browserVersion}, `;
  return `ChromeNew - ${browser}${app}`;
}
