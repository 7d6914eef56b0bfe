import type { EmailInvitationTemplate, ShellApi } from '@pelora/shell-bridge';

import type { ConferenceLink } from '../contracts';
import { toPinText } from '../link/createConferenceUrl';

/** The same in every language. Like every template it is in the form of an address already. */
const DEFAULT_TEMPLATE: EmailInvitationTemplate = {
  subject: 'mailto:?subject=Пожалуйста, подключитесь к видеоконференции, которая сейчас идёт',
  body: {
    value: [
      '&body={userName} приглашает вас принять участие в видеоконференции "Моя тестовая конференция".',
      'Для подключения к конференции используйте ссылку {conferenceUrl}',
      'Для подключения с аппаратных устройств или SIP/H.323 клиентов:',
      '- Наберите номер - {dialedNumber}{pinText}',
    ].join('%0A%0A'),
    optional: {
      pinText: {
        textWhenFilled: ';%0A%0A- Наберите PIN-код конференции {pin}, после приглашения.',
        textWhenEmpty: '.',
      },
    },
  },
};

/** These would cut the mail short, or add fields to it. */
const escapeForMailto = (text: string) => text.replaceAll(/[&#%\p{Cc}]/gu, encodeURIComponent);

/** Fills the first of each placeholder. In one pass, so that nothing in a value is taken for a placeholder. */
function fill(text: string, values: Record<string, string>): string {
  const left = new Map(Object.entries(values));
  return text.replaceAll(/\{(\w+)\}/g, (placeholder, name: string) => {
    const value = left.get(name);
    left.delete(name);
    return value ?? placeholder;
  });
}

/** The mailto address of an invitation. It tells the PIN of an open conference too. */
export function formatEmailInvitation(
  { userName, conference, serverUrl, pin }: ConferenceLink & { userName: string },
  { subject, body }: EmailInvitationTemplate = DEFAULT_TEMPLATE,
): string {
  const pinText = toPinText(pin);
  const { textWhenFilled, textWhenEmpty } = body.optional.pinText;
  const room = escapeForMailto(conference);
  const link = `https://${serverUrl}/client%3fconference=${room}`;
  const values = {
    userName: escapeForMailto(userName),
    conferenceUrl: pinText ? `${link}%26pin=${btoa(pinText)}` : link,
    dialedNumber: `${room}@${serverUrl}`,
    pinText: pinText ? fill(textWhenFilled, { pin: `${escapeForMailto(pinText)}%23` }) : textWhenEmpty,
  };
  return subject + fill(body.value, values);
}

/** An administrator's template counts only when it is meant to overrule the user's settings. */
export function emailInvitationTemplatePolicy({
  clientSettingsFromShell,
}: Pick<ShellApi, 'clientSettingsFromShell'>): EmailInvitationTemplate | undefined {
  const provided = clientSettingsFromShell?.emailInvitationTemplate;
  return provided?.overwriteUserSettings === true ? provided.value : undefined;
}
