/*
 * Holds the Spanish texts of the settings under the ids of the English table, which takes part
 * only as a type. Headings are short phrases, and hints are sentences built on an infinitive or
 * describing when a choice applies. Without braces or straight apostrophes, every text takes the
 * early return of `createMessageFormatter` and is never parsed as ICU.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Two wordings are kept apart. The first two hints say "Preguntar si", as the question is whether
 * to end the call or leave the conference. The other confirmations say "Pedir confirmación antes
 * de", as the user confirms the action itself. "Aviso" is the word for a notification in the
 * heading, the port hint and the hardware option, so a change of term touches all of them.
 * `autoMuteHint` and `autoFullscreenHint` speak only of calls that were answered automatically,
 * not of every call. The names in «» refer to choices of the picture-in-picture setting and must
 * match their labels.
 */
export const es = {
  confirmEndCallHint:
    'Preguntar si se debe finalizar la llamada en curso antes de otra llamada o de pasar a una transmisión.',
  confirmHangUpHint:
    'Preguntar si se debe salir de la conferencia al cerrar la aplicación o antes de una llamada grupal.',
  confirmStartOutgoingCallHint: 'Pedir confirmación antes de iniciar una llamada saliente.',
  confirmChangeLayoutHint:
    'Pedir confirmación antes de cambiar el diseño para todos los participantes de la conferencia.',
  confirmRemoveConnectionProfileHint: 'Pedir confirmación antes de eliminar un perfil de conexión.',
  confirmLogoutHint: 'Pedir confirmación antes de cerrar la sesión de la cuenta.',
  confirmClearHistoryHint: 'Pedir confirmación antes de vaciar el historial de llamadas.',
  confirmClearChatHint: 'Pedir confirmación antes de vaciar el chat.',
  confirmRemoveHistoryItemHint:
    'Pedir confirmación antes de eliminar la entrada seleccionada del historial de llamadas.',
  confirmRemoveContactHint: 'Pedir confirmación antes de eliminar un contacto.',
  confirmStopAndRemoveConferenceHint:
    'Pedir confirmación antes de detener y eliminar una conferencia temporal. Se desconectará a todos los participantes.',
  confirmStopConferenceHint:
    'Pedir confirmación antes de detener la conferencia para todos los participantes. La conferencia en sí se conserva.',
  confirmRemoveConferenceHint: 'Pedir confirmación antes de eliminar una conferencia.',
  settingsCalls: 'Llamadas',
  settingsDuringCall: 'Durante una llamada',
  settingsAutoAnswer: 'Respuesta automática',
  settingsCallNotification: 'Aviso de llamada',
  settingsLaunchAndClose: 'Inicio y cierre',
  settingsAutomaticDisplay: 'Apertura automática',
  settingsConfirmations: 'Confirmaciones',
  settingsConfirmationsHint: 'Pedir confirmación antes de realizar las acciones seleccionadas.',
  autoRunHint: 'Iniciar la aplicación al iniciar sesión en el sistema.',
  autoRunNotAvailable: 'En este sistema, la aplicación no puede iniciarse automáticamente.',
  minimizeOnCloseHint: 'Minimizar la aplicación al cerrar su ventana.',
  autoPictureInPictureHint:
    'El vídeo de la llamada o una presentación puede abrirse automáticamente en una ventana aparte cuando la aplicación está minimizada u oculta.',
  autoPictureInPictureAlwaysHint: '«Siempre» se aplica a todas las llamadas.',
  autoPictureInPictureNeverHint: '«Nunca» desactiva la apertura automática.',
  autoPictureInPicturePresentingHint: '«Al presentar» se aplica solo mientras usted comparte su propia presentación.',
  presentationFullscreenHint: 'Mostrar las presentaciones entrantes en pantalla completa.',
  autoOpenChatHint: 'Abrir automáticamente el chat durante una llamada.',
  autoOpenParticipantsHint: 'Abrir automáticamente la lista de participantes durante una llamada.',
  alwaysOnTopInCallHint: 'Mantener la ventana de la aplicación por encima de las demás durante una llamada.',
  autoAnswerHint: 'Responder automáticamente a las llamadas entrantes.',
  autoMuteHint: 'Desactivar el micrófono tras la respuesta automática.',
  autoFullscreenHint: 'Mostrar la llamada en pantalla completa tras la respuesta automática.',
  ringtoneHint: 'Reproducir un tono para las llamadas entrantes.',
  hardwareNotificationHint: 'Avisar de las llamadas con el dispositivo conectado.',
  serialPortHint: 'El puerto al que está conectado el dispositivo de aviso.',
  enableHardwareNotification: 'Activar el aviso por dispositivo',
} satisfies Texts<typeof en>;
