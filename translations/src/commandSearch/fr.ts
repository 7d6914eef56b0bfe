/*
 * French texts of the command search: its title, placeholder and group names, and lists of
 * alternative search words for single commands. The file holds data alone, and the type check ties
 * its keys to those of the English texts.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Without `Partial`, a missing id fails to compile just as an unknown one does, so a new English
 * text needs its French one at once. Each value under a key in "Aliases" is one string with "|"
 * between the terms: "message|discussion" holds two. A term may contain spaces, as in "appels
 * récents", so a space doesn't separate. The apostrophes are typographic (’); a straight one would
 * end the single-quoted literal.
 */
export const fr = {
  commandSearchTitle: 'Toutes les fonctions',
  commandSearchPlaceholder: 'Rechercher une fonction ou un paramètre…',
  commandSearchConnectGroup: 'Rejoindre',
  commandSearchCallGroup: 'Appel en cours',
  commandSearchNavigationGroup: 'Navigation',
  commandSearchHelp: 'Aide',
  commandSearchTheme: 'Thème',
  commandSearchJoinAliases: 'participer|réunion|visioconférence|numéro|lien',
  commandSearchContactsAliases: 'carnet d’adresses|collègues',
  commandSearchCallHistoryAliases: 'rappeler|appels récents|appels manqués',
  commandSearchSpeakersAliases: 'casque|écouteurs|haut-parleurs|sortie|audio|bluetooth',
  commandSearchMicrophoneAliases: 'microphone|casque|audio|voix|on ne m’entend pas',
  commandSearchParticipantsAliases: 'personnes|invités|qui est dans l’appel',
  commandSearchStatisticsAliases: 'qualité|saccades|ralentissement|réseau|latence|aide|support',
  commandSearchDialpadAliases: 'pavé numérique|composer|numéro|téléphoner',
  commandSearchStreamsAliases: 'direct|streaming|webinaire',
  commandSearchChatAliases: 'message|discussion',
  commandSearchDtmfAliases: 'tonalités|touches|poste',
  commandSearchUserAliases: 'profil|avatar|photo|paramètres personnels',
  commandSearchConnectionAliases: 'profils de connexion|serveur|compte|sip',
  commandSearchAudioAliases: 'audio|casque|haut-parleurs|test du micro|écho|bruit',
  commandSearchCameraAliases: 'vidéo|webcam|arrière-plan|flou',
  commandSearchPermissionsAliases: 'contrôle à distance|modérateur|accès aux périphériques',
  commandSearchInterfaceAliases: 'apparence|mode sombre|mode clair|langue',
  commandSearchCallSettingsAliases: 'paramètres des appels|réponse automatique|plein écran|sonnerie',
  commandSearchWindowActionsAliases:
    'démarrage|lancement automatique|ouverture automatique|zone de notification|confirmations',
  commandSearchHotkeyAliases: 'raccourcis|touches|combinaisons de touches',
} satisfies Texts<typeof en>;
