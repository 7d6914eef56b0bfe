/**
 * Holds the English form labels and refusal messages from which the other languages take their
 * type through typeof en. A new id starts here, and tests compare translations with these texts.
 */
export const en = {
  addSurfoParticipantTitle: 'Add Surfo participant',
  surfoParticipantUri: 'Link',
  surfoParticipantDescription: 'Description',
  surfoParticipantSpeed: 'Video stream speed',
  surfoParticipantResolution: 'Video stream resolution',
  surfoParticipantFps: 'Frame rate',
  surfoParticipantAuto: 'Auto',
  surfoParticipantInvalidUri: 'Enter a link that starts with http:// or https://',
  surfoParticipantTitleMaxLength: 'Description must not exceed 130 characters',
  surfoParticipantTitleForbiddenSymbol: 'Description must not contain the = character',
};
