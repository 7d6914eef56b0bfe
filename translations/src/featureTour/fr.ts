/*
 * Holds the French texts of the feature tour under the ids of the English table. It is plain data:
 * the compiler compares it with the type derived from `en`, and nothing is computed when the
 * module loads. The type of the constant stays that of the literal, because `satisfies` checks
 * without widening. The texts pass through the same message syntax as the rest of the package, in
 * which braces mark placeholders; these entries use none, so they need no values when formatted.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Apostrophes are the typographic ’ and not the straight one, which also lets the texts stand in
 * single-quoted strings without a backslash. The user is addressed as "vous", and the microphone
 * is "micro" in titles and contents alike. As with other languages, a few contents are complete
 * only with their title: "Utilisez un nom de contact, un numéro de conférence ou un lien" does not
 * say that it is about joining. "Cliquez de nouveau" in the texts for the raised hand and the
 * recording describes the second press of the same button, so both depend on these buttons being
 * toggles.
 */
export const fr = {
  featureTourUnavailable: 'L’aide n’est pas disponible sur cet écran.',
  featureTourQuickActionsTitle: 'Actions rapides',
  featureTourQuickActionsContent: 'Rejoignez une conférence ou configurez vos périphériques.',
  featureTourSettingsDevicesButtonTitle: 'Paramètres des périphériques',
  featureTourSettingsDevicesButtonContent: 'Configurez la caméra, le micro et les haut-parleurs avant un appel.',
  featureTourCameraSettingsTitle: 'Paramètres de la caméra',
  featureTourCameraSettingsContent:
    'Choisissez une caméra et sa résolution. Vous pouvez aussi flouter ou remplacer l’arrière-plan.',
  featureTourMicrophoneSettingsTitle: 'Micro et haut-parleurs',
  featureTourMicrophoneSettingsContent: 'Choisissez le micro et les haut-parleurs, puis testez-les avant un appel.',
  featureTourAuthorizeButtonTitle: 'S’identifier',
  featureTourAuthorizeButtonContent:
    'Identifiez-vous avec votre compte du serveur pour créer des conférences et voir celles auxquelles vous participez.',
  featureTourAuthorizationFormContent:
    'Saisissez l’adresse du serveur, votre identifiant et votre mot de passe, puis enregistrez le profil.',
  featureTourAccountMenuTitle: 'Menu du compte',
  featureTourAccountMenuContent:
    'Vous trouverez ici vos profils de connexion, les notifications, les paramètres et l’aide.',
  featureTourConnectionProfilesTitle: 'Profils de connexion',
  featureTourConnectionProfilesContent:
    'Chaque profil contient un serveur et un compte. Changez de profil ou ajoutez-en un.',
  featureTourConnectMeetingButtonTitle: 'Rejoindre la conférence',
  featureTourConnectMeetingButtonContent: 'Utilisez un nom de contact, un numéro de conférence ou un lien.',
  featureTourStartTheMeetingButtonTitle: 'Démarrer une conférence instantanée',
  featureTourStartTheMeetingButtonContent:
    'Démarrez tout de suite une conférence temporaire et invitez-y des participants.',
  featureTourCreateConferenceTitle: 'Créer une conférence',
  featureTourCreateConferenceContent:
    'Préparez une conférence permanente ou temporaire avec son calendrier, ses participants et ses invitations.',
  featureTourScheduleMeetingTitle: 'Planifier une conférence',
  featureTourScheduleMeetingContent: 'Choisissez l’heure et les participants de la conférence planifiée.',
  featureTourHeaderCallHistoryTitle: 'Historique des appels',
  featureTourHeaderCallHistoryContent: 'Vos appels récents. Vous pouvez rappeler un numéro ou le copier.',
  featureTourMyMeetingsModalTitle: 'Mes conférences',
  featureTourMyMeetingsModalContent:
    'Les conférences dont vous êtes participant ou modérateur. Rejoignez-en une ou consultez ses détails.',
  featureTourDialpadTitle: 'Clavier de numérotation',
  featureTourDialpadContent: 'Saisissez un numéro pour l’appeler.',
  featureTourPurgatoryPinTitle: 'Code PIN',
  featureTourPurgatoryPinContent: 'Saisissez le code PIN de la conférence pour la rejoindre depuis la salle d’attente.',
  featureTourCallActionsMicTitle: 'Micro',
  featureTourCallActionsMicContent: 'Activez ou désactivez votre micro. Le menu voisin contient les paramètres du son.',
  featureTourCallActionsVideocamTitle: 'Caméra',
  featureTourCallActionsVideocamContent:
    'Activez ou désactivez votre caméra. Le menu voisin contient les paramètres vidéo.',
  featureTourReactionsPopupTitle: 'Réactions',
  featureTourReactionsPopupContent: 'Envoyez un emoji visible par tous les participants, sans interrompre l’orateur.',
  featureTourRequestWordTitle: 'Demande de parole',
  featureTourRequestWordContent:
    'Levez la main pour demander la parole au modérateur. Cliquez de nouveau pour annuler la demande.',
  featureTourWhiteboardPanelTitle: 'Tableau blanc',
  featureTourWhiteboardPanelContent: 'Dessinez et écrivez avec les autres participants.',
  featureTourPresentationTitle: 'Partage d’écran',
  featureTourPresentationContent: 'Montrez votre écran, une fenêtre ou un fichier aux autres participants.',
  featureTourStreamPlaybackTitle: 'Lecture de la diffusion',
  featureTourStreamPlaybackContent: 'Mettez la diffusion en pause, revenez au direct ou changez la résolution.',
  featureTourParticipantsTitle: 'Participants',
  featureTourParticipantsContent: 'Voyez qui est dans la conférence. Les modérateurs y gèrent aussi les participants.',
  featureTourChatTitle: 'Chat',
  featureTourChatContent: 'Écrivez aux autres participants et répondez aux sondages.',
  featureTourRecordingTitle: 'Enregistrement',
  featureTourRecordingContent: 'Démarrez l’enregistrement de la conférence. Cliquez de nouveau pour l’arrêter.',
  featureTourLayoutTitle: 'Disposition',
  featureTourLayoutContent: 'Choisissez la disposition des vidéos pour tous les participants.',
  featureTourConferenceSettingsTitle: 'Paramètres de la conférence',
  featureTourConferenceSettingsContent: 'Modifiez les paramètres de la conférence en cours.',
  featureTourCopyLinkTitle: 'Lien de la conférence',
  featureTourCopyLinkContent: 'Copiez le lien et envoyez-le aux personnes que vous souhaitez inviter.',
} satisfies Texts<typeof en>;
