/*
 * Draws the second tab of the form: ticks for the tools, for video and audio, and for recording.
 * Each tick gets its field from the form's settings and a label, and keeps no state here.
 */
import { uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { Group, Tick } from './controls';
import type { FormView } from './presenters';

/**
 * As an observer it is drawn again when a field that it reads changes, such as the one that
 * decides about the recording group.
 */
export const AdditionalTab = observer(function AdditionalTab({ form }: { form: FormView }) {
  const fields = form.getSettingsFields();
  // Recording that is disabled takes its whole group away, protocols included. While the group is
  // there, the protocols tick has a title of its own to explain why it is disabled.
  return (
    <>
      <Group title={texts.tools}>
        <Tick field={fields.allowRequestWordField} label={texts.allowRequestWord} />
        <Tick field={fields.allowReactionsField} label={texts.allowReactions} />
        <Tick field={fields.allowWhiteboardField} label={texts.allowWhiteboard} />
        <Tick field={fields.enableChatField} label={texts.enableChat} />
      </Group>
      <Group title={texts.videoAndAudio}>
        <Tick field={fields.customLayoutLecturerField} label={texts.customLayoutLecturer} />
        <Tick field={fields.showParticipantsWithoutVideoField} label={texts.showParticipantsWithoutVideo} />
        <Tick field={fields.micOffOnEntryField} label={texts.micOffOnEntry} />
        <Tick field={fields.showParticipantLabelsField} label={texts.showParticipantLabels} />
      </Group>
      {!fields.enableRecordingField.hasDisabled() && (
        <Group title={texts.recording}>
          <Tick field={fields.enableRecordingField} label={texts.enableRecording} />
          <Tick
            field={fields.enableRecordingProtocolsField}
            label={texts.enableRecordingProtocols}
            disabledTitle={texts.enableRecordingForProtocols}
          />
        </Group>
      )}
    </>
  );
});
