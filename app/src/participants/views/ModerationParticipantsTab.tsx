/*
 * Assembles the moderator's panel: sources and actions become two APIs, these make the moderation
 * store, and a presenter over the store feeds `ParticipantsPanel`. Each step is memoized on the
 * one before, so the store lives as long as both APIs stay the same.
 */
import { usePropsView } from '@pelora/framework';
import { useMemo } from 'react';

import { createParticipantsModerationModule } from '../moderation/createParticipantsModerationModule';
import { ParticipantsPanelPresenter } from '../moderation/ParticipantsPanelPresenter';
import {
  createModerationTabCoreApi,
  createModerationTabServerApi,
  type ModerationActions,
  type ModerationDependencies,
  type ModerationTabSources,
} from '../moderation/ports';
import { type PanelLook, ParticipantsPanel } from './ParticipantsPanel';

function ModerationParticipantsPanelContainer({ coreApi, serverApi, ...look }: ModerationDependencies & PanelLook) {
  // Either API being a new object builds a new store, and what the old one held is gone.
  const store = useMemo(() => createParticipantsModerationModule({ coreApi, serverApi }), [coreApi, serverApi]);
  const moderation = usePropsView(ParticipantsPanelPresenter, { store, coreApi });
  return <ParticipantsPanel {...look} moderation={moderation} />;
}

/** The moderator's panel over one participants store. Other `sources` or `actions` start it anew: keep them the same. */
export function ModerationParticipantsTab({
  sources,
  actions,
  ...look
}: PanelLook & { sources: ModerationTabSources; actions: ModerationActions }) {
  // An object written inline in the parent's JSX would be new at each render and defeat this memo.
  const coreApi = useMemo(() => createModerationTabCoreApi(sources), [sources]);
  const serverApi = useMemo(() => createModerationTabServerApi(actions), [actions]);
  return <ModerationParticipantsPanelContainer {...look} coreApi={coreApi} serverApi={serverApi} />;
}
