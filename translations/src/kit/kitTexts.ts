import type { en as actions } from '../actions/en';
import type { Texts } from '../catalogue';
import type { en as errors } from '../errors/en';
import type { en as settings } from '../settings/en';
import type { en as terms } from '../terms/en';
import type { en } from './en';

type Shared = { settings: typeof settings; actions: typeof actions; terms: typeof terms; errors: typeof errors };

/** A language words at least what English words anew, and any other text of these catalogues if it likes. */
export type KitTexts = {
  [Catalogue in keyof typeof en]: Texts<(typeof en)[Catalogue]> & Partial<Texts<Shared[Catalogue]>>;
};
