/*
 * Gives the German labels of the form that adds a participant by link, and the messages for input
 * it refuses.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * The limit of 130 characters and the = sign are written into the messages, not filled in, so a
 * changed rule needs new texts here. "Auto" equals the English word, which the tests accept for a
 * single word.
 */
export const de = {
  addSurfoParticipantTitle: 'Surfo-Teilnehmer hinzufügen',
  surfoParticipantUri: 'Link',
  surfoParticipantDescription: 'Beschreibung',
  surfoParticipantSpeed: 'Datenrate des Videostreams',
  surfoParticipantResolution: 'Auflösung des Videostreams',
  surfoParticipantFps: 'Bildrate',
  surfoParticipantAuto: 'Auto',
  surfoParticipantInvalidUri: 'Geben Sie einen Link ein, der mit http:// oder https:// beginnt',
  surfoParticipantTitleMaxLength: 'Die Beschreibung darf höchstens 130 Zeichen lang sein',
  surfoParticipantTitleForbiddenSymbol: 'Die Beschreibung darf das Zeichen = nicht enthalten',
  remoteBrowserSession: 'Sitzung',
  remoteBrowserAddress: 'Adresse',
  remoteBrowserForward: 'Vorwärts',
  remoteBrowserReload: 'Neu laden',
  remoteBrowserExpand: 'Vergrößern',
  remoteBrowserReleaseKeys: 'Halten Sie Esc gedrückt, um die Tastatur zurückzuholen',
} satisfies Texts<typeof en>;
