/*
 * Lets the user pick when picture-in-picture starts by itself. One table of modes feeds both the
 * options of the select and the list of explanations in its help, so the two can't drift apart.
 * The component holds no state: the value comes in, and a recognised choice goes out.
 */
import './PictureInPictureModeSelect.css';

import { Select, SelectOption } from '@pelora/clients-ui';
import { AutoPictureInPictureMode } from '@pelora/sdk';
import { messagesDescriptors as texts } from '@pelora/translations';

import { useMessages } from '../../shared';
import { RowWithHelp } from '../RowWithHelp';

/**
 * The order here is the order on screen, in the options and in the help.
 */
const MODES = [
  { mode: AutoPictureInPictureMode.ALWAYS, label: texts.always, hint: texts.autoPictureInPictureAlwaysHint },
  { mode: AutoPictureInPictureMode.NEVER, label: texts.never, hint: texts.autoPictureInPictureNeverHint },
  {
    mode: AutoPictureInPictureMode.PRESENTER,
    label: texts.whenPresenting,
    hint: texts.autoPictureInPicturePresentingHint,
  },
];

export function PictureInPictureModeSelect({
  value,
  onChange,
}: {
  value: AutoPictureInPictureMode;
  onChange: (mode: AutoPictureInPictureMode) => void;
}) {
  const formatMessage = useMessages();
  // The select reports a plain string. Looking it up in the table gives back a typed mode without
  // a cast, and a string that matches no mode is dropped.
  const choose = (chosen: string) => {
    const known = MODES.find(({ mode }) => mode === chosen);
    if (known) onChange(known.mode);
  };
  const description = (
    <>
      {formatMessage(texts.autoPictureInPictureHint)}
      <span role="list">
        {MODES.map(({ mode, hint }) => (
          <span key={mode} role="listitem" className="picture-in-picture-hint">
            <span aria-hidden>• </span>
            {formatMessage(hint)}
          </span>
        ))}
      </span>
    </>
  );
  return (
    <RowWithHelp label={formatMessage(texts.autoPictureInPicture)} description={description}>
      <Select withoutLine title={formatMessage(texts.callWindowSettings)} value={value} onChange={choose}>
        {MODES.map(({ mode, label }) => (
          <SelectOption key={mode} value={mode}>
            {formatMessage(label)}
          </SelectOption>
        ))}
      </Select>
    </RowWithHelp>
  );
}
