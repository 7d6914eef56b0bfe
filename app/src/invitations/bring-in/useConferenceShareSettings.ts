/*
 * Asks the server for a conference's settings and returns the PIN and the openness that its link
 * needs. An effect sends the request, and its cleanup aborts it when the conference or the API
 * changes or the view goes.
 */
import { noop } from '@pelora/utils';
import { useEffect, useState } from 'react';

import type { ConferenceLink, InvitationServer } from '../contracts';

type ShareSettings = Pick<ConferenceLink, 'pin' | 'isOpenConference'>;

/** What a conference's link needs. Nothing until the server has told it, and nothing if it doesn't. */
export function useConferenceShareSettings({
  serverApi,
  conference,
}: {
  serverApi: { requestConference(call: { conference: string }): ReturnType<InvitationServer['requestConference']> };
  conference: string | undefined;
}): ShareSettings | undefined {
  const [known, setKnown] = useState<{ conference: string; settings: ShareSettings }>();

  useEffect(() => {
    if (!conference) return undefined;
    const request = serverApi.requestConference({ conference });
    request.promise
      .then(({ settings: { pin, openConference } }) =>
        setKnown({ conference, settings: { pin, isOpenConference: openConference } }),
      )
      .catch(noop);
    return () => request.abort();
  }, [serverApi, conference]);

  // After a change of conference the state still holds the old settings; this comparison hides
  // them from the first render on.
  return known?.conference === conference ? known?.settings : undefined;
}
