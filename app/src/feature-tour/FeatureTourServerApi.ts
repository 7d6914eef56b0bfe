import { createAbortableRequest, isCancelError } from '@pelora/async';
import type { ReleaseRange } from '@pelora/shell-bridge';

import type { CatalogStep, TourServerApi, TourState } from './contracts';
import { collectStepTestIds, type DefinitionTables, keysOf } from './steps/buildFeatureTourCatalog';

export type TourSources = DefinitionTables & {
  isInCallTourEnabled: boolean;
  getAppVersionRange: () => ReleaseRange;
  getFeatureTourReleases: (range: ReleaseRange) => Promise<string[]>;
  /** Resolves once the page shows the screens that the steps speak of. */
  waitForScreens: () => Promise<void>;
};

type Inputs = TourSources & { catalog: readonly CatalogStep[]; pauseTourTestIds: readonly string[] };

/** A first start queues every step, and the first one after an update those that the new releases name. */
export class FeatureTourServerApi implements TourServerApi {
  private readonly stepIdsByKey = new Map<string, string[]>();

  constructor(private readonly inputs: Inputs) {
    for (const table of [inputs.beforeCallStepDefinitions, inputs.inCallStepDefinitions])
      for (const key of keysOf(table)) this.stepIdsByKey.set(key, collectStepTestIds(table, [key]));
  }

  hasAbortedError = isCancelError;

  getData() {
    return createAbortableRequest(async () => ({ state: await this.loadState() }), 'FeatureTour');
  }

  private async loadState(): Promise<TourState> {
    const { isInCallTourEnabled, inCallStepDefinitions, catalog, pauseTourTestIds, waitForScreens } = this.inputs;
    const switchedOff = isInCallTourEnabled ? [] : collectStepTestIds(inCallStepDefinitions);
    const queueStepIds = (await this.loadQueue()).filter((id) => !switchedOff.includes(id));
    // A step whose element isn't there yet would be passed over for good.
    if (queueStepIds.length > 0) await waitForScreens();
    return { queueStepIds, catalogSteps: catalog.filter(({ id }) => !switchedOff.includes(id)), pauseTourTestIds };
  }

  private async loadQueue(): Promise<string[]> {
    const range = this.inputs.getAppVersionRange();
    if (!range.to) return [];
    const entries = await this.inputs.getFeatureTourReleases(range);
    const named = entries.flatMap((entry) => this.stepIdsByKey.get(entry) ?? entry);
    const all = range.from ? [] : [...this.stepIdsByKey.values()].flat();
    return [...new Set([...all, ...named])];
  }
}
