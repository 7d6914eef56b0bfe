type CallAnnouncement = {
  /** A placeholder in place of the microphone counts as muted. */
  isMutedAudio: boolean;
  isMutedVideo: boolean;
  isRegistered?: boolean;
  sessionId?: string;
  isPresentationCall?: boolean;
  /** This client's address as the server sees it. */
  remoteAddress?: string;
};

/** What the server wants to know of a call from the start, as header lines of the INVITE or of its answer. */
export function getExtraHeaders(call: CallAnnouncement): string[] {
  const { isMutedAudio, isMutedVideo, isRegistered, sessionId, isPresentationCall, remoteAddress } = call;
  const headers = [`X-Pelora-Mic-State: ${isMutedAudio ? 0 : 1}`, `X-Pelora-MainCam-State: ${isMutedVideo ? 0 : 1}`];
  if (!isRegistered) headers.push('X-Pelora-Purgatory-Call: yes');
  if (sessionId) headers.push(`X-Pelora-Session: ${sessionId}`);
  if (isPresentationCall) headers.push('X-Pelora-Presentation-Call: yes');
  if (remoteAddress) headers.push(`X-Pelora-Remote: ${remoteAddress}`);
  return headers;
}
