/*
 * Holds the German texts of the settings: headings, and hints that tell what a setting does. Their
 * ids are those of the English table, which is imported as a type, so its texts are not loaded
 * through this import. None of the texts has a placeholder, a brace or a straight apostrophe, so
 * `createMessageFormatter` returns them as they are, without parsing.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Hints are whole sentences with a full stop, while headings have none. Some ids are easily mixed
 * up. `confirmEndCallHint` is about a new call or a switch to a stream, `confirmHangUpHint` about
 * closing the application or a group call. Stopping and removing concerns a temporary conference,
 * plain stopping keeps the conference, and `confirmRemoveConferenceHint` speaks of deleting alone.
 * The quoted words „Immer“, „Nie“ and „Beim Präsentieren“ name choices of the picture-in-picture
 * setting, so they have to follow the labels of those choices.
 */
export const de = {
  confirmEndCallHint:
    'Vor einem neuen Anruf oder dem Wechsel zu einer Übertragung fragen, ob der laufende Anruf beendet werden soll.',
  confirmHangUpHint:
    'Beim Schließen der Anwendung oder vor einem Gruppenanruf fragen, ob die Konferenz verlassen werden soll.',
  confirmStartOutgoingCallHint: 'Vor einem ausgehenden Anruf nachfragen.',
  confirmChangeLayoutHint: 'Nachfragen, bevor das Layout für alle Konferenzteilnehmer geändert wird.',
  confirmRemoveConnectionProfileHint: 'Nachfragen, bevor ein Verbindungsprofil gelöscht wird.',
  confirmLogoutHint: 'Vor dem Abmelden vom Konto nachfragen.',
  confirmClearHistoryHint: 'Nachfragen, bevor die Anrufliste geleert wird.',
  confirmClearChatHint: 'Nachfragen, bevor der Chat geleert wird.',
  confirmRemoveHistoryItemHint: 'Nachfragen, bevor ein Eintrag aus der Anrufliste gelöscht wird.',
  confirmRemoveContactHint: 'Nachfragen, bevor ein Kontakt gelöscht wird.',
  confirmStopAndRemoveConferenceHint:
    'Nachfragen, bevor eine temporäre Konferenz gestoppt und gelöscht wird. Dabei werden alle Teilnehmer getrennt.',
  confirmStopConferenceHint:
    'Nachfragen, bevor die Konferenz für alle Teilnehmer gestoppt wird. Die Konferenz selbst bleibt erhalten.',
  confirmRemoveConferenceHint: 'Nachfragen, bevor eine Konferenz gelöscht wird.',
  settingsCalls: 'Anrufe',
  settingsDuringCall: 'Während eines Anrufs',
  settingsAutoAnswer: 'Automatische Annahme',
  settingsCallNotification: 'Anrufbenachrichtigung',
  settingsLaunchAndClose: 'Starten und Schließen',
  settingsAutomaticDisplay: 'Automatische Anzeige',
  settingsConfirmations: 'Bestätigungen',
  settingsConfirmationsHint: 'Vor den ausgewählten Aktionen nachfragen.',
  autoRunHint: 'Die Anwendung bei der Anmeldung am System starten.',
  autoRunNotAvailable: 'Auf diesem System kann die Anwendung nicht automatisch starten.',
  minimizeOnCloseHint: 'Die Anwendung minimieren, wenn ihr Fenster geschlossen wird.',
  autoPictureInPictureHint:
    'Das Video des Anrufs oder eine Präsentation kann sich automatisch in einem eigenen Fenster öffnen, wenn die Anwendung minimiert oder ausgeblendet ist.',
  autoPictureInPictureAlwaysHint: '„Immer“ gilt für jeden Anruf.',
  autoPictureInPictureNeverHint: '„Nie“ schaltet das automatische Öffnen aus.',
  autoPictureInPicturePresentingHint: '„Beim Präsentieren“ gilt nur, während Sie selbst eine Präsentation freigeben.',
  presentationFullscreenHint: 'Eingehende Präsentationen im Vollbild anzeigen.',
  autoOpenChatHint: 'Den Chat während eines Anrufs automatisch öffnen.',
  autoOpenParticipantsHint: 'Die Teilnehmerliste während eines Anrufs automatisch öffnen.',
  alwaysOnTopInCallHint: 'Das Fenster der Anwendung während eines Anrufs im Vordergrund halten.',
  autoAnswerHint: 'Eingehende Anrufe automatisch annehmen.',
  autoMuteHint: 'Das Mikrofon nach der automatischen Annahme ausschalten.',
  autoFullscreenHint: 'Den Anruf nach der automatischen Annahme im Vollbild anzeigen.',
  ringtoneHint: 'Bei eingehenden Anrufen einen Klingelton abspielen.',
  hardwareNotificationHint: 'Anrufe über das angeschlossene Gerät melden.',
  serialPortHint: 'Der Port, an den das Benachrichtigungsgerät angeschlossen ist.',
  enableHardwareNotification: 'Hardware-Benachrichtigung aktivieren',
} satisfies Texts<typeof en>;
