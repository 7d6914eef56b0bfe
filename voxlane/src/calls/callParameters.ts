import type { OnAddedTransceiver } from '../media/attachTrack';

/** With what a call is answered. */
export type AnswerParameters = {
  mediaStream?: MediaStream;
  extraHeaders?: readonly string[];
  iceServers?: RTCIceServer[];
  directionVideo?: RTCRtpTransceiverDirection;
  directionAudio?: RTCRtpTransceiverDirection;
  contentHint?: string;
  offerToReceiveAudio?: boolean;
  offerToReceiveVideo?: boolean;
  degradationPreference?: RTCDegradationPreference;
  sendEncodings?: RTCRtpEncodingParameters[];
  onAddedTransceiver?: OnAddedTransceiver;
};

/** With what a call is placed. */
export type CallParameters = AnswerParameters & { number: string };
