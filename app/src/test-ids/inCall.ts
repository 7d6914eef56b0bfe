/** The shell finds the video for its automatic picture-in-picture by these. */
export const IN_CALL_TEST_IDS = {
  remoteMediaStream: 'remoteMediaStream',
  remoteContentMediaStream: 'remoteContentMediaStream',
} as const;
