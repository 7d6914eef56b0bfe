/*
 * Gives the Russian texts for errors, failed form checks and empty lists, under the ids of the
 * English table.
 */
import type { Texts } from '../../catalogue';
import type { en } from './en';

/**
 * The message replacedByAnotherAdmin quotes the takeControl label, so the two must be reworded
 * together. {value} in the texts about the least and greatest value is filled in at run time and
 * must keep its name, or the comparison with English fails. In minimum2Characters the number is
 * part of the text. serverCertificateOutOfDate covers both a certificate that has expired and one
 * that is not valid yet. serverUrlIsNotValid and serverUrlInvalid read the same but are separate
 * ids, and both need a text.
 */
export const ru = {
  failedToGetData: 'Не удалось получить данные',
  failedToRequestMessengerSettings: 'Не удалось запросить настройки мессенджера',
  failedToGetDataFromServer: 'Не удалось получить данные с сервера',
  unknownError: 'Неизвестная ошибка',
  replacedByAnotherAdmin:
    'Управление Surfo перехвачено другим интерфейсом. Просмотр и управление недоступны. Чтобы продолжить, нажмите “Перехватить управление”.',
  takeControl: 'Перехватить управление',
  authorizationError: 'Ошибка входа',
  wrongUserOrPasswordInProfile: 'Проверьте логин и пароль в профиле подключения',
  serverCertificateTrustDeclined: 'Сертификат сервера отклонён',
  serverCertificateOutOfDate: 'Срок действия сертификата сервера истёк или ещё не начался',
  fieldIsRequired: 'Обязательное поле',
  minimum2Characters: 'Не менее 2 символов',
  profileNameIsTooLong: 'Слишком длинное название профиля',
  serverUrlIsNotValid: 'Некорректный адрес сервера',
  serverUrlInvalid: 'Некорректный адрес сервера',
  failedToGetServerIp: 'Не удалось получить IP-адрес сервера',
  passwordInvalid: 'Неверный пароль',
  displayNameIsTooShort: 'Слишком короткое отображаемое имя',
  displayNameIsTooLong: 'Слишком длинное отображаемое имя',
  pinShouldNotStartWithZero: 'PIN-код не должен начинаться с нуля',
  pinIsTooLong: 'Слишком длинный PIN-код',
  emailIsNotValid: 'Некорректный e-mail',
  invitedEmailsInvalid: 'Некорректные e-mail приглашённых',
  lessThanMinValue: 'Значение не может быть меньше {value}',
  dateIsInPast: 'Дата не может быть в прошлом',
  greaterThanMaxValue: 'Значение не может быть больше {value}',
  conferenceNumberInvalid: 'Некорректный номер конференции',
  shareNotAvailable: 'Демонстрация сейчас недоступна. Попробуйте позже',
  stoppedPresentationFromServer:
    'Демонстрация остановлена: её остановил модератор или свою демонстрацию начал другой участник',
  noSearchMatches: 'Ничего не найдено',
  noParticipantsInConference: 'В конференции нет участников',
  noModeratorsInConference: 'В конференции нет модераторов',
} satisfies Texts<typeof en>;
