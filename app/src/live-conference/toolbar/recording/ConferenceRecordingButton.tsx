/*
 * Draws the REC button and connects it to a recording store of its own. The component builds the
 * store from its sources, the presenter turns state and actions into props, and the observed view
 * reads them while it renders. A click starts or stops depending on the state at the last render;
 * the changed state then draws the button anew.
 */
import { Button, CircularProgress, isRepeatedClick, keepWriting } from '@pelora/clients-ui';
import { PropsViewBuilder, usePropsView } from '@pelora/framework';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';

import { useMessages } from '../../../shared';
import { TOUR_TEST_IDS } from '../../../test-ids';
import type { ToolbarKind } from '../../contracts';
import { type ConferenceRecordingStore, createConferenceRecordingStore } from './createConferenceRecordingStore';
import { createConferenceRecordingCoreApi, createConferenceRecordingServerApi, type RecordingSources } from './ports';

const { startRecordingButton, stopRecordingButton } = TOUR_TEST_IDS.liveConference;

class ConferenceRecordingPresenter extends PropsViewBuilder<ConferenceRecordingStore> {
  createPropsView() {
    // The state consists of functions and is passed on uncalled, so that the view does the
    // reading.
    const { state, executableActions } = this.store;
    return {
      ...state,
      startRecording: () => executableActions.startRecording.execute(),
      stopRecording: () => executableActions.stopRecording.execute(),
    };
  }
}

const RecordingView = observer(function RecordingView({
  kind,
  hasRecording,
  hasLoading,
  startRecording,
  stopRecording,
}: ReturnType<ConferenceRecordingPresenter['createPropsView']> & { kind: ToolbarKind }) {
  const formatMessage = useMessages();
  // Called inside the observer, which is what makes the view render again when the model changes.
  // It is false during any pending change, so a button that is stopping is already grey, but
  // disabled.
  const isRecording = hasRecording();
  const toggle = isRecording ? stopRecording : startRecording;
  return (
    <Button
      size="small"
      icon="fiber_manual_record"
      color={isRecording ? 'red' : 'gray'}
      raised={isRecording}
      tooltip={formatMessage(isRecording ? texts.stopConferenceRecording : texts.startConferenceRecording)}
      testid={(isRecording ? stopRecordingButton : startRecordingButton)[kind]}
      disabled={hasLoading()}
      loader={hasLoading() && <CircularProgress active size="small" alignment="center" />}
      onMouseDown={keepWriting}
      onClick={(event) => {
        // A quick answer can turn start into stop between the two clicks of a double click.
        // Without this check the second click would undo the first.
        if (!isRepeatedClick(event)) toggle();
      }}
    >
      REC
    </Button>
  );
});

export function ConferenceRecordingButton({ sources, kind }: { sources: RecordingSources; kind: ToolbarKind }) {
  // New sources mean a new store, so a parent should pass the same object from render to render.
  const store = useMemo(
    () =>
      createConferenceRecordingStore({
        coreApi: createConferenceRecordingCoreApi(sources),
        serverApi: createConferenceRecordingServerApi(sources),
      }),
    [sources],
  );
  const view = usePropsView(ConferenceRecordingPresenter, { store });
  return <RecordingView {...view} kind={kind} />;
}
