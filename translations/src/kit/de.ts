/*
 * German wording that the application channel uses in place of, or in addition to, the shared
 * catalogues.
 */
import type { KitTexts } from './kitTexts';

/**
 * Each block is laid over the shared catalogue of the same name, so an id here wins over the
 * shared German text.
 */
export const de = {
  settings: {
    autoPictureInPictureHint:
      'Das Video des Anrufs oder eine Präsentation automatisch in einem eigenen Fenster anzeigen, wenn das Fenster der Anwendung minimiert oder ausgeblendet ist.',
  },
  actions: {
    recordingMicrophoneToFile: 'Mikrofonaufnahme in Datei',
  },
  terms: {
    callWindowSettings: 'Fenster während eines Anrufs',
    autoPictureInPicture: 'Bild-im-Bild automatisch öffnen',
    authorizeInfo: 'Mit einem Konto auf dem Pelora-Server',
  },
  errors: {
    failedToCreateFile: 'Die Datei konnte nicht erstellt werden. Wählen Sie einen anderen Speicherort',
  },
} satisfies KitTexts;
