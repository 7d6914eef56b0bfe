/*
 * Connects the layout store to the rest of the client through two small adapters. The core side
 * asks the user, writes successful changes into the conference settings and watches those same
 * settings for changes. The server side turns each layout into a request for the current
 * conference.
 */
import type { AbortableRequest } from '@pelora/async';
import type { ServerApiBinding } from '@pelora/sdk';
import { noop } from '@pelora/utils';
import { EMosaics, type ServerApi } from '@pelora/vcs-api';
import { compareStructural, reaction } from 'mobx';

import type { Notificator } from '../../../shared';
import type { ConferenceSettings } from '../../contracts';

export type LayoutSources = {
  notificator: Pick<Notificator, 'confirms'>;
  serverApi: Pick<
    ServerApiBinding<ServerApi>,
    'requestChangeConferenceMosaic' | 'requestEnableLecturerMode' | 'requestDisableLecturerMode'
  >;
  /**
   * A getter, as the conference is looked up at each request and may be undefined.
   */
  getConference: () => string | undefined;
  getConferenceSettings: () => ConferenceSettings;
};

export type MosaicLayoutCoreApi = ReturnType<typeof createMosaicLayoutCoreApi>;
export type MosaicLayoutServerApi = ReturnType<typeof createMosaicLayoutServerApi>;

/** Each subscription reports at once, too, and returns its end. */
export function createMosaicLayoutCoreApi({ notificator, getConferenceSettings }: LayoutSources) {
  // Builds a new object on each run, so its results can be compared only by content.
  const readMosaic = () => ({
    isAutoFocus: getConferenceSettings().isCurrentLayoutAutoFocus,
    isAutoEqual: getConferenceSettings().isCurrentLayoutAutoEqual,
  });
  return {
    /** Rejects unless the user agrees. */
    showChangeLayoutConfirmation: (): Promise<unknown> => notificator.confirms.confirmChangeLayout.show(),
    // Writes to the settings that onChangeMosaic watches, so its callback can run during this
    // call.
    noteAutoFocus: () => getConferenceSettings().setMosaicAutoFocus(),
    noteAutoEqual: () => getConferenceSettings().setMosaicAutoEqual(),
    noteLecturer: () => getConferenceSettings().enableLecturerMode(),
    noteNoLecturer: () => getConferenceSettings().disableLecturerMode(),
    // The structural comparison keeps a settings update that leaves both flags alone from calling
    // onChange. By identity, each new object would count as a change.
    onChangeMosaic: (onChange: (mosaic: ReturnType<typeof readMosaic>) => void): (() => void) =>
      reaction(readMosaic, (mosaic) => onChange(mosaic), { fireImmediately: true, equals: compareStructural }),
    // The value is a plain boolean, so the default comparison is enough.
    onChangeLecturerMode: (onEnable: () => void, onDisable: () => void): (() => void) =>
      reaction(
        () => getConferenceSettings().isLecturerMode,
        (isOn) => (isOn ? onEnable() : onDisable()),
        { fireImmediately: true },
      ),
  };
}

export function createMosaicLayoutServerApi({ serverApi, getConference }: LayoutSources) {
  // Returns a function that looks up the conference when it is called, not when the API is built.
  const inConference = (request: (conference: string) => AbortableRequest<unknown>) => () => {
    const conference = getConference();
    // Without a conference nothing is sent, but the result keeps the shape of a request: it
    // resolves, and there is nothing to abort.
    return conference ? request(conference) : { promise: Promise.resolve(), abort: noop };
  };
  const setMosaic = (mosaic: EMosaics) =>
    inConference((conference) => serverApi.requestChangeConferenceMosaic({ conference, mosaic }));
  return {
    requestSetAutoFocus: setMosaic(EMosaics.MOSAIC_AUTO_FOCUS),
    requestSetAutoEqual: setMosaic(EMosaics.MOSAIC_AUTO_EQUAL),
    requestSetLecturer: inConference((conference) => serverApi.requestEnableLecturerMode({ conference })),
    requestUnsetLecturer: inConference((conference) => serverApi.requestDisableLecturerMode({ conference })),
  };
}
