/*
 * Builds the moderator's toolbar for one kind of place, from data sources and two buttons that the
 * caller supplies. The conference is read while rendering and keys the whole row, so a different
 * conference mounts the controls afresh, with none of their local state.
 */
import './ModeratorToolbar.css';

import { observer } from 'mobx-react-lite';

import { CopyConferenceLinkButton } from '../../invitations';
import { TOUR_TEST_IDS } from '../../test-ids';
import type { ModeratorToolbarSlots, ToolbarKind } from '../contracts';
import { MosaicLayoutControl } from './layout/MosaicLayoutControl';
import type { LayoutSources } from './layout/ports';
import { ConferenceRecordingButton } from './recording/ConferenceRecordingButton';
import type { RecordingSources } from './recording/ports';

export type ModeratorToolbarSources = LayoutSources &
  RecordingSources & { copyConnectionLink: (conference: { room: string }) => Promise<unknown> };

/**
 * Every call makes a new component type, which React would mount anew, so it should be called once
 * and its result kept, not called during a render.
 */
export const createModeratorToolbar = (
  kind: ToolbarKind,
  sources: ModeratorToolbarSources,
  { ConferenceSettingsButton, RemoteBrowserButton }: ModeratorToolbarSlots,
) =>
  observer(function ModeratorToolbar() {
    const conference = sources.getConference();
    // What the controls know beyond the server's settings is true of one conference only.
    return (
      <div key={conference} className="moderator-toolbar">
        <ConferenceRecordingButton sources={sources} kind={kind} />
        <MosaicLayoutControl sources={sources} kind={kind} />
        <ConferenceSettingsButton />
        <RemoteBrowserButton />
        <CopyConferenceLinkButton
          room={conference}
          copyConnectionLink={sources.copyConnectionLink}
          testid={TOUR_TEST_IDS.liveConference.copyLinkAction[kind]}
        />
      </div>
    );
  });
