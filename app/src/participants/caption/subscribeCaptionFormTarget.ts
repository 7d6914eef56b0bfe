import { when } from 'mobx';

import type { CaptionRequest, CaptionScope } from '../../shared';

export type CaptionContext = { serverUrl: string; conference: string; profileId?: string };
export type CaptionFormTarget = CaptionContext & { participant: string; initialCaption: string };

/** The two getters are observable. */
export type CaptionSources = {
  scope: CaptionScope;
  /** Nothing while the user can't change captions here. */
  getContext: () => CaptionContext | undefined;
  getParticipant: (number: string) => { number: string; watermark: string } | undefined;
  subscribeOpenChangeWatermark: (listener: (request: CaptionRequest) => void) => () => void;
};

/** Tells whose caption is to be edited, and nothing once that has lost its ground. */
export function subscribeCaptionFormTarget(
  { scope, getContext, getParticipant, subscribeOpenChangeWatermark }: CaptionSources,
  onTarget: (target: CaptionFormTarget | undefined) => void,
): () => void {
  let stopWatching: (() => void) | undefined;
  const close = () => {
    stopWatching?.();
    onTarget(undefined);
  };

  function hasLostGround({ serverUrl, conference, profileId, participant }: CaptionFormTarget) {
    const now = getContext();
    const isSamePlace = now?.serverUrl === serverUrl && now.conference === conference && now.profileId === profileId;
    return !isSamePlace || !getParticipant(participant);
  }

  const unsubscribe = subscribeOpenChangeWatermark((request) => {
    // All hosts hear every request, so at most one form is open.
    close();
    const context = request.scope === scope ? getContext() : undefined;
    const participant = context && getParticipant(request.participantNumber);
    if (!context || !participant) return;
    const target = { ...context, participant: participant.number, initialCaption: participant.watermark };
    onTarget(target);
    stopWatching = when(() => hasLostGround(target), close);
  });
  return () => {
    unsubscribe();
    close();
  };
}
