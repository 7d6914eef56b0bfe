/*
 * Turns the two tables of definitions into one list of steps, those before a call first, each
 * table in the order of its keys. Texts and conditions stay getters and functions, so they are
 * read when a step is used and not when the list is built.
 */
import type { CatalogStep, StepDefinition } from '../contracts';
import { featureTourStepTexts, scheduleMeetingTexts, type StepKey } from './featureTourStepTexts';

type DefinitionTable = Partial<Record<StepKey, StepDefinition | StepDefinition[]>>;
export type DefinitionTables = Record<'beforeCallStepDefinitions' | 'inCallStepDefinitions', DefinitionTable>;

/** Both observable. */
export type StepConditions = Record<'hasCallActive' | 'hasAvailableConferenceEditor', () => boolean>;

export const keysOf = (table: DefinitionTable) => Object.keys(table) as StepKey[];
/**
 * Gives an array in each case: `[a]` for a single `a`, `[a, b]` for a list of two, and `[]` for a
 * key that the table lacks.
 */
const definitionsOf = (table: DefinitionTable, key: StepKey) => [table[key] ?? []].flat();

export const collectStepTestIds = (table: DefinitionTable, keys = keysOf(table)): string[] =>
  keys.flatMap((key) => definitionsOf(table, key).map(({ testId }) => testId));

export function buildFeatureTourCatalog({
  beforeCallStepDefinitions,
  inCallStepDefinitions,
  hasCallActive,
  hasAvailableConferenceEditor,
}: DefinitionTables & StepConditions): CatalogStep[] {
  function toStep(key: StepKey, { testId, targetIds = [testId], ...definition }: StepDefinition): CatalogStep {
    const getTexts = () =>
      key === 'createConference' && !hasAvailableConferenceEditor() ? scheduleMeetingTexts : featureTourStepTexts[key];
    return {
      ...definition,
      id: testId,
      targetIds,
      placement: featureTourStepTexts[key].placement,
      // Has to stay a getter: copying a step by spread would fix the text as it was at that
      // moment.
      get title() {
        return getTexts().title;
      },
      get content() {
        return getTexts().content;
      },
    };
  }
  // Asks for the call first, so the step's own condition isn't evaluated without one. A definition
  // that has no `prepare` gets one here, and therefore waits for the call too.
  const waitingForCall = ({ prepare, ...definition }: StepDefinition): StepDefinition => ({
    ...definition,
    prepare: { ...prepare, waitUntil: () => hasCallActive() && (prepare?.waitUntil?.() ?? true) },
  });
  const stepsOf = (table: DefinitionTable, adapt = (definition: StepDefinition) => definition) =>
    keysOf(table).flatMap((key) => definitionsOf(table, key).map((definition) => toStep(key, adapt(definition))));

  return [...stepsOf(beforeCallStepDefinitions), ...stepsOf(inCallStepDefinitions, waitingForCall)];
}
