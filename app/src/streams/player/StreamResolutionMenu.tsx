/*
 * Offers the resolutions of the watched stream as radio buttons, with Auto as the last. A choice
 * calls the matching action of the stream, whose `currentResolution` then marks the button.
 */
import './player.css';

import { IconButton, Menu, Radio } from '@pelora/clients-ui';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useId } from 'react';

import { useMessages } from '../../shared';
import type { Resolution, StreamsStore } from '../contracts';

/**
 * `as const` keeps the names literal, so that the compiler can check the call through
 * `stream[...]`. A new `Resolution` needs an entry here.
 */
const SETTERS = {
  '240p': 'setCurrentResolution240',
  '360p': 'setCurrentResolution360',
  '720p': 'setCurrentResolution720',
  '1080p': 'setCurrentResolution1080',
  Auto: 'setCurrentResolutionAuto',
} as const;

export const StreamResolutionMenu = observer(function StreamResolutionMenu({
  streamsStore: { activeStream: stream },
}: {
  streamsStore: StreamsStore;
}) {
  const title = useMessages()(texts.streamResolution);
  // Gives the group a name of its own, so that radio buttons elsewhere on the page don't share its
  // selection.
  const name = useId();
  // Stands above the early return because hooks must run at every render.
  useEffect(() => stream?.setCurrentResolutionAuto(), [stream]);

  if (!stream?.availableResolutions.length) return null;
  // Of two levels with one height only the first can be chosen.
  const resolutions = new Set<Resolution>([...stream.availableResolutionsReversed, 'Auto']);
  return (
    <Menu
      placement="bottom-start"
      offsetAlong={30}
      renderAnchor={({ isActive, toggle }) => (
        <IconButton size="medium" icon="settings" title={title} active={isActive} onClick={toggle} />
      )}
    >
      <div className="stream-resolutions" role="radiogroup" aria-label={title}>
        {[...resolutions].map((resolution) => (
          <Radio
            key={resolution}
            name={name}
            label={resolution}
            checked={resolution === stream.currentResolution}
            onChange={() => stream[SETTERS[resolution]]()}
          />
        ))}
      </div>
    </Menu>
  );
});
