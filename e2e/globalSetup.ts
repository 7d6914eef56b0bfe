import { buildClient } from '../scripts/build.mjs';

/** The journeys run against the built client. */
export default buildClient;
