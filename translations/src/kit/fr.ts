/*
 * French wording that the application channel uses in place of, or in addition to, the shared
 * catalogues.
 */
import type { KitTexts } from './kitTexts';

/**
 * `KitTexts` asks for every id that the channel's English table words; further shared ids may be
 * added to a block.
 */
export const fr = {
  settings: {
    autoPictureInPictureHint:
      'Afficher automatiquement la vidéo de l’appel ou une présentation dans une fenêtre séparée quand la fenêtre de l’application est réduite ou masquée.',
  },
  actions: {
    recordingMicrophoneToFile: 'Enregistrement du micro dans un fichier',
  },
  terms: {
    callWindowSettings: 'Fenêtre pendant un appel',
    autoPictureInPicture: 'Ouvrir automatiquement l’image dans l’image',
    authorizeInfo: 'Utiliser un compte du serveur Pelora',
  },
  errors: {
    failedToCreateFile: 'Impossible de créer le fichier. Choisissez un autre emplacement',
  },
} satisfies KitTexts;
