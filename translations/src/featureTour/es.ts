/*
 * Holds the Spanish texts of the feature tour, keyed by the same ids as the English table. The
 * check happens entirely in the compiler: `satisfies` compares the keys with the type derived from
 * `en` but keeps the literal's own type, and the type-only imports leave nothing behind at run
 * time. Code that shows a text reaches it through its id, so the order of the entries has no
 * effect on the result. Keeping the order the same as in the German and French tables makes it
 * easy to compare the languages entry by entry.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * The user is addressed formally, with the imperatives of "usted" ("Elija", "Configure"), and
 * settings are called "ajustes" throughout. Some contents lean on their title:
 * `featureTourConnectMeetingButtonContent` only lists what can be entered, and the title says that
 * this is for joining, so the two should be changed together. `featureTourRequestWordContent` and
 * `featureTourRecordingContent` describe both directions of a toggle, the second with "Vuelva a
 * pulsar", and have to follow the button if its behaviour changes. The microphone and camera texts
 * likewise mention the menu beside the button, so they depend on the layout of the controls.
 */
export const es = {
  featureTourUnavailable: 'La ayuda no está disponible en esta pantalla.',
  featureTourQuickActionsTitle: 'Acciones rápidas',
  featureTourQuickActionsContent: 'Únase a una conferencia o configure sus dispositivos.',
  featureTourSettingsDevicesButtonTitle: 'Ajustes de dispositivos',
  featureTourSettingsDevicesButtonContent: 'Configure la cámara, el micrófono y los altavoces antes de una llamada.',
  featureTourCameraSettingsTitle: 'Ajustes de la cámara',
  featureTourCameraSettingsContent: 'Elija una cámara y su resolución. También puede desenfocar o reemplazar el fondo.',
  featureTourMicrophoneSettingsTitle: 'Micrófono y altavoces',
  featureTourMicrophoneSettingsContent: 'Elija el micrófono y los altavoces y pruébelos antes de una llamada.',
  featureTourAuthorizeButtonTitle: 'Iniciar sesión',
  featureTourAuthorizeButtonContent:
    'Inicie sesión con su cuenta del servidor para crear conferencias y ver aquellas en las que participa.',
  featureTourAuthorizationFormContent:
    'Introduzca la dirección del servidor, el usuario y la contraseña y guarde el perfil.',
  featureTourAccountMenuTitle: 'Menú de la cuenta',
  featureTourAccountMenuContent: 'Aquí están sus perfiles de conexión, las notificaciones, los ajustes y la ayuda.',
  featureTourConnectionProfilesTitle: 'Perfiles de conexión',
  featureTourConnectionProfilesContent:
    'Cada perfil contiene un servidor y una cuenta. Cambie de perfil o añada uno nuevo.',
  featureTourConnectMeetingButtonTitle: 'Unirse a la conferencia',
  featureTourConnectMeetingButtonContent: 'Use un nombre de contacto, un número de conferencia o un enlace.',
  featureTourStartTheMeetingButtonTitle: 'Iniciar una conferencia instantánea',
  featureTourStartTheMeetingButtonContent: 'Inicie al momento una conferencia temporal e invite a participantes.',
  featureTourCreateConferenceTitle: 'Crear una conferencia',
  featureTourCreateConferenceContent:
    'Prepare una conferencia permanente o temporal con su calendario, sus participantes y sus invitaciones.',
  featureTourScheduleMeetingTitle: 'Programar una conferencia',
  featureTourScheduleMeetingContent: 'Elija la hora y los participantes de la conferencia programada.',
  featureTourHeaderCallHistoryTitle: 'Historial de llamadas',
  featureTourHeaderCallHistoryContent:
    'Sus llamadas recientes. Desde aquí puede devolver una llamada o copiar un número.',
  featureTourMyMeetingsModalTitle: 'Mis conferencias',
  featureTourMyMeetingsModalContent:
    'Las conferencias en las que es participante o moderador. Únase a una o consulte sus detalles.',
  featureTourDialpadTitle: 'Teclado de marcación',
  featureTourDialpadContent: 'Introduzca un número para llamar.',
  featureTourPurgatoryPinTitle: 'PIN',
  featureTourPurgatoryPinContent: 'Introduzca el PIN de la conferencia para unirse desde la sala de espera.',
  featureTourCallActionsMicTitle: 'Micrófono',
  featureTourCallActionsMicContent:
    'Active o desactive el micrófono. En el menú de al lado están los ajustes de sonido.',
  featureTourCallActionsVideocamTitle: 'Cámara',
  featureTourCallActionsVideocamContent:
    'Active o desactive la cámara. En el menú de al lado están los ajustes de vídeo.',
  featureTourReactionsPopupTitle: 'Reacciones',
  featureTourReactionsPopupContent: 'Envíe un emoji que verán todos los participantes, sin interrumpir al orador.',
  featureTourRequestWordTitle: 'Petición de palabra',
  featureTourRequestWordContent:
    'Levante la mano para pedir la palabra al moderador. Vuelva a pulsar para cancelar la petición.',
  featureTourWhiteboardPanelTitle: 'Pizarra',
  featureTourWhiteboardPanelContent: 'Dibuje y escriba junto con los demás participantes.',
  featureTourPresentationTitle: 'Compartir pantalla',
  featureTourPresentationContent: 'Muestre su pantalla, una ventana o un archivo a los demás participantes.',
  featureTourStreamPlaybackTitle: 'Reproducción de la transmisión',
  featureTourStreamPlaybackContent: 'Pause la transmisión, vuelva al directo o cambie la resolución.',
  featureTourParticipantsTitle: 'Participantes',
  featureTourParticipantsContent:
    'Vea quién está en la conferencia. Los moderadores también gestionan aquí a los participantes.',
  featureTourChatTitle: 'Chat',
  featureTourChatContent: 'Escriba a los demás participantes y responda a las encuestas.',
  featureTourRecordingTitle: 'Grabación',
  featureTourRecordingContent: 'Inicie la grabación de la conferencia. Vuelva a pulsar para detenerla.',
  featureTourLayoutTitle: 'Diseño',
  featureTourLayoutContent: 'Elija cómo se distribuyen los vídeos para todos los participantes.',
  featureTourConferenceSettingsTitle: 'Ajustes de la conferencia',
  featureTourConferenceSettingsContent: 'Cambie los ajustes de la conferencia en curso.',
  featureTourCopyLinkTitle: 'Enlace de la conferencia',
  featureTourCopyLinkContent: 'Copie el enlace y envíelo a las personas que quiera invitar.',
} satisfies Texts<typeof en>;
