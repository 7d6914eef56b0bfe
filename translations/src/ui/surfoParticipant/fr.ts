/*
 * Gives the French labels of the form that adds a participant by link, and the messages for input
 * it refuses.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * The curly apostrophe in "d’images" needs no escape in a single-quoted string, and unlike the
 * straight one it has no meaning in ICU messages. "Description" and "Auto" equal the English,
 * which the tests accept for single words.
 */
export const fr = {
  addSurfoParticipantTitle: 'Ajouter un participant Surfo',
  surfoParticipantUri: 'Lien',
  surfoParticipantDescription: 'Description',
  surfoParticipantSpeed: 'Débit du flux vidéo',
  surfoParticipantResolution: 'Résolution du flux vidéo',
  surfoParticipantFps: 'Fréquence d’images',
  surfoParticipantAuto: 'Auto',
  surfoParticipantInvalidUri: 'Saisissez un lien commençant par http:// ou https://',
  surfoParticipantTitleMaxLength: 'La description ne doit pas dépasser 130 caractères',
  surfoParticipantTitleForbiddenSymbol: 'La description ne doit pas contenir le caractère =',
  remoteBrowserSession: 'Session',
  remoteBrowserAddress: 'Adresse',
  remoteBrowserForward: 'Suivant',
  remoteBrowserReload: 'Actualiser',
  remoteBrowserExpand: 'Agrandir',
  remoteBrowserReleaseKeys: 'Maintenez Échap enfoncée pour récupérer le clavier',
} satisfies Texts<typeof en>;
