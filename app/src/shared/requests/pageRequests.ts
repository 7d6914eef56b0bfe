/*
 * Three emitters private to the module stand between those who open something and those who show
 * it. Openers call a plain function that builds the request; subscribers pass a handler and get
 * back what `onOfferRequest` returns. Neither side needs to import the other, only these
 * functions.
 */
import { OfferRequestEmitter } from '@pelora/framework';

// How one feature asks another to open something. A request that nobody hears is lost, so no subscriber is loaded late.

export type CaptionScope = 'call' | 'stream' | `conference:${string}`;
export type CaptionRequest = { participantNumber: string; scope: CaptionScope };
export type RemoteBrowserRequest = { participantNumber?: string };

const fullTour = new OfferRequestEmitter();
const caption = new OfferRequestEmitter<CaptionRequest>();
const remoteBrowser = new OfferRequestEmitter<RemoteBrowserRequest>();

export const startFullTour = () => fullTour.offerRequest();
export const onFullTourRequested = (handler: () => void) => fullTour.onOfferRequest(handler);

export const openCallCaptionModal = (participantNumber: string) =>
  caption.offerRequest({ participantNumber, scope: 'call' });
export const openStreamCaptionModal = (participantNumber: string) =>
  caption.offerRequest({ participantNumber, scope: 'stream' });
/**
 * The number becomes part of the scope: '12' gives `conference:12`, which a handler has to tell
 * apart from the fixed 'call' and 'stream'.
 */
export const openConferenceCaptionModal = (conferenceNumber: string, participantNumber: string) =>
  caption.offerRequest({ participantNumber, scope: `conference:${conferenceNumber}` });
/**
 * Requests from the three caption openers above arrive at the same handler, and `scope` is what
 * distinguishes them.
 */
export const subscribeOpenChangeWatermark = (handler: (request: CaptionRequest) => void) =>
  caption.onOfferRequest(handler);

export const openRemoteBrowser = (participantNumber: string) => remoteBrowser.offerRequest({ participantNumber });
/**
 * Handlers get a request object here too, with `participantNumber` undefined, so they must cope
 * with its absence.
 */
export const openRemoteBrowserWithoutParticipant = () => remoteBrowser.offerRequest({ participantNumber: undefined });
export const subscribeOpenRemoteBrowser = (handler: (request: RemoteBrowserRequest) => void) =>
  remoteBrowser.onOfferRequest(handler);
