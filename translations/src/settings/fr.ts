/*
 * Holds the French texts of the settings under the ids of the English table, imported only as a
 * type. The punctuation matters to the code as well as to the reader: the apostrophes are
 * typographic, and the spaces inside the quotation marks are written as escapes. With no straight
 * apostrophe and no brace in them, the texts pass through `createMessageFormatter` unparsed.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

export const fr = {
  confirmEndCallHint:
    'Demander s’il faut terminer l’appel en cours avant un autre appel ou le passage à une diffusion.',
  confirmHangUpHint:
    'Demander s’il faut quitter la conférence à la fermeture de l’application ou avant un appel de groupe.',
  confirmStartOutgoingCallHint: 'Demander confirmation avant de lancer un appel sortant.',
  confirmChangeLayoutHint:
    'Demander confirmation avant de changer la disposition pour tous les participants de la conférence.',
  confirmRemoveConnectionProfileHint: 'Demander confirmation avant de supprimer un profil de connexion.',
  confirmLogoutHint: 'Demander confirmation avant de se déconnecter du compte.',
  confirmClearHistoryHint: 'Demander confirmation avant d’effacer l’historique des appels.',
  confirmClearChatHint: 'Demander confirmation avant d’effacer le chat.',
  confirmRemoveHistoryItemHint:
    'Demander confirmation avant de supprimer l’entrée sélectionnée de l’historique des appels.',
  confirmRemoveContactHint: 'Demander confirmation avant de supprimer un contact.',
  confirmStopAndRemoveConferenceHint:
    'Demander confirmation avant d’arrêter et de supprimer une conférence temporaire. Tous les participants seront déconnectés.',
  confirmStopConferenceHint:
    'Demander confirmation avant d’arrêter la conférence pour tous les participants. La conférence elle-même est conservée.',
  confirmRemoveConferenceHint: 'Demander confirmation avant de supprimer une conférence.',
  settingsCalls: 'Appels',
  settingsDuringCall: 'Pendant un appel',
  settingsAutoAnswer: 'Réponse automatique',
  settingsCallNotification: 'Notification d’appel',
  settingsLaunchAndClose: 'Démarrage et fermeture',
  settingsAutomaticDisplay: 'Affichage automatique',
  settingsConfirmations: 'Confirmations',
  settingsConfirmationsHint: 'Demander confirmation avant d’effectuer les actions sélectionnées.',
  autoRunHint: 'Démarrer l’application à l’ouverture de la session système.',
  autoRunNotAvailable: 'Sur ce système, l’application ne peut pas démarrer automatiquement.',
  minimizeOnCloseHint: 'Réduire l’application à la fermeture de sa fenêtre.',
  autoPictureInPictureHint:
    'La vidéo de l’appel ou une présentation peut s’ouvrir automatiquement dans une fenêtre séparée quand l’application est réduite ou masquée.',
  autoPictureInPictureAlwaysHint: '«\u00A0Toujours\u00A0» s’applique à tous les appels.',
  autoPictureInPictureNeverHint: '«\u00A0Jamais\u00A0» désactive l’ouverture automatique.',
  autoPictureInPicturePresentingHint:
    '«\u00A0En présentation\u00A0» s’applique uniquement quand vous partagez votre propre présentation.',
  presentationFullscreenHint: 'Afficher les présentations reçues en plein écran.',
  autoOpenChatHint: 'Ouvrir automatiquement le chat pendant un appel.',
  autoOpenParticipantsHint: 'Ouvrir automatiquement la liste des participants pendant un appel.',
  alwaysOnTopInCallHint: 'Garder la fenêtre de l’application au-dessus des autres pendant un appel.',
  autoAnswerHint: 'Répondre automatiquement aux appels entrants.',
  autoMuteHint: 'Désactiver le micro après une réponse automatique.',
  autoFullscreenHint: 'Afficher l’appel en plein écran après une réponse automatique.',
  ringtoneHint: 'Jouer une sonnerie pour les appels entrants.',
  hardwareNotificationHint: 'Signaler les appels avec le périphérique connecté.',
  serialPortHint: 'Le port auquel le périphérique de notification est connecté.',
  enableHardwareNotification: 'Activer la notification par périphérique',
} satisfies Texts<typeof en>;
