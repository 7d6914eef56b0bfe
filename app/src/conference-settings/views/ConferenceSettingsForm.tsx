/*
 * Draws the editable settings of a conference: description, PIN, stop time and two groups of
 * switches. No draft is kept here: values are read from the settings object through getters and
 * edits go straight back through its setters, with the parts that read them wrapped in observer so
 * that they redraw. The one piece of local state is the time picked last, which the picker needs
 * in a different form from the stored one.
 */
import { DateTimePicker, Field, Icon, IconButton, ToggleSwitch, useLocale } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { msPerMinute } from '@pelora/utils';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';

import { useMessages } from '../../shared';
import type { WithSettings } from '../store/ConferenceSettingsModalPresenter';
import { STOP_TIME_STEP_MINUTES } from '../store/ConferenceSettingsModel';
import { toNextOccurrence } from './toNextOccurrence';

/**
 * Turns an error id into the props of a field. The id doubles as the message id, so "pinIsTooLong"
 * is looked up as a text, and undefined leaves the field valid and without helper text.
 */
function useErrorProps(error: string | undefined) {
  const formatMessage = useMessages();
  const invalid = error !== undefined;
  return {
    invalid,
    helperText: error && formatMessage({ id: error }),
    persistentHelperText: invalid,
    validationMsgHelperText: invalid,
  };
}

/**
 * An error found by the client waits until the user leaves the field, so nobody is interrupted
 * while typing. Any other PIN error, such as one from the server, shows at once.
 */
const ConferencePinField = observer(function ConferencePinField({ settings }: WithSettings) {
  const formatMessage = useMessages();
  const errorProps = useErrorProps(settings.getErrorPin());
  return (
    <div className="conference-settings__pin">
      <Field
        {...errorProps}
        label={formatMessage(texts.pin)}
        value={settings.getPin()}
        showErrorsOnlyAfterBlur={settings.hasClientErrorPin()}
        onChange={settings.setPin}
      />
      <IconButton
        size="medium"
        icon="refresh"
        title={formatMessage(texts.generatePinCode)}
        blurAfterClick={false}
        onClick={settings.onGeneratePinCode}
      />
    </div>
  );
});

const ConferenceStopTimePicker = observer(function ConferenceStopTimePicker({ settings }: WithSettings) {
  const formatMessage = useMessages();
  const locale = useLocale();
  // As it stands in the list, whose day stays: after midnight can be chosen again.
  const [chosen, setChosen] = useState<Date>();
  // With now at 22:00 and the end at 00:30 tomorrow, the list holds tomorrow's times. Picking
  // 23:30 stores today's 23:30, while the picker keeps tomorrow's. A later pick of 01:00 is
  // therefore still tomorrow's 01:00; a list moved to today would offer one that has passed.
  const onChange = (date: Date | null) => {
    if (!date) return;
    // Has to read the stop time before it is replaced, because the old end decides whether the
    // pick may move a day back.
    settings.onChangeStopTime(toNextOccurrence(date, settings.getStopTime()));
    setChosen(date);
  };
  // Until something is picked the stored stop time is shown, and a stop time of 0 is passed as
  // undefined, which leaves the picker without a value.
  return (
    <DateTimePicker
      showTimeSelect
      showTimeSelectOnly
      trailing
      locale={locale}
      label={formatMessage(texts.completionTime)}
      icon={<Icon icon="query_builder" />}
      dateFormat="HH:mm"
      timeFormat="HH:mm"
      timeIntervals={STOP_TIME_STEP_MINUTES}
      deltaMinEnabledTime={msPerMinute}
      value={(chosen ?? settings.getStopTime()) || undefined}
      onChange={onChange}
    />
  );
});

function Switches({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="conference-settings__switches" role="group" aria-label={title}>
      <div className="conference-settings__title">{title}</div>
      {children}
    </div>
  );
}

/**
 * The stop time appears only for an active conference that is set to shut down. The switch for
 * that is inverted: turning on "no shutdown" passes true, stores setShutdown(false), and the
 * picker goes away.
 */
export const ConferenceSettingsForm = observer(function ConferenceSettingsForm({ settings }: WithSettings) {
  const formatMessage = useMessages();
  const errorProps = useErrorProps(settings.getErrorDescription());
  return (
    <div className="conference-settings__form">
      <Field
        {...errorProps}
        required
        showErrorsOnlyAfterBlur
        label={formatMessage(texts.subject)}
        value={settings.getDescription()}
        onChange={settings.setDescription}
      />
      <ConferencePinField settings={settings} />
      {settings.hasActive() && settings.getShutdown() && <ConferenceStopTimePicker settings={settings} />}
      <Switches title={formatMessage(texts.basicData)}>
        <ToggleSwitch
          name="isOpenConference"
          label={formatMessage(texts.openConferenceMode)}
          checked={settings.getOpenConference()}
          onChange={settings.setOpenConference}
        />
        <ToggleSwitch
          name="isShutdown"
          label={formatMessage(texts.noShutDownConference)}
          checked={!settings.getShutdown()}
          onChange={(isEndless) => settings.setShutdown(!isEndless)}
        />
      </Switches>
      <Switches title={formatMessage(texts.layoutProperties)}>
        <ToggleSwitch
          name="isShowSelfVideo"
          label={formatMessage(texts.notDisplayOwnVideo)}
          checked={settings.getShowSelfVideo()}
          onChange={settings.setShowSelfVideo}
        />
        <ToggleSwitch
          name="isPartsWithoutVideo"
          label={formatMessage(texts.showParticipantsWithoutVideo)}
          checked={settings.getPartsWithoutVideo()}
          onChange={settings.setPartsWithoutVideo}
        />
        <ToggleSwitch
          name="isDisplayWatermark"
          label={formatMessage(texts.displayWatermark)}
          checked={settings.getDisplayWatermark()}
          onChange={settings.setDisplayWatermark}
        />
      </Switches>
    </div>
  );
});
