/*
 * Renders the settings menu as a column of accordion sections above a footer button that leads to
 * the hot keys screen. No open state is held here: each section looks up its route in the
 * navigation store while rendering, and a click asks the store for another route, after which the
 * observer renders again. The props that aren't named in the signature go on to the additional
 * settings form as they came.
 */
import './SettingsMenu.css';

import { Accordion, ButtonMinimal, createBlock, ScrollContent } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ComponentType, ReactNode } from 'react';

import { type NavigationStore, routes } from '../navigation';
import { useMessages } from '../shared';
import { TOUR_TEST_IDS } from '../test-ids';
import { AdditionalSettingsForm, type AdditionalSettingsFormProps } from './AdditionalSettingsForm';
import { SettingsDevicesAside } from './SettingsDevicesAside';

/** The bodies of the first two sections. */
export type SettingsMenuSlots = { UserSettingsForm: ComponentType; ConnectionProfiles: ComponentType };

export type SettingsMenuProps = SettingsMenuSlots & AdditionalSettingsFormProps & { navigationStore: NavigationStore };

const block = createBlock('settings-menu');

/** The section whose route is active is the open one, so anybody can open it from elsewhere. */
export const SettingsMenu = observer(function SettingsMenu({
  UserSettingsForm,
  ConnectionProfiles,
  navigationStore,
  ...additional
}: SettingsMenuProps) {
  const formatMessage = useMessages();

  // Called as a plain function and not rendered as a component. Defined inside render, it would be
  // a new component type each time, and React would remount the bodies and lose their state.
  const section = ({ id }: { id: string }, label: MessageDescriptor, body: ReactNode, testid?: string) => {
    // The lookup may give nothing; the section is then neither active nor disabled. A click on the
    // open section goes to the parent settings route, which closes it, and a click on a closed one
    // activates its own id.
    const route = navigationStore.getRouteById(id);
    return (
      <Accordion
        withList
        testid={testid}
        label={formatMessage(label)}
        active={route?.active}
        disabled={route && !route.isAccessible}
        onClick={() => navigationStore.activateRoute(route?.active ? routes.SETTINGS_ROUTE.id : id)}
      >
        {body}
      </Accordion>
    );
  };

  // The footer sits outside the scrolling element, so it doesn't scroll with the sections.
  return (
    <div className={block()}>
      <div className={block.element('scrolling')}>
        <ScrollContent>
          <div className={block.element('sections')}>
            {section(routes.SETTINGS_USER_ROUTE, texts.userSettings, <UserSettingsForm />)}
            {section(
              routes.SETTINGS_CONNECTION_PROFILES_ROUTE,
              texts.configuringConnection,
              <ConnectionProfiles />,
              TOUR_TEST_IDS.settings.connectionProfiles,
            )}
            {section(
              routes.SETTINGS_DEVICES_ROUTE,
              texts.configuringDevices,
              <SettingsDevicesAside navigationStore={navigationStore} />,
            )}
            {section(
              routes.SETTINGS_ADDITIONAL_ROUTE,
              texts.additionalConfigurations,
              <AdditionalSettingsForm {...additional} />,
            )}
          </div>
        </ScrollContent>
      </div>
      <div className={block.element('footer')}>
        <ButtonMinimal onClick={() => navigationStore.activateRoute(routes.HOT_KEYS_ROUTE.id)}>
          {formatMessage(texts.hotkeys)}
        </ButtonMinimal>
      </div>
    </div>
  );
});
