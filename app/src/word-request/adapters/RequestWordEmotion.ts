import { isAlive } from 'mobx-state-tree';

import type { ServiceChannelEntry } from '../../reactions';

type Options = {
  serviceChannel: ServiceChannelEntry | undefined;
  getAuthorId: () => string | undefined;
  hasEnabledReactions: boolean;
};

/** The waving hand that the room sees when somebody asks for the word. */
export class RequestWordEmotion {
  #sentId: string | undefined;

  constructor(private readonly options: Options) {}

  get availableChannel(): ServiceChannelEntry | undefined {
    const channel = this.#liveChannel;
    return channel?.isAvailable ? channel : undefined;
  }

  sendRequestWordEmotion = (): void => {
    const authorId = this.options.getAuthorId();
    if (!this.options.hasEnabledReactions || !authorId) return;
    this.#sentId = this.availableChannel?.pushOutputReaction({ authorId, type: 'WAVING_HAND' });
  };

  /** Takes back the one sent last, if there is one. */
  deleteRequestWordEmotion = (): void => {
    if (this.#sentId) this.availableChannel?.pushToOutputDeleteReaction(this.#sentId);
    this.#sentId = undefined;
  };

  maybeDeleteRequestWordEmotion = this.deleteRequestWordEmotion;

  hasNotExistServiceChanel(): boolean {
    return this.options.serviceChannel === undefined;
  }

  /** It has finished connecting, one way or the other. */
  hasSyncedServiceChanel(): boolean {
    const channel = this.#liveChannel;
    return channel !== undefined && (channel.isAvailable || channel.isNotAvailable);
  }

  get #liveChannel(): ServiceChannelEntry | undefined {
    const { serviceChannel } = this.options;
    return serviceChannel && isAlive(serviceChannel) ? serviceChannel : undefined;
  }
}
