import type { SelectedChannels } from '../contracts';

/** Events on the window, for whatever on the page wants to know that the channels have moved. */
export const audioChannelEvents = {
  onSendingChannels(channels: SelectedChannels): void {
    window.dispatchEvent(new CustomEvent('sendChannels', { detail: channels }));
  },
  onSyncedChannels(): void {
    window.dispatchEvent(new CustomEvent('syncChannels'));
  },
};
