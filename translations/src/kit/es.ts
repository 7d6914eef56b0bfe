/*
 * Spanish wording that the application channel uses in place of, or in addition to, the shared
 * catalogues.
 */
import type { KitTexts } from './kitTexts';

/**
 * `reword` looks the blocks up by name, and ids absent from a block keep their shared Spanish
 * text.
 */
export const es = {
  settings: {
    autoPictureInPictureHint:
      'Mostrar automáticamente el vídeo de la llamada o una presentación en una ventana aparte cuando la ventana de la aplicación está minimizada u oculta.',
  },
  actions: {
    recordingMicrophoneToFile: 'Grabación del micrófono en un archivo',
  },
  terms: {
    callWindowSettings: 'Ventana durante una llamada',
    autoPictureInPicture: 'Abrir automáticamente imagen en imagen',
    authorizeInfo: 'Usar una cuenta del servidor Pelora',
  },
  errors: {
    failedToCreateFile: 'No se pudo crear el archivo. Elija otra ubicación',
  },
} satisfies KitTexts;
