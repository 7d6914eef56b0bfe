/**
 * Lists the variants once; `as const` lets the union type follow.
 */
export const APPLICATION_VARIANTS = ['web', 'desktop', 'screencast'] as const;
export type ApplicationVariant = (typeof APPLICATION_VARIANTS)[number];
