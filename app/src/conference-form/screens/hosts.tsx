/*
 * Assembles the create form and the edit form. A host builds the ports from its props, makes the
 * stores from the ports, lets a presenter turn the stores into a view model and feature
 * components, and draws the view with both. The ports are fixed at the first drawing, while the
 * owner's callbacks are looked up when they are called. For as long as it is mounted, a host also
 * tells its owner whether there is unsaved work.
 */
import { useStoreComposition } from '@pelora/framework';
import { reaction } from 'mobx';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import type { ActionsOrchestrator, CreateConferenceFormModalProps } from '../contracts';
import { AddModeratorsModal } from '../members/AddModeratorsModal';
import { AddParticipantsModal } from '../members/AddParticipantsModal';
import { ConferenceFormModerators } from '../members/ConferenceFormModerators';
import { ConferencePowerActions } from '../power/ConferencePowerActions';
import { type CoreSources, createConferenceFormCoreApi } from '../store/ConferenceFormCoreApi';
import {
  CreateConferenceServerApi,
  EditConferenceServerApi,
  type EditSources,
  type ServerSources,
} from '../store/serverPorts';
import { useConferenceFormStores } from '../store/useConferenceFormStores';
import { CreateConferenceFormView, EditConferenceFormView } from './ConferenceFormViews';
import { CreateConferenceFormPresenter, EditConferenceFormPresenter } from './presenters';

type HostProps = CreateConferenceFormModalProps & CoreSources & { actionsOrchestrator: ActionsOrchestrator };

/**
 * Serves both hosts; the create presenter leaves `ConferencePowerActions` out of its composition.
 */
const features = {
  AddParticipantsModal: { Component: AddParticipantsModal },
  AddModeratorsModal: { Component: AddModeratorsModal },
  ConferenceFormModerators: { Component: ConferenceFormModerators },
  ConferencePowerActions: { Component: ConferencePowerActions },
};

/** Made once: an owner that is drawn again with new callbacks must not cost the user what is typed. */
function useDependencies<ServerPort>(props: HostProps, createServerPort: () => ServerPort) {
  const owner = useRef(props);
  // Written after the commit and not while drawing, so that a drawing React throws away leaves no
  // props behind.
  useLayoutEffect(() => {
    owner.current = props;
  });
  // The initializer runs once per mount, so a replaced `notificator` or `directory` takes effect
  // after a remount.
  const [dependencies] = useState(() => ({
    coreApi: createConferenceFormCoreApi(props),
    serverApi: createServerPort(),
    actionsOrchestrator: props.actionsOrchestrator,
    onClose: () => owner.current.onClose(),
    onSaved: (conference: string) => owner.current.onCreated?.(conference),
  }));
  return dependencies;
}

function useUnsavedReport(hasUnsaved: () => boolean, onChangeUnsaved: HostProps['onChangeUnsaved']) {
  // Reads the latest `onChangeUnsaved` without making it a dependency, so a new callback does not
  // restart the reaction.
  const report = useEffectEvent((isUnsaved: boolean) => onChangeUnsaved?.(isUnsaved));
  useEffect(() => {
    // `reaction` skips the first value: the owner hears nothing until the answer changes, and has
    // to start from "nothing unsaved".
    const stop = reaction(hasUnsaved, (isUnsaved) => report(isUnsaved));
    return () => {
      stop();
      // Without this, an owner that last heard true would go on guarding a form that is gone.
      report(false);
    };
  }, [hasUnsaved]);
}

export function CreateConferenceFormHost(props: HostProps & ServerSources) {
  const dependencies = useDependencies(props, () => new CreateConferenceServerApi(props));
  const store = useConferenceFormStores(dependencies);
  const { composition, propsView } = useStoreComposition(
    (parts) => new CreateConferenceFormPresenter(parts, dependencies),
    { store, features, dependencies },
  );
  useUnsavedReport(propsView.hasUnsaved, props.onChangeUnsaved);
  return <CreateConferenceFormView features={composition} form={propsView} isHidden={props.isHidden} />;
}

export function EditConferenceFormHost(props: HostProps & EditSources) {
  const dependencies = useDependencies(props, () => new EditConferenceServerApi(props));
  const store = useConferenceFormStores(dependencies);
  const { composition, propsView } = useStoreComposition(
    (parts) => new EditConferenceFormPresenter(parts, dependencies),
    { store, features, dependencies },
  );
  useUnsavedReport(propsView.hasUnsaved, props.onChangeUnsaved);
  return <EditConferenceFormView features={composition} form={propsView} isHidden={props.isHidden} />;
}
