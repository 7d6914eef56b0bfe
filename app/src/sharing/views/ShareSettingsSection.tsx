/*
 * Builds the footer of the share dialog: the settings on one side, cancel and share on the other.
 * The view model decides which settings are visible, what they hold and whether they are disabled,
 * and changes go back through its actions, so nothing is kept in the components. The desktop tab
 * has settings of its own, while the switch for sending the content as the main video stands under
 * both tabs.
 */
import {
  Button,
  ModalActions,
  ModalActionsItem,
  ModalFooter,
  Select,
  SelectOption,
  ToggleSwitch,
} from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { useMessages } from '../../shared';
import type { ShareViewProps } from './ShareContentPresenter';

/**
 * The options of the hint list, in the order they are shown. `as const` keeps each hint a literal,
 * which lets `selectHint` pass on a checked value instead of any string.
 */
const CONTENT_HINTS = [
  { hint: 'detail', text: texts.contentHintDetail },
  { hint: 'text', text: texts.contentHintText },
  { hint: 'motion', text: texts.notSelectedMotion },
  { hint: 'none', text: texts.notSelected },
] as const;

/** "720p (HD)" becomes "720p HD". */
const shorten = (label: string) => label.replace(/[()]/g, '');

/**
 * Each of the three controls has its own condition, so any mixture of them can show, even none.
 * When they do show, one common flag disables them together.
 */
const ShareDesktopSettings = observer(function ShareDesktopSettings(view: ShareViewProps) {
  const formatMessage = useMessages();
  const { selectResolution, setContentHint, toggleCaptureAudio } = view.getActions();
  const isDisabled = view.hasDisabledShareSettings();
  // The list reports a plain string, so it is looked up to get back a known hint: "text" stays
  // "text", while a value outside the list falls back to "none".
  const selectHint = (value: string) =>
    setContentHint(CONTENT_HINTS.find(({ hint }) => hint === value)?.hint ?? 'none');
  return (
    <>
      {view.hasVisibleResolutionSettings() && (
        <div className="share-dialog__select">
          <Select
            label={formatMessage(texts.resolution)}
            value={view.getResolution().id}
            disabled={isDisabled}
            onChange={selectResolution}
          >
            {view.getResolutions().map(({ id, translationId }) => (
              <SelectOption key={id} value={id}>
                {shorten(formatMessage(texts[translationId]))}
              </SelectOption>
            ))}
          </Select>
        </div>
      )}
      {view.hasVisibleContentHint() && (
        <div className="share-dialog__select">
          <Select
            label={formatMessage(texts.shareContentHint)}
            value={view.getContentHint()}
            disabled={isDisabled}
            onChange={selectHint}
          >
            {CONTENT_HINTS.map(({ hint, text }) => (
              <SelectOption key={hint} value={hint}>
                {formatMessage(text)}
              </SelectOption>
            ))}
          </Select>
        </div>
      )}
      {view.hasSupportedAudioCapture() && (
        <ToggleSwitch
          label={formatMessage(texts.useSystemSound)}
          checked={view.hasCheckedCaptureAudio()}
          disabled={isDisabled}
          onChange={toggleCaptureAudio}
        />
      )}
    </>
  );
});

/**
 * Unlike the desktop settings, the main video switch is drawn whatever the tab is, but it obeys
 * the same disabling flag.
 */
export const ShareSettingsSection = observer(function ShareSettingsSection(view: ShareViewProps) {
  const formatMessage = useMessages();
  const { toggleSendAsMainVideo, hideWorkspaceBottom, startShare } = view.getActions();
  // Cancel uses the same action as Escape and a click on the backdrop, and it is never disabled,
  // so the dialog can be left while the settings are locked. Sharing has a disabling flag of its
  // own, separate from that of the settings.
  return (
    <ModalFooter>
      <div className="share-dialog__footer">
        <div className="share-dialog__settings">
          {view.hasDesktopSourceTab() && <ShareDesktopSettings {...view} />}
          <ToggleSwitch
            label={formatMessage(texts.useAsUserVideo)}
            checked={view.hasCheckedSendAsMainVideo()}
            disabled={view.hasDisabledShareSettings()}
            onChange={toggleSendAsMainVideo}
          />
        </div>
        <ModalActions>
          <ModalActionsItem>
            <Button rounded onClick={hideWorkspaceBottom}>
              {formatMessage(texts.cancel)}
            </Button>
          </ModalActionsItem>
          <ModalActionsItem>
            <Button raised rounded disabled={view.hasDisabledStartShare()} onClick={startShare}>
              {formatMessage(texts.share)}
            </Button>
          </ModalActionsItem>
        </ModalActions>
      </div>
    </ModalFooter>
  );
});
