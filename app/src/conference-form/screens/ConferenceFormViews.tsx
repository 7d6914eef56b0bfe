/*
 * Draws the window in which a conference is created or edited. Both exported views hand their
 * texts and extra parts to one modal, which lets a switch choose between loader, error and fields.
 * The fields are two tabs of settings beside the members column, with the actions below. What the
 * user enters goes to `form`; the chosen tab is the one piece of state kept here.
 */
import './ConferenceForm.css';

import {
  Button,
  CircularProgressBackdrop,
  CircularProgressLarge,
  FormContentStateSwitch,
  Modal,
  ModalActions,
  ModalActionsItem,
  ModalFooter,
  ModalHeading,
  Tab,
  TabBar,
  useFormatMessage,
  useKeyboardActions,
} from '@pelora/clients-ui';
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { type ComponentType, type ReactNode, useEffect, useRef, useState } from 'react';

import { ACTIONS_PRIORITY, Dialog } from '../../shared';
import { TOUR_TEST_IDS } from '../../test-ids';
import { CancelButton, ListNote } from '../members/listParts';
import { AdditionalTab } from './AdditionalTab';
import { MainTab } from './MainTab';
import { MembersColumn } from './MembersColumn';
import type { FormView, MemberFeatures } from './presenters';

/**
 * A hidden view stays mounted: its dialog is inactive and it no longer listens to Escape.
 */
type ViewProps = { form: FormView; features: MemberFeatures; isHidden?: boolean };

type FrameProps = ViewProps & {
  title: MessageDescriptor;
  saveText: MessageDescriptor;
  testid: string;
  /**
   * Stands after the last group of the main tab, so it is unmounted while the additional tab is
   * shown.
   */
  endOfMainTab?: ReactNode;
  leftAction?: ReactNode;
};

const Heading = observer(function Heading({ form, title }: Pick<FrameProps, 'form' | 'title'>) {
  const formatMessage = useFormatMessage();
  // An empty or missing name leaves the title alone, without the dash.
  const name = form.getConferenceName();
  return (
    <ModalHeading closeTitle={formatMessage(texts.close)} onClose={form.onClose}>
      <span className="conference-form__title">
        {formatMessage(title)}
        {name && ` – ${name}`}
      </span>
    </ModalHeading>
  );
});

const Fields = observer(function Fields({ form, features, title, saveText, endOfMainTab, leftAction }: FrameProps) {
  const formatMessage = useFormatMessage();
  // Lives as long as the fields are mounted: whenever they are mounted anew, the main tab comes
  // first.
  const [tab, setTab] = useState<'main' | 'additional'>('main');
  // Spans the tabs and the settings but not the members column, so the search for an input to
  // focus can't end up in the participants' search.
  const settingsRef = useRef<HTMLDivElement>(null);
  // A conference without a number hasn't been created yet.
  const isNew = form.getConferenceNumber() === undefined;
  // Puts the cursor into the first input of the settings of a new conference. It depends on
  // `isNew` alone, so later redraws don't pull the focus away from where the user is typing.
  useEffect(() => {
    if (isNew) settingsRef.current?.querySelector('input')?.focus();
  }, [isNew]);
  // Read while drawing, not inside the effect, so that the observer notices when the server's
  // answer arrives.
  const isPinRefused = form.getIdentityFields().pinField.hasServerError();
  // The PIN is on the main tab, and its error would go unseen from the other one. The effect runs
  // when the refusal appears, not on each redraw, so the user can still change tabs while the
  // error stands.
  useEffect(() => {
    if (isPinRefused) setTab('main');
  }, [isPinRefused]);
  // The key mounts the content anew at each change of tab. The footer is outside the inert
  // columns, so its buttons have to be disabled one by one where a save must block them.
  return (
    <>
      <Heading form={form} title={title} />
      {/* What is typed during a save would be lost with the form. */}
      <div className="conference-form__columns" inert={form.hasSavingLoader()}>
        <div ref={settingsRef} className="conference-form__settings">
          <div className="conference-form__tabs">
            <TabBar>
              <Tab active={tab === 'main'} onClick={() => setTab('main')}>
                {formatMessage(texts.mainSettings)}
              </Tab>
              <Tab active={tab === 'additional'} onClick={() => setTab('additional')}>
                {formatMessage(texts.additionalSettings)}
              </Tab>
            </TabBar>
          </div>
          <div key={tab} className="conference-form__tab">
            {tab === 'main' ? <MainTab form={form}>{endOfMainTab}</MainTab> : <AdditionalTab form={form} />}
          </div>
        </div>
        <MembersColumn form={form} features={features} />
      </div>
      <ModalFooter>
        <ModalActions>
          {leftAction}
          <ModalActionsItem>
            <CancelButton onClick={form.onClose} />
          </ModalActionsItem>
          <ModalActionsItem>
            <Button raised size="medium" disabled={!form.canSave()} onClick={form.onSave}>
              {formatMessage(saveText)}
            </Button>
          </ModalActionsItem>
        </ModalActions>
      </ModalFooter>
    </>
  );
});

/**
 * Hands the getters of the form's state over uncalled and leaves reading them to the switch. Like
 * the handlers, they are passed apart from `form`, so they must work without it as `this`.
 */
function ConferenceFormModal(props: FrameProps) {
  const { form, title, testid, isHidden = false } = props;
  // A hidden form gives no handler for Escape, so the key can't close it from behind whatever is
  // shown in its place.
  useKeyboardActions({
    actionsOrchestrator: form.actionsOrchestrator,
    options: { priority: ACTIONS_PRIORITY.modals },
    onPressEscapeButton: isHidden ? undefined : form.onClose,
  });
  // Stands in for the fields while there are none. The fields bring their own heading, so this one
  // is needed to keep the title and the close button during loading and after a failure.
  const instead = (content: ReactNode) => (
    <>
      <Heading form={form} title={title} />
      <div className="conference-form__state">{content}</div>
    </>
  );
  return (
    <Dialog active={!isHidden}>
      <Modal withBackdrop size="extraLarge" height="twoThirdHeight" testid={testid}>
        <div className="conference-form">
          <FormContentStateSwitch
            hasInitialLoader={form.hasInitialLoader}
            hasError={form.hasInitialError}
            hasSavingLoader={form.hasSavingLoader}
            initialLoader={instead(<CircularProgressLarge />)}
            error={instead(
              <>
                <ListNote isError text={texts.failedToGetData} />
                <CancelButton onClick={form.onClose} />
              </>,
            )}
            fields={<Fields {...props} />}
            savingLoader={<CircularProgressBackdrop />}
          />
        </div>
      </Modal>
    </Dialog>
  );
}

/**
 * Gives neither an end of the main tab nor a left action, so both places stay empty.
 */
export const CreateConferenceFormView = (props: ViewProps) => (
  <ConferenceFormModal
    {...props}
    title={texts.createConference}
    saveText={texts.createConference}
    testid={TOUR_TEST_IDS.conferenceForm.overlays.create}
  />
);

/**
 * Disabled during a save by its own check, as the footer isn't covered by the inert columns.
 */
const DeleteButton = observer(function DeleteButton({ form }: { form: FormView }) {
  const formatMessage = useFormatMessage();
  if (!form.canDeleteConference()) return null;
  return (
    <ModalActionsItem direction="left">
      <Button color="red" size="medium" disabled={form.hasSavingLoader()} onClick={form.onDeleteConference}>
        {formatMessage(texts.deleteConference)}
      </Button>
    </ModalActionsItem>
  );
});

/**
 * Takes `features` out of the props because it is used twice: the members column gets it whole,
 * and the power actions are drawn from it at the end of the main tab. The type therefore asks for
 * one component more than creating does.
 */
export const EditConferenceFormView = ({
  features,
  ...view
}: ViewProps & { features: { ConferencePowerActions: ComponentType } }) => (
  <ConferenceFormModal
    {...view}
    features={features}
    title={texts.editConference}
    saveText={texts.saveChanges}
    testid={TOUR_TEST_IDS.conferenceForm.overlays.edit}
    endOfMainTab={<features.ConferencePowerActions />}
    leftAction={<DeleteButton form={view.form} />}
  />
);
