/*
 * Holds the German texts of the feature tour as one flat table from text id to wording. The table
 * has no logic: `satisfies` compares it with the type derived from the English texts while
 * compiling, and the object itself is what remains at run time. `en` is imported as a type only,
 * so this module does not load the English wording. The ids are the link to the descriptors and to
 * the other languages, so a renamed id has to change in all of them, while a wording can change
 * here alone.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Most ids come in pairs, where `…Title` is the heading and `…Content` the explanation for the
 * same place on screen. Two stand alone: `featureTourUnavailable` is a whole message, and
 * `featureTourAuthorizationFormContent` has no title. The application channel also picks up
 * `featureTourUnavailable` for its actions, so its wording has to make sense outside the tour. The
 * texts address the user with the formal "Sie" and say "Konferenz" even where the id says Meeting.
 * No text has a placeholder; a brace would be read as the start of one, as in `{label}`.
 */
export const de = {
  featureTourUnavailable: 'Auf diesem Bildschirm ist keine Hilfe verfügbar.',
  featureTourQuickActionsTitle: 'Schnellzugriff',
  featureTourQuickActionsContent: 'Treten Sie einer Konferenz bei oder richten Sie Ihre Geräte ein.',
  featureTourSettingsDevicesButtonTitle: 'Geräteeinstellungen',
  featureTourSettingsDevicesButtonContent: 'Richten Sie Kamera, Mikrofon und Lautsprecher vor dem Anruf ein.',
  featureTourCameraSettingsTitle: 'Kameraeinstellungen',
  featureTourCameraSettingsContent:
    'Wählen Sie Kamera und Auflösung. Sie können auch den Hintergrund weichzeichnen oder ersetzen.',
  featureTourMicrophoneSettingsTitle: 'Mikrofon und Lautsprecher',
  featureTourMicrophoneSettingsContent: 'Wählen Sie Mikrofon und Lautsprecher und testen Sie beides vor dem Anruf.',
  featureTourAuthorizeButtonTitle: 'Anmeldung',
  featureTourAuthorizeButtonContent:
    'Melden Sie sich mit Ihrem Serverkonto an, um Konferenzen zu erstellen und die zu sehen, an denen Sie teilnehmen.',
  featureTourAuthorizationFormContent:
    'Geben Sie Serveradresse, Benutzername und Passwort ein und speichern Sie das Profil.',
  featureTourAccountMenuTitle: 'Kontomenü',
  featureTourAccountMenuContent: 'Hier finden Sie Verbindungsprofile, Benachrichtigungen, Einstellungen und Hilfe.',
  featureTourConnectionProfilesTitle: 'Verbindungsprofile',
  featureTourConnectionProfilesContent:
    'Jedes Profil enthält einen Server und ein Konto. Wechseln Sie das Profil oder fügen Sie ein neues hinzu.',
  featureTourConnectMeetingButtonTitle: 'Konferenz beitreten',
  featureTourConnectMeetingButtonContent: 'Treten Sie über Kontaktname, Konferenznummer oder Link bei.',
  featureTourStartTheMeetingButtonTitle: 'Sofortkonferenz',
  featureTourStartTheMeetingButtonContent:
    'Starten Sie ohne Vorbereitung eine temporäre Konferenz und laden Sie Teilnehmer dazu ein.',
  featureTourCreateConferenceTitle: 'Konferenz erstellen',
  featureTourCreateConferenceContent:
    'Erstellen Sie eine dauerhafte oder temporäre Konferenz mit Zeitplan, Teilnehmern und Einladungen.',
  featureTourScheduleMeetingTitle: 'Konferenz planen',
  featureTourScheduleMeetingContent: 'Wählen Sie Zeit und Teilnehmer der geplanten Konferenz.',
  featureTourHeaderCallHistoryTitle: 'Anrufliste',
  featureTourHeaderCallHistoryContent:
    'Ihre letzten Anrufe. Von hier aus können Sie zurückrufen oder eine Nummer kopieren.',
  featureTourMyMeetingsModalTitle: 'Meine Konferenzen',
  featureTourMyMeetingsModalContent:
    'Die Konferenzen, in denen Sie Teilnehmer oder Moderator sind. Treten Sie einer bei oder sehen Sie sich die Details an.',
  featureTourDialpadTitle: 'Wähltastatur',
  featureTourDialpadContent: 'Geben Sie eine Nummer ein, um sie anzurufen.',
  featureTourPurgatoryPinTitle: 'PIN',
  featureTourPurgatoryPinContent: 'Geben Sie die PIN der Konferenz ein, um ihr aus dem Warteraum beizutreten.',
  featureTourCallActionsMicTitle: 'Mikrofon',
  featureTourCallActionsMicContent:
    'Schalten Sie Ihr Mikrofon ein oder aus. Im Menü daneben finden Sie die Toneinstellungen.',
  featureTourCallActionsVideocamTitle: 'Kamera',
  featureTourCallActionsVideocamContent:
    'Schalten Sie Ihre Kamera ein oder aus. Im Menü daneben finden Sie die Videoeinstellungen.',
  featureTourReactionsPopupTitle: 'Reaktionen',
  featureTourReactionsPopupContent:
    'Senden Sie ein Emoji, das alle Teilnehmer sehen, ohne den Sprecher zu unterbrechen.',
  featureTourRequestWordTitle: 'Wortmeldung',
  featureTourRequestWordContent:
    'Heben Sie die Hand, um den Moderator um das Wort zu bitten. Ein weiterer Klick zieht die Wortmeldung zurück.',
  featureTourWhiteboardPanelTitle: 'Whiteboard',
  featureTourWhiteboardPanelContent: 'Zeichnen und schreiben Sie gemeinsam mit den anderen Teilnehmern.',
  featureTourPresentationTitle: 'Bildschirmfreigabe',
  featureTourPresentationContent: 'Zeigen Sie den anderen Teilnehmern Ihren Bildschirm, ein Fenster oder eine Datei.',
  featureTourStreamPlaybackTitle: 'Wiedergabe der Übertragung',
  featureTourStreamPlaybackContent:
    'Halten Sie die Übertragung an, kehren Sie zum Livebild zurück oder ändern Sie die Auflösung.',
  featureTourParticipantsTitle: 'Teilnehmer',
  featureTourParticipantsContent:
    'Sehen Sie, wer in der Konferenz ist. Moderatoren verwalten hier auch die Teilnehmer.',
  featureTourChatTitle: 'Chat',
  featureTourChatContent: 'Schreiben Sie den anderen Teilnehmern und nehmen Sie an Umfragen teil.',
  featureTourRecordingTitle: 'Aufzeichnung',
  featureTourRecordingContent: 'Starten Sie die Aufzeichnung der Konferenz. Ein weiterer Klick stoppt sie.',
  featureTourLayoutTitle: 'Layout',
  featureTourLayoutContent: 'Wählen Sie, wie die Videos für alle Teilnehmer angeordnet sind.',
  featureTourConferenceSettingsTitle: 'Konferenzeinstellungen',
  featureTourConferenceSettingsContent: 'Ändern Sie die Einstellungen der laufenden Konferenz.',
  featureTourCopyLinkTitle: 'Konferenzlink',
  featureTourCopyLinkContent: 'Kopieren Sie den Link und senden Sie ihn an alle, die Sie einladen möchten.',
} satisfies Texts<typeof en>;
