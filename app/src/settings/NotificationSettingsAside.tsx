/*
 * Shows the groups of notifications and of errors as two accordions with a switch for each group.
 * The outer component pairs each item with its hint, and `SwitchList` draws the rows and reads the
 * current state as an observer. Both the accordion's switch and those of the rows go through
 * `switching`, which toggles just the items that differ from the wanted state.
 */
import { Accordion, LayoutGridCell, LayoutGridInner, ToggleSwitch } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { createToggleHandler, type Notificator, SettingsScreen, useMessages } from '../shared';
import { RowWithHelp } from './RowWithHelp';

type Lists = Notificator['settings'];
type Item = Lists[keyof Lists]['items'][number];

/**
 * Items whose label is the text of the same name: "call" uses `texts.call`. Other items get
 * "NotificationItem" appended to their name.
 */
const NAMED_PLAINLY = ['participants', 'groupCall', 'call', 'contacts', 'screenShare'] as const;
type PlainName = (typeof NAMED_PLAINLY)[number];

/**
 * As a type guard it narrows the name in both branches of `getLabel`, so TypeScript can check the
 * text keys built there.
 */
const isNamedPlainly = (name: string): name is PlainName => NAMED_PLAINLY.some((plain) => plain === name);
const getLabel = ({ name }: Item) => (isNamedPlainly(name) ? texts[name] : texts[`${name}NotificationItem`]);

const logged = createToggleHandler(createDebugLogger('SDK notification settings'));

/** The list's own `toggle` would turn each group over, and so switch on the one that was off. */
const switching = (items: readonly Item[]) =>
  logged((isOn: boolean) =>
    Promise.all(items.filter((item) => item.hasActive() !== isOn).map((item) => item.toggle())),
  );

/**
 * The accordion's switch passes the whole list to `switching`, a row's switch just its own item.
 * With items on, off and on, switching the list on toggles the second alone, and switching it off
 * toggles the first and third.
 */
const SwitchList = observer(function SwitchList({
  list,
  rows,
}: {
  list: Lists[keyof Lists];
  /**
   * The hint comes with the row because the two lists build its key differently, with
   * "NotificationsHint" or "ErrorsHint" at the end.
   */
  rows: { item: Item; hint: MessageDescriptor }[];
}) {
  const formatMessage = useMessages();
  const label = formatMessage(texts[`${list.name}NotificationGroup`]);
  return (
    <LayoutGridCell noresponse span={12}>
      <section aria-label={label}>
        <Accordion toggleContent isStaticMeta label={label} active={list.hasActive()} onChange={switching(list.items)}>
          {rows.map(({ item, hint }) => (
            <RowWithHelp key={item.name} label={formatMessage(getLabel(item))} description={formatMessage(hint)}>
              <ToggleSwitch
                name={`${list.name}${item.name}`}
                label={formatMessage(getLabel(item))}
                checked={item.hasActive()}
                onChange={switching([item])}
              />
            </RowWithHelp>
          ))}
        </Accordion>
      </section>
    </LayoutGridCell>
  );
});

/** Which groups of messages appear as toasts. The list of notifications has them all. */
export function NotificationSettingsAside({
  lists: { notifications, errors },
  toAdditionalSettings,
}: {
  lists: Lists;
  toAdditionalSettings: () => void;
}) {
  const formatMessage = useMessages();
  return (
    <SettingsScreen title={formatMessage(texts.notifications)} onBack={toAdditionalSettings}>
      <LayoutGridInner noresponse>
        <SwitchList
          list={notifications}
          rows={notifications.items.map((item) => ({ item, hint: texts[`${item.name}NotificationsHint`] }))}
        />
        <SwitchList
          list={errors}
          rows={errors.items.map((item) => ({ item, hint: texts[`${item.name}ErrorsHint`] }))}
        />
      </LayoutGridInner>
    </SettingsScreen>
  );
}
