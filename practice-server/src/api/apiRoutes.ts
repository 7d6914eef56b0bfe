/*
 * Joins the route tables of all areas of the API into one. Each table is built over the same
 * `world`, so what one area changes there, such as the list of accounts, is what the others find.
 */
import type { PracticeServerFacts, Routes } from '../routes';
import { createAdministrationRoutes } from './administrationRoutes';
import { createChatRoutes } from './chatRoutes';
import { createConferenceRoutes } from './conferenceRoutes';
import { createContactRoutes } from './contactRoutes';
import { createControlRoutes } from './controlRoutes';
import { createInformationRoutes } from './informationRoutes';
import { createOpenIdRoutes } from './openIdRoutes';
import { createParticipantRoutes } from './participantRoutes';
import { createPollRoutes } from './pollRoutes';
import { createSignInRoutes } from './signInRoutes';
import { createStreamRoutes } from './streamRoutes';
import { createSurfoRoutes } from './surfoRoutes';
import { createWordRoutes } from './wordRoutes';
import { findWorld } from './world';

/** The HTTP API of the conferencing server, over a small world in memory. */
export function createApiRoutes(server: PracticeServerFacts): Routes {
  // Looked up once, when the routes are made, and not again for each request.
  const world = findWorld(server);
  // Keys consist of method and path. Of two equal keys the later table's would silently win, so a
  // new route needs a key that no other table has.
  return {
    ...createInformationRoutes(world),
    ...createSignInRoutes(world),
    ...createOpenIdRoutes(world),
    ...createConferenceRoutes(world),
    ...createControlRoutes(world),
    ...createParticipantRoutes(world),
    ...createWordRoutes(world),
    ...createChatRoutes(world),
    ...createPollRoutes(world),
    ...createContactRoutes(world),
    ...createStreamRoutes(world),
    ...createSurfoRoutes(world),
    ...createAdministrationRoutes(world),
  };
}
