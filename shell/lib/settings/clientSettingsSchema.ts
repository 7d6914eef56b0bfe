/*
 * Describes, as a JSON schema, what the installer's settings file may hold; getStore validates the
 * file against it and fills in the defaults. Small helpers build it from nested objects that
 * accept no unknown members. Defaults inside an object apply only where the file has that object,
 * and without a file just the version is filled in.
 */
import type { SettingsSchema } from './getStore';

/**
 * Without a list of required members the key is left out altogether, and each member is optional.
 */
const closed = (properties: Record<string, object>, required?: string[]) => ({
  type: 'object',
  additionalProperties: false,
  properties,
  ...(required && { required }),
});
/**
 * A setting is an object, not a bare value: "autoMute": { "value": true, "overwriteUserSettings":
 * false }. Neither member is required, so {} passes too.
 */
const leaf = (value: object) => closed({ value, overwriteUserSettings: { type: 'boolean' } });
/**
 * Compared with undefined, so that an empty text could be a default as well.
 */
const text = (value?: string) => ({ type: 'string', ...(value !== undefined && { default: value }) });

const texts = leaf(text());
const switches = leaf({ type: 'boolean' });
/**
 * Gives each name the same schema object: (['name', 'serverUrl'], texts) becomes { name: texts,
 * serverUrl: texts }. A change to that object would reach all of them.
 */
const toProperties = (names: string[], schema: object) => Object.fromEntries(names.map((name) => [name, schema]));

/** Pieces of a mailto link. The conference screens fill the braces. */
const emailInvitationTemplate = closed(
  {
    subject: text('mailto:?subject=Приглашение в конференцию'),
    body: closed(
      {
        value: text(
          '&body={userName} приглашает вас принять участие в видеоконференции.%0A- ссылка: {conferenceUrl};%0A- номер конференции: {dialedNumber}{pinText}',
        ),
        optional: closed(
          {
            pinText: closed({ textWhenFilled: text(';%0A- пин-код: {pin}.'), textWhenEmpty: text('.') }, [
              'textWhenFilled',
              'textWhenEmpty',
            ]),
          },
          ['pinText'],
        ),
      },
      ['value', 'optional'],
    ),
  },
  ['subject', 'body'],
);

/** What whoever installs the client may provide. One unknown member voids the whole file. */
export const clientSettingsSchema: SettingsSchema = {
  type: 'object',
  properties: {
    version: { type: 'number', minimum: 1, maximum: 1, default: 1 },
    values: closed({
      profile: closed(toProperties(['name', 'serverUrl', 'profileName'], texts)),
      settings: closed({
        displayName: texts,
        ...toProperties(
          [
            'remoteMicControl',
            'remoteCameraControl',
            'moveContentVideoToFullscreen',
            'autoOpenChat',
            'autoOpenParticipants',
            'autoAnswer',
            'autoMute',
            'autoFullscreen',
            'hardwareNotification',
            'autorun',
            'minimizeOnClose',
            'disableConfirms',
            'disableNotifications',
            'disableErrors',
          ],
          switches,
        ),
      }),
      emailInvitationTemplate: leaf(emailInvitationTemplate),
      feedURL: text(),
    }),
  },
};
