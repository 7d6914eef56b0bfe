import { useEffect } from 'react';

import { createConferenceEndTimeStore } from './createConferenceEndTimeStore';
import {
  type ConferenceEndTimeSources,
  createConferenceEndTimeCoreApi,
  createConferenceEndTimeServerApi,
} from './ports';

/** Draws nothing. While it is mounted, a moderator is offered to extend the conference before it ends. */
export function ConferenceStopTimeNotifierHost({ sources }: { sources: ConferenceEndTimeSources }) {
  useEffect(() => {
    const coreApi = createConferenceEndTimeCoreApi(sources);
    const store = createConferenceEndTimeStore({ coreApi, serverApi: createConferenceEndTimeServerApi(sources) });
    return () => store.destroy();
  }, [sources]);
  return null;
}
