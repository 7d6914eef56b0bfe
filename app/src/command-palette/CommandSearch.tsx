/*
 * Builds the store of the command palette from the app's sources and shows the palette together
 * with the dialog for joining a conference. The store gets its commands through `getCommands`,
 * which builds them anew from the current context and message formatter. The command that opens
 * the dialog sets `isJoining`, and the dialog closes itself as soon as joining is no longer
 * possible.
 */
import { observable, runInAction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type ComponentType, useEffect, useState } from 'react';

import { startFullTour, useMessages } from '../shared';
import { buildCommandList } from './buildCommandList';
import { CommandSearchPalette, type PaletteKeys } from './CommandSearchPalette';
import { createCommandPaletteModule } from './createCommandPaletteModule';
import { type CommandSources, getCommandSearchContext, isCommandSearchAvailable } from './getCommandSearchContext';

type JoinProps = {
  sources: CommandSources;
  ConnectToMeetingModal: ComponentType<{ closeModal: () => void; onClickCall: (number: string) => unknown }>;
  callToServerByNumberWithConditionalConfirm: (number: string) => unknown;
};

export type CommandSearchProps = JoinProps & PaletteKeys & { getLocale: () => string };

function canJoin(sources: CommandSources): boolean {
  const { isSearchAvailable, isBeforeCall } = getCommandSearchContext(sources);
  return isSearchAvailable && isBeforeCall;
}

const JoinConference = observer(function JoinConference({
  sources,
  ConnectToMeetingModal,
  callToServerByNumberWithConditionalConfirm: call,
  onClose,
}: JoinProps & { onClose: () => void }) {
  const isPossible = canJoin(sources);
  useEffect(() => {
    // In an effect, because closing sets the parent's state, which must not happen during render.
    if (!isPossible) onClose();
  }, [isPossible, onClose]);
  if (!isPossible) return null;
  // Asked again at the click, since the answer may have changed after the last render.
  return <ConnectToMeetingModal closeModal={onClose} onClickCall={(number) => canJoin(sources) && call(number)} />;
});

/** The command palette with the client's commands, and the dialog of "Join the conference". */
export function CommandSearch({ getLocale, actionsOrchestrator, ...props }: CommandSearchProps) {
  const { sources } = props;
  const formatMessage = useMessages();
  // The store is kept while `useMessages` may return another function later, so the store reads
  // the formatter from this box, where MobX can see it being replaced.
  const [formatter] = useState(() => observable.box(formatMessage, { deep: false }));
  useEffect(() => runInAction(() => formatter.set(formatMessage)), [formatter, formatMessage]);

  const [isJoining, setIsJoining] = useState(false);
  // Made on mount and kept, so it goes on using the `sources` and `getLocale` of the first render.
  const [store] = useState(() => {
    const getCommands = () =>
      buildCommandList(formatter.get(), () => getCommandSearchContext(sources), {
        activateRoute: (id) => sources.navigationStore.activateRoute(id),
        openJoinConference: () => setIsJoining(true),
        startFullTour,
      });
    return createCommandPaletteModule({
      coreApi: {
        getCommands,
        getLocale,
        getIsAvailable: () => isCommandSearchAvailable(sources),
        // Looked up in a new list: a command that has gone since it was drawn isn't found, and
        // nothing runs.
        selectCommand: (id) =>
          getCommands()
            .find((command) => command.id === id)
            ?.run(),
      },
    });
  });
  useEffect(() => () => store.destroy(), [store]);

  return (
    <>
      <CommandSearchPalette store={store} actionsOrchestrator={actionsOrchestrator} />
      {isJoining && <JoinConference {...props} onClose={() => setIsJoining(false)} />}
    </>
  );
}
