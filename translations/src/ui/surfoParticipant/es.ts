/*
 * Gives the Spanish labels of the form that adds a participant by link, and the messages for input
 * it refuses.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * surfoParticipantSpeed is worded as a bit rate, so that it is not taken for the frame rate beside
 * it. The limit of 130 characters is part of the message, and has to be changed in each language.
 */
export const es = {
  addSurfoParticipantTitle: 'Añadir participante Surfo',
  surfoParticipantUri: 'Enlace',
  surfoParticipantDescription: 'Descripción',
  surfoParticipantSpeed: 'Tasa de bits del flujo de vídeo',
  surfoParticipantResolution: 'Resolución del flujo de vídeo',
  surfoParticipantFps: 'Frecuencia de imagen',
  surfoParticipantAuto: 'Auto',
  surfoParticipantInvalidUri: 'Introduzca un enlace que empiece por http:// o https://',
  surfoParticipantTitleMaxLength: 'La descripción no puede superar los 130 caracteres',
  surfoParticipantTitleForbiddenSymbol: 'La descripción no puede contener el carácter =',
  remoteBrowserSession: 'Sesión',
  remoteBrowserAddress: 'Dirección',
  remoteBrowserForward: 'Adelante',
  remoteBrowserReload: 'Recargar',
  remoteBrowserExpand: 'Ampliar',
  remoteBrowserReleaseKeys: 'Mantenga pulsada la tecla Esc para recuperar el teclado',
} satisfies Texts<typeof en>;
