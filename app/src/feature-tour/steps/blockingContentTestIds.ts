import { TOUR_TEST_IDS } from '../../test-ids';

/** What pauses the tour while it is on the screen. */
export const blockingContentTestIds: readonly string[] = Object.values(TOUR_TEST_IDS).flatMap((folder) =>
  'overlays' in folder ? Object.values<string>(folder.overlays) : [],
);
