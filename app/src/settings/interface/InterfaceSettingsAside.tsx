/*
 * Draws the interface settings: theme in every case, language and presentation when the presenter
 * supplies them. The core API goes into a store made once per mount, and a presenter turns both
 * into props for the separate group components. Those props include getters, which each group
 * calls in its own observed render, so a change redraws the group that reads it. Choices go back
 * through the callbacks in the same props.
 */
import {
  Accordion,
  Select,
  SelectOption,
  type SettingsToggleGroupProps,
  SettingsToggleGroups,
  Text,
  ToggleSwitch,
  useFormatMessage,
} from '@pelora/clients-ui';
import { usePropsView } from '@pelora/framework';
import type { ThemeMode } from '@pelora/sdk';
import { type Locale, type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { SettingsScreen } from '../../shared';
import type { InterfaceSettingsCoreApi } from './contracts';
import { createInterfaceSettingsStore } from './createInterfaceSettingsStore';
import { InterfaceSettingsPresenter, type InterfaceSettingsView } from './InterfaceSettingsPresenter';

/**
 * Takes the props of a group straight from the presenter's view. `NonNullable` removes the missing
 * case, which the screen checks before it renders a group.
 */
type GroupProps<Name extends keyof InterfaceSettingsView> = NonNullable<InterfaceSettingsView[Name]>;

/**
 * Typed by `Locale`, so a new locale without a label here fails to compile. The keys are the
 * option values, and their order is the order in the list.
 */
const LANGUAGES: Record<Locale, MessageDescriptor> = {
  en: texts.english,
  de: texts.german,
  es: texts.spanish,
  fr: texts.french,
  ru: texts.russian,
  'vi-VN': texts.vietnamese,
  zh: texts.chinese,
};

const THEMES: Record<ThemeMode, MessageDescriptor> = {
  light: texts.themeLight,
  dark: texts.themeDark,
  system: texts.themeSystem,
};

/**
 * For a group that holds a select and no switches: the control goes in as `content`, and the type
 * keeps callers from passing items that would be overwritten.
 */
function ChoiceGroup(group: Omit<SettingsToggleGroupProps, 'items'>) {
  return <SettingsToggleGroups groups={[{ ...group, items: [] }]} />;
}

function Options({ labels }: { labels: Record<string, MessageDescriptor> }) {
  const formatMessage = useFormatMessage();
  return Object.entries(labels).map(([value, label]) => (
    <SelectOption key={value} value={value}>
      {formatMessage(label)}
    </SelectOption>
  ));
}

const LanguageGroup = observer(function LanguageGroup({ getLocale, setLocale }: GroupProps<'language'>) {
  const formatMessage = useFormatMessage();
  const title = formatMessage(texts.language);
  return (
    <ChoiceGroup
      id="language"
      title={title}
      description={formatMessage(texts.interfaceLanguageDescription)}
      helpLabel={formatMessage(texts.interfaceLanguageHelp)}
      content={
        <Select withoutLine title={title} value={getLocale()} onChange={setLocale}>
          <Options labels={LANGUAGES} />
        </Select>
      }
    />
  );
});

/**
 * The getters have to be called here and not in the parent, so that this observer tracks what they
 * read. While a save is pending the select is disabled, which keeps the user from starting a
 * second one; a failure appears below it with the alert role, so screen readers announce it.
 */
const ThemeGroup = observer(function ThemeGroup({ getMode, isSaving, hasError, onChange }: GroupProps<'theme'>) {
  const formatMessage = useFormatMessage();
  const title = formatMessage(texts.theme);
  return (
    <ChoiceGroup
      id="theme"
      title={title}
      description={formatMessage(texts.interfaceThemeDescription)}
      helpLabel={formatMessage(texts.interfaceThemeHelp)}
      content={
        <>
          <Select withoutLine title={title} value={getMode()} disabled={isSaving()} onChange={onChange}>
            <Options labels={THEMES} />
          </Select>
          {hasError() && (
            <div role="alert">
              <Text color="error">{formatMessage(texts.themeSaveFailed)}</Text>
            </div>
          )}
        </>
      }
    />
  );
});

const PresentationGroup = observer(function PresentationGroup({
  hasMirroredSecondCam,
  setIsSecondCamMirrored,
}: GroupProps<'presentation'>) {
  const formatMessage = useFormatMessage();
  // Folding is local to the mounted group and starts open on each visit.
  const [isOpen, setIsOpen] = useState(true);
  return (
    <Accordion label={formatMessage(texts.presentation)} active={isOpen} onClick={() => setIsOpen(!isOpen)}>
      <ToggleSwitch
        label={formatMessage(texts.secondCamMirrored)}
        checked={hasMirroredSecondCam()}
        onChange={setIsSecondCamMirrored}
      />
    </Accordion>
  );
});

/** Language and theme. */
export function InterfaceSettingsAside({ coreApi }: { coreApi: InterfaceSettingsCoreApi }) {
  const formatMessage = useFormatMessage();
  // The initializer runs on the first render, so the store keeps the core API it was created with.
  // A host that wants another one has to mount the screen again, for example with a new key.
  const [store] = useState(() => createInterfaceSettingsStore(coreApi));
  const { language, theme, presentation, onDone, onGoBack } = usePropsView(InterfaceSettingsPresenter, {
    store,
    coreApi,
  });
  return (
    <SettingsScreen title={formatMessage(texts.interfaceSettings)} onBack={onGoBack} onDone={onDone}>
      {language && <LanguageGroup {...language} />}
      <ThemeGroup {...theme} />
      {presentation && <PresentationGroup {...presentation} />}
    </SettingsScreen>
  );
}
