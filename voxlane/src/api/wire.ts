/** The words of the conference-control protocol, which server and client speak in headers of SIP messages. */

export const CONTENT_TYPE = {
  ENTER_ROOM: 'application/pelora.webrtc.roomname',
  NOTIFY: 'application/pelora.webrtc.notify',
  SHARE_STATE: 'application/pelora.webrtc.sharedesktop',
  MAIN_CAM: 'application/pelora.webrtc.maincam',
  MIC: 'application/pelora.webrtc.mic',
  USE_LICENSE: 'application/pelora.webrtc.uselic',
  PARTICIPANT_STATE: 'application/pelora.webrtc.partstate',
  CHANNELS: 'application/pelora.webrtc.channels',
  MEDIA_STATE: 'application/pelora.webrtc.mediastate',
  REFUSAL: 'application/pelora.webrtc.refusal',
  STATS: 'application/pelora.webrtc.stats',
} as const;

/**
 * Entries are plain strings under `as const`, so a value keeps its literal type and a misspelt key
 * fails to compile. A name can't be worked out from its key: MAIN_CAM is 'x-webrtc-maincam', but
 * MAIN_CAM_STATE is 'x-pelora-maincam-state'. Several keys, such as MIC, also exist in
 * CONTENT_TYPE, where they stand for a body type and not for a header name, and since both are
 * strings, the compiler won't catch a mix-up where a plain string is expected. The names are all
 * in lower case; SIP ignores case in header names, but a comparison in JavaScript doesn't.
 */
export const HEADER = {
  CONTENT_TYPE: 'content-type',
  ENTER_ROOM: 'x-webrtc-enter-room',
  PARTICIPANT_NAME: 'x-webrtc-participant-name',
  BEARER_TOKEN: 'x-bearer-token',
  IS_DIRECT_PEER_TO_PEER: 'x-webrtc-is-direct-p2p',
  INPUT_CHANNELS: 'x-webrtc-input-channels',
  OUTPUT_CHANNELS: 'x-webrtc-output-channels',
  USE_LICENSE: 'x-webrtc-use-license',
  MAIN_CAM: 'x-webrtc-maincam',
  MAIN_CAM_RESOLUTION: 'x-webrtc-maincam-resolution',
  MIC: 'x-webrtc-mic',
  MEDIA_SYNC: 'x-webrtc-sync',
  PARTICIPANT_STATE: 'x-webrtc-partstate',
  SPECTATOR_MODE: 'x-webrtc-spectator-mode',
  AUDIO_ID: 'x-webrtc-audioid',
  SHARE_STATE: 'x-webrtc-share-state',
  SHARE_CODEC: 'x-webrtc-share-codec',
  REQUEST_ENABLE_MEDIA_DEVICE: 'x-webrtc-request-enable-media-device',
  MEDIA_STATE: 'x-webrtc-media-state',
  MAIN_CAM_STATE: 'x-pelora-maincam-state',
  MIC_STATE: 'x-pelora-mic-state',
  MEDIA_TYPE: 'x-pelora-media-type',
  AVAILABLE_INCOMING_BITRATE: 'x-webrtc-available-incoming-bitrate',
  AUDIO_TRACK_COUNT: 'x-webrtc-audio-track-count',
  VIDEO_TRACK_COUNT: 'x-webrtc-video-track-count',
  TRACKS_DIRECTION: 'x-webrtc-tracks-direction',
  NOTIFY: 'x-pelora-notify',
} as const;

/** The call type that the server assigns. */
export type UseLicense = 'AUDIO' | 'VIDEO' | 'AUDIOPLUSPRESENTATION';

/** What the server says of the main camera. */
export type MainCamCommand =
  'PAUSEMAINCAM' | 'RESUMEMAINCAM' | 'MAXMAINCAMRESOLUTION' | 'ADMINSTOPMAINCAM' | 'ADMINSTARTMAINCAM';

/**
 * Exists for the compiler only: a string that comes from outside is not checked against these four
 * names at run time.
 */
export type ContentCodec = 'H264' | 'VP8' | 'VP9' | 'AV1';

/** The room name of the waiting room. */
export const PURGATORY_ROOM = 'purgatory';
