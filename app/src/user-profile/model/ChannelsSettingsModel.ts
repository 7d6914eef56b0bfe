/*
 * Keeps the channels that can be heard and, apart from them, what has been chosen: inputs, outputs
 * and two translation directions. A choice is stored as an id with its loudness and is joined to
 * the announced channel of that id on reading, so it outlives the absence of its channel and is
 * listed again when the channel returns. A direction is treated the other way: an update of either
 * channel list looks it up again and forgets it if neither list has it. The listed inputs also
 * give the active channel, whose loudness can be changed on its own.
 */
import { types } from 'mobx-state-tree';

import { resolveMapSync, resolveSetter } from '@pelora/framework';

import type { AnnouncedChannel, ChannelChoice, ChosenChannel, InterpretationChannel } from '../contracts';

type Side = 'inputs' | 'outputs';

/** Channels are plain records and are named by their ids, so a screen that still holds one after its end reads no harm. */
export const ChannelsSettingsModel = types
  .model('ChannelsSettings', {
    announced: types.map(types.frozen<AnnouncedChannel>()),
    private: types.map(types.frozen<AnnouncedChannel>()),
    inputs: types.map(types.frozen<ChosenChannel>()),
    outputs: types.map(types.frozen<ChosenChannel>()),
    isVisibleChannelsSettings: false,
    status: types.optional(types.enumeration(['NOT_AVAILABLE', 'REQUESTED', 'AVAILABLE']), 'NOT_AVAILABLE'),
    primaryDirectionId: types.maybe(types.string),
    secondaryDirectionId: types.maybe(types.string),
  })
  .views((self) => ({
    get isNotAvailable() {
      return self.status === 'NOT_AVAILABLE';
    },
    get isRequested() {
      return self.status === 'REQUESTED';
    },
    get isAvailable() {
      return self.status === 'AVAILABLE';
    },
    // Private channels don't count here.
    get isEmptyChannels() {
      return self.announced.size === 0;
    },
    get channels() {
      return [...self.announced.values()] as InterpretationChannel[];
    },
    get privateChannels() {
      return [...self.private.values()] as InterpretationChannel[];
    },
    // The announced list wins if both hold the id. An id in neither gives undefined, by which the
    // channel setters drop a stale direction.
    findChannel(id: string | undefined) {
      if (id === undefined) return undefined;
      return (self.announced.get(id) ?? self.private.get(id)) as InterpretationChannel | undefined;
    },
    hasActiveInputChannel: (channelId: string) => self.inputs.has(channelId) && self.announced.has(channelId),
    hasActiveOutputChannel: (channelId: string) => self.outputs.has(channelId) && self.announced.has(channelId),
  }))
  .extend((self) => {
    // One lasting view object for each chosen id, so that a screen comparing by identity sees the
    // same choice after its channel has gone and come back. The views read the maps of the model
    // at each access and hold no copy of the loudness.
    const choiceViews = { inputs: new Map<string, ChannelChoice>(), outputs: new Map<string, ChannelChoice>() };
    const createChoiceView = (side: Side, id: string): ChannelChoice => ({
      id,
      get isQuieter() {
        return self[side].get(id)?.isQuieter ?? false;
      },
      get channel() {
        return self.announced.get(id) as InterpretationChannel | undefined;
      },
      get isAvailable() {
        return self.announced.has(id);
      },
    });
    // Filtering comes first, so both channels exist when their floors are compared. With German
    // (floor 0) and the floor (1), the difference of 1 puts German second; channels of equal floor
    // keep the order of the stored keys.
    const listChoices = (side: Side) =>
      [...self[side].keys()]
        .map((id) => choiceViews[side].get(id)!)
        .filter(({ isAvailable }) => isAvailable)
        .toSorted((one, other) => Number(other.channel?.floor) - Number(one.channel?.floor));
    const setChoices = (side: Side) => (choices: readonly ChosenChannel[]) => {
      const known = choiceViews[side];
      // Views are replaced before the map is synced, so the new keys already have theirs. An id
      // that is left out loses its view, and gets a new one if it is chosen later.
      choiceViews[side] = new Map(choices.map(({ id }) => [id, known.get(id) ?? createChoiceView(side, id)]));
      // A choice begins anew: a channel that was quieter beneath another one is loud again once it is chosen itself.
      resolveMapSync(self)(side)(choices.map(({ id, isQuieter = false }) => ({ id, isQuieter })));
    };
    return {
      views: {
        get inputChannels() {
          return listChoices('inputs');
        },
        get outputChannels() {
          return listChoices('outputs');
        },
      },
      actions: { setInputChannels: setChoices('inputs'), setOutputChannels: setChoices('outputs') },
    };
  })
  .views((self) => ({
    get activeInputChannel() {
      return self.inputChannels[0];
    },
    get isEmptyOutputChannels() {
      return self.outputChannels.length === 0;
    },
    get floorChannel() {
      return self.channels.find(({ floor }) => floor);
    },
    get primaryTranslationDirection() {
      return self.findChannel(self.primaryDirectionId);
    },
    get secondaryTranslationDirection() {
      return self.findChannel(self.secondaryDirectionId);
    },
  }))
  .actions((self) => {
    // The list must be replaced before the directions are read, for they are looked up in the new
    // one. With direction '1' and an update to channel '2' alone, the direction becomes undefined,
    // unless a channel '1' is in the other list.
    const setChannels = (field: 'announced' | 'private') => (channels: readonly AnnouncedChannel[]) => {
      resolveMapSync(self)(field)(channels.map(({ id, title, tag, floor = false }) => ({ id, title, tag, floor })));
      // A direction doesn't come back with a later channel of the same id.
      self.primaryDirectionId = self.primaryTranslationDirection?.id;
      self.secondaryDirectionId = self.secondaryTranslationDirection?.id;
    };
    return {
      updateChannels: setChannels('announced'),
      updatePrivateChannels: setChannels('private'),
      setStatus: resolveSetter(self)('status'),
      setIsVisibleChannelsSettings: resolveSetter(self)('isVisibleChannelsSettings'),
      setPrimaryTranslationDirection: resolveSetter(self)('primaryDirectionId'),
      setSecondaryTranslationDirection: resolveSetter(self)('secondaryDirectionId'),
      setQuieterActiveChannel(isQuieter: boolean) {
        const id = self.activeInputChannel?.id;
        if (id !== undefined) self.inputs.set(id, { id, isQuieter });
      },
      /** For whom the partner falls silent: the only channel may have been quieter for the partner's sake, or off. */
      hearWithoutPartner() {
        // With no listed input the floor stands in and becomes the choice. Two or more inputs stay
        // as they are, and so does an empty choice when no floor is announced.
        const [only = self.floorChannel, ...others] = self.inputChannels;
        if (only && others.length === 0) self.setInputChannels([{ id: only.id }]);
      },
    };
  });
