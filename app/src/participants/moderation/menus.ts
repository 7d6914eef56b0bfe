/*
 * Builds the menus of the moderation panel as plain data: sections of entries whose handlers run a
 * command of `moderation`. The menu for one participant is decided entry by entry from that
 * participant's flags and from counts over the conference, while the group menus are mostly fixed
 * lists. Conditions are read when a menu is built, so a menu follows a change only when it is
 * built again. Many commands are handed over without their object, so they have to work when
 * called detached from `moderation`.
 */
import { type MessageDescriptor, uiMessagesDescriptors as texts } from '@pelora/translations';

import type { ModerationParticipant } from './ModerationParticipant';
import type { Moderation } from './ParticipantsPanelPresenter';

export type MenuEntry = {
  icon: string;
  message: MessageDescriptor;
  onClick: () => void;
  disabled?: boolean;
  isDangerous?: boolean;
  /** For a switch, whose new state is to be seen in the menu. */
  keepsMenuOpen?: boolean;
};

/** A line stands between two sections. None of them is empty. */
export type MenuSections = readonly (readonly MenuEntry[])[];

/**
 * `more` is spread last, so a field named in it wins over the three arguments before it.
 */
const entry = (
  icon: string,
  message: MessageDescriptor,
  onClick: () => void,
  more?: Partial<MenuEntry>,
): MenuEntry => ({
  icon,
  message,
  onClick,
  ...more,
});

/** A server may leave out a flag that an entry depends on, so "false" isn't all that stands for none. */
const toSections = (...sections: (MenuEntry | false | null | undefined)[][]): MenuSections =>
  sections.map((section) => section.filter((each) => !!each)).filter((section) => section.length > 0);

/** What a moderator can do with this participant now. */
export function createParticipantMenu(participant: ModerationParticipant, moderation: Moderation): MenuSections {
  // Compared with 'shown' and 'disabled' below; whatever else it holds counts as hidden.
  const { showOnMosaicStatus } = participant;
  // The number is read from the participant at the click, and the command gets nothing but this
  // number.
  const offer = (icon: string, message: MessageDescriptor, run: (number: string) => void, more?: Partial<MenuEntry>) =>
    entry(icon, message, () => run(participant.number), more);
  // One entry stands for both directions. With 'shown' it offers to hide; with 'hidden' it offers
  // to show; with 'disabled' it still offers to show, but greyed out, so the moderator sees that
  // the switch exists.
  const layoutSwitch =
    showOnMosaicStatus === 'shown'
      ? offer('grid_off', texts.hideFromLayout, moderation.hideOnMosaic, { keepsMenuOpen: true })
      : offer('grid_on', texts.showInLayout, moderation.showOnMosaic, {
          keepsMenuOpen: true,
          disabled: showOnMosaicStatus === 'disabled',
        });
  // Whether a stream is on is known to `moderation`, not to the participant, so it is handed into
  // the participant's own check below.
  const isEnabledStream = moderation.hasEnabledStream();
  // Shared by the two entries of the last section, which take somebody out of the conference or
  // off its list.
  const dangerous = { isDangerous: true };

  // A condition that fails leaves its falsy value in the list, and `toSections` then drops the
  // value and any section left without entries. For an online guest the first two sections vanish
  // whole, and "hideFromLayout makeSpectator | disconnectParticipant" remains. The order written
  // here is the order on the screen.
  return toSections(
    [
      participant.isRequestedWordGroup &&
        offer('record_voice_over', texts.confirmWordRequest, moderation.confirmRequestWord),
      participant.isRequestedWordGroup && offer('do_not_touch', texts.rejectWordRequest, moderation.rejectRequestWord),
    ],
    [
      participant.isNotAnonymousParticipantWithoutModerationRights &&
        offer('add_moderator', texts.enableModerationRights, moderation.enableModerationRights),
      participant.hasNotLastAndNotAnonymousOnlineModerator({ count: moderation.getCountOnlineAllModerators() }) &&
        offer('remove_moderator', texts.disableModerationRights, moderation.disableModerationRights),
    ],
    [
      moderation.hasAvailableChangeWatermark() &&
        offer('edit', texts.editParticipantCaption, moderation.openChangeWatermark),
      participant.hasRegisteredOnlineWsParticipantWithEnabledStream({ isEnabledStream }) &&
        offer('live_tv', texts.moveToStream, moderation.moveToStream),
      !participant.isSpectatorOrWatchingStream && layoutSwitch,
      participant.hasNotLastOnlineWSParticipant({
        count: moderation.getCountOnlineParticipantsAvailableForRoleChange(),
      }) && offer('preview', texts.makeSpectator, moderation.moveToSpectators),
      participant.isAvailableRoleActions &&
        participant.isSpectator &&
        offer('person_add', texts.makeParticipant, moderation.moveToParticipants),
    ],
    [
      participant.isOnline && offer('call_end', texts.disconnectParticipant, moderation.disconnect, dangerous),
      !participant.isAnonymous && offer('delete', texts.removeParticipant, moderation.remove, dangerous),
    ],
  );
}

/** The layout switch alone is no reason for a menu. */
export const hasParticipantMenu = (sections: MenuSections) => sections.flat().some((each) => !each.keepsMenuOpen);

/** `shown` are the rows that the group has on the screen. */
export type GroupMenu = (moderation: Moderation, shown: readonly ModerationParticipant[]) => MenuSections;

/**
 * Both directions are offered together, whatever the state of the single microphones, and `more`
 * applies to the pair.
 */
const microphones = (turnOn: () => void, turnOff: () => void, more?: Partial<MenuEntry>) => [
  entry('mic', texts.micOnAllConferenceParticipants, turnOn, more),
  entry('mic_off', texts.muteAllConferenceParticipants, turnOff, more),
];
const spectators = (move: () => void) => [entry('preview', texts.makeSpectatorAll, move)];

/**
 * Its entries depend on no condition, so the section can't be empty and needs no `toSections`.
 */
export const RequestedWordGroupMenu: GroupMenu = (moderation) => [
  [
    entry('record_voice_over', texts.confirmWordRequestAll, moderation.confirmRequestWordAllRequestedWordParticipants),
    entry('do_not_touch', texts.rejectWordRequestAll, moderation.rejectRequestWordAllRequestedWordParticipants),
  ],
];

/**
 * The commands go to the rows in `shown`, not to everybody in the group, so they are wrapped to
 * pass these rows on. The rows are those of the moment when the menu was built. With no rows, both
 * microphone entries are disabled.
 */
export const RecentlySpokeGroupMenu: GroupMenu = (moderation, shown) => [
  microphones(
    () => moderation.enableMicrophoneRecentlySpoke(shown),
    () => moderation.disableMicrophoneRecentlySpoke(shown),
    { disabled: shown.length === 0 },
  ),
  spectators(() => moderation.moveToSpectatorsRecentlySpoke(shown)),
];

export const ModeratorsGroupMenu: GroupMenu = (moderation) => [
  microphones(
    moderation.enableMicrophoneAllModeratorsParticipants,
    moderation.disableMicrophoneAllModeratorsParticipants,
  ),
  spectators(moderation.moveToSpectatorsAllModeratorsParticipants),
];

export const OnlineGroupMenu: GroupMenu = (moderation) => [
  microphones(moderation.enableMicrophoneAllOnlineParticipants, moderation.disableMicrophoneAllOnlineParticipants),
  spectators(moderation.moveToSpectatorsAllOnlineParticipants),
];

export const SurfoGroupMenu: GroupMenu = (moderation) => [
  microphones(moderation.enableMicrophoneAllSurfoParticipants, moderation.disableMicrophoneAllSurfoParticipants),
];

export const SpectatorsGroupMenu: GroupMenu = (moderation) => [
  [entry('person_add', texts.makeParticipantAll, moderation.moveToParticipantsAllSpectatorsParticipants)],
];

/**
 * The one group menu that can come out without sections: with nobody to call, the entry is
 * dropped, then its section, and the result is an empty list.
 */
export const OfflineGroupMenu: GroupMenu = (moderation) =>
  toSections([
    moderation.hasOfflineTargetsForCall() &&
      entry('call', texts.connectEveryone, moderation.callAllOfflineParticipants),
  ]);
