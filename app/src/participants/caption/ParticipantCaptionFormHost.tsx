/*
 * Keeps the caption form's target as state and mounts the late-loaded dialog while there is one.
 * The subscription reports a target or undefined, and the dialog's own onClose clears the target
 * as well.
 */
import { useEffect, useState } from 'react';

import { createLateView } from '../../shared';
import type { CaptionDialogPorts, ParticipantCaptionDialogProps } from './ParticipantCaptionDialog';
import { type CaptionFormTarget, type CaptionSources, subscribeCaptionFormTarget } from './subscribeCaptionFormTarget';

const LateDialog = createLateView<ParticipantCaptionDialogProps>(
  async () => (await import('../late')).ParticipantCaptionDialog,
);

/** Opens the caption form when it is asked for in this scope. Its functions must stay the same. */
export function ParticipantCaptionFormHost({
  scope,
  getContext,
  getParticipant,
  subscribeOpenChangeWatermark,
  ...ports
}: CaptionSources & CaptionDialogPorts) {
  // The counter grows with every report: a first request that finds its participant clears the
  // form (1) and then sets the target (2).
  const [{ target, opening }, setForm] = useState<{ target?: CaptionFormTarget; opening: number }>({ opening: 0 });
  useEffect(
    () =>
      subscribeCaptionFormTarget({ scope, getContext, getParticipant, subscribeOpenChangeWatermark }, (next) =>
        setForm((form) => ({ target: next, opening: form.opening + 1 })),
      ),
    [scope, getContext, getParticipant, subscribeOpenChangeWatermark],
  );
  // As the key, the counter gives each opening a fresh dialog and form store, even for the same
  // participant. Closing keeps the number, so the next opening can't reuse an old key.
  return target ? <LateDialog {...ports} key={opening} target={target} onClose={() => setForm({ opening })} /> : null;
}
