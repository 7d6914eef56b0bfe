/** What the application channel says in its own words, by catalogue. */
export const en = {
  settings: {
    autoPictureInPictureHint:
      'Automatically show the call video or presentation in a separate window when the application window is minimized or hidden.',
  },
  actions: {
    recordingMicrophoneToFile: 'recording microphone to file',
  },
  terms: {
    callWindowSettings: 'Window during a call',
    autoPictureInPicture: 'Automatically open picture-in-picture',
    authorizeInfo: 'Use a Pelora server account',
  },
  errors: {
    failedToCreateFile: 'Failed to create file. Try choosing a different location for the file',
  },
};
