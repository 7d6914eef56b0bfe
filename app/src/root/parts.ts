/**
 * Everything that the root makes, by name. Each wiring file adds the names of its own steps here, with
 * `declare module '../parts'`, so no file has to know where a part comes from.
 */
export interface Parts {}

/** What a step takes from earlier ones, or what it adds. */
export type Needs<Name extends keyof Parts> = Pick<Parts, Name>;
