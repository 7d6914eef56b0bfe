import { serverAddress } from './serverAddress';

export type OfferAnswer = RTCSessionDescriptionInit & { toJSON(): unknown };

export class OfferRefusal extends Error {
  constructor(readonly status: number) {
    super(`sendOffer failed with status ${status}`);
  }
}

/** In ms. Whoever asks tries again, and could not while an answer is awaited that never comes. */
const TIMEOUT = 10_000;

/** Asks the server for the conference as a spectator receives it. */
export async function sendOffer({
  serverUrl,
  conferenceNumber,
  quality,
  audio,
  offer,
  token,
}: {
  serverUrl: string;
  conferenceNumber: string;
  quality: string;
  /** Which sound of the conference is wanted. */
  audio: string;
  offer: RTCSessionDescriptionInit;
  token: string;
}): Promise<OfferAnswer> {
  const address = serverAddress(serverUrl, `api/v2/rtp2webrtc/offer/${encodeURIComponent(conferenceNumber)}`);
  const response = await fetch(`${address}?${new URLSearchParams({ quality, audio }).toString()}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    credentials: 'same-origin',
    body: JSON.stringify(offer),
    signal: AbortSignal.timeout(TIMEOUT),
  });
  if (!response.ok) throw new OfferRefusal(response.status);
  const body = (await response.json()) as RTCSessionDescriptionInit;
  return { type: body.type, sdp: body.sdp, toJSON: () => body };
}
