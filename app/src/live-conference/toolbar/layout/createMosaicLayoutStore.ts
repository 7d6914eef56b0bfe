/*
 * Keeps the lecturer mode and the mosaic as two machines and moves them from two sides: by the
 * toolbar's own requests and by what the conference settings report. An own request puts its
 * machine into a pending state, and the answer settles it or takes it back. A success is also
 * noted in the settings, which the reactions watch. Choosing a mosaic runs two such changes in a
 * row, the lecturer mode first.
 */
import type { AbortableRequest } from '@pelora/async';
import {
  AsyncExecutableAction,
  reactionOf,
  type SequentialAction,
  SequentialActionsRunner,
  Store,
} from '@pelora/framework';

import { PendingChangeAction } from '../PendingChangeAction';
import { type MosaicLayout, MosaicLayoutModel } from './MosaicLayoutModel';
import type { MosaicLayoutCoreApi, MosaicLayoutServerApi } from './ports';

type Dependencies = { coreApi: MosaicLayoutCoreApi; serverApi: MosaicLayoutServerApi };
type Context = { instance: MosaicLayout; dependencies: Dependencies };

export type MosaicLayoutStore = ReturnType<typeof createMosaicLayoutStore>;

const setAutoFocus = ({ instance: { mosaic }, dependencies: { coreApi, serverApi } }: Context) =>
  new PendingChangeAction({
    begin: mosaic.setPendingAutoFocus,
    request: serverApi.requestSetAutoFocus,
    succeed() {
      mosaic.setAutoFocus();
      // Without this note the settings would keep the old mosaic, and a later report of that same
      // mosaic would be no change for followMosaic. The toolbar would then stay on autoFocus after
      // somebody had undone it.
      coreApi.noteAutoFocus();
    },
    // Goes back to the mosaic from before the request: a refused autoFocus over autoEqual shows
    // autoEqual again.
    fail: () => mosaic.unsetPending(),
  });

const setAutoEqual = ({ instance: { mosaic }, dependencies: { coreApi, serverApi } }: Context) =>
  new PendingChangeAction({
    begin: mosaic.setPendingAutoEqual,
    request: serverApi.requestSetAutoEqual,
    succeed() {
      mosaic.setAutoEqual();
      coreApi.noteAutoEqual();
    },
    fail: () => mosaic.unsetPending(),
  });

const setLecturer = ({ instance: { mode }, dependencies: { coreApi, serverApi } }: Context) =>
  new PendingChangeAction({
    begin: mode.setPendingLecturer,
    request: serverApi.requestSetLecturer,
    succeed() {
      mode.setLecturer();
      coreApi.noteLecturer();
    },
    // The mode is either on or off, so a refused switch-on simply ends as off.
    fail: () => mode.unsetLecturer(),
  });

const unsetLecturerIfLecturer = ({ instance: { mode }, dependencies: { coreApi, serverApi } }: Context) =>
  new PendingChangeAction({
    // Lets AfterUnsetLectureAction include this step at any time: outside the lecturer mode no
    // request is sent for it, and the mosaic step still runs.
    isAllowed: () => mode.isLecturer,
    begin: mode.setPendingLecturer,
    request: serverApi.requestUnsetLecturer,
    succeed() {
      mode.unsetLecturer();
      coreApi.noteNoLecturer();
    },
    // The pending state is the same as for switching on, so a failure has to name the mode to
    // return to.
    fail: () => mode.setLecturer(),
  });

/** The lecturer mode hides every mosaic, so it is switched off first. Should that fail, the mosaic stays. */
class AfterUnsetLectureAction extends AsyncExecutableAction<Context> {
  private readonly steps: SequentialAction[];

  constructor(context: Context, setMosaic: (context: Context) => PendingChangeAction) {
    super(context);
    // The order matters. From a lecture to autoFocus, the mode is switched off and then the mosaic
    // is requested; if the first request is refused, the second is not sent.
    this.steps = [{ action: unsetLecturerIfLecturer(context) }, { action: setMosaic(context) }];
  }

  protected run(): AbortableRequest<void> {
    return new SequentialActionsRunner(this.steps).run();
  }
}

// The machines reach a layout only through its pending state, also when the server reports it.
const followMosaic = ({ instance: { mosaic }, dependencies: { coreApi } }: Context) =>
  coreApi.onChangeMosaic(({ isAutoEqual, isAutoFocus }) => {
    if (isAutoEqual) {
      mosaic.setPendingAutoEqual();
      mosaic.setAutoEqual();
    } else if (isAutoFocus) {
      mosaic.setPendingAutoFocus();
      mosaic.setAutoFocus();
    } else {
      // Needs no pending step. During a pending change of our own this leaves the machine where it
      // is.
      mosaic.setAuto();
    }
  });

const followLecturerMode = ({ instance: { mode }, dependencies: { coreApi } }: Context) =>
  coreApi.onChangeLecturerMode(
    () => {
      mode.setPendingLecturer();
      mode.setLecturer();
    },
    () => {
      mode.setPendingLecturer();
      mode.unsetLecturer();
    },
  );

export function createMosaicLayoutStore(dependencies: Dependencies) {
  return new Store(() => MosaicLayoutModel.create(), {
    dependencies,
    executableActionFactories: {
      setAutoFocusAfterUnsetLecture: (context: Context) => new AfterUnsetLectureAction(context, setAutoFocus),
      setAutoEqualAfterUnsetLecture: (context: Context) => new AfterUnsetLectureAction(context, setAutoEqual),
      setLecturer,
      unsetLecturerIfLecturer,
    },
    reactions: [reactionOf(followMosaic), reactionOf(followLecturerMode)],
    // Functions rather than values, so each call reads the machines as they are then.
    instanceToPublicAPI: ({ mode, mosaic }) => ({
      hasAutoFocus: () => mosaic.isAutoFocus,
      hasAutoEqual: () => mosaic.isAutoEqual,
      hasAuto: () => mosaic.isAuto,
      hasLoadingAutoFocus: () => mosaic.isLoadingAutoFocus,
      hasLoadingAutoEqual: () => mosaic.isLoadingAutoEqual,
      hasLecturer: () => mode.isLecturer,
      hasLoadingLecturer: () => mode.isLoadingLecturer,
    }),
  }).getPublicAPI();
}
