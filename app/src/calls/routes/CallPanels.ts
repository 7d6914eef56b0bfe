import { createDebugLogger } from '@pelora/features';
import { togglePredicateReaction } from '@pelora/framework';

import type { NavigationStore, RouteDescription } from '../../navigation';
import type { Activator } from './activators';

/** The routes are offered while the condition holds. */
export type Availability = { routes: RouteDescription[]; holds: () => boolean };

/** What a call, or its waiting room, does to the side column. */
export type Stage = {
  /** The first that can open its panel ends the search. */
  activators: Activator[];
  /** Watched only after that search, so that nothing closes a panel that is about to open. */
  availabilities: Availability[];
};

const debug = createDebugLogger('defineToggleRoutesIsCallActive');

/** The panels of one source of calls. At most one stage runs, and what an earlier one has begun comes to nothing. */
export class CallPanels {
  private generation = 0;
  private readonly watches: (() => void)[] = [];

  constructor(
    private readonly navigationStore: NavigationStore,
    private readonly stages: Stage[],
    private readonly activateDefaultRoute: () => void,
  ) {}

  /** Takes all panels away, and falls back to the default route. */
  reset(): void {
    this.stopAll();
    this.activateDefaultRoute();
  }

  start(stage: Stage): void {
    this.open(stage).catch(debug.resolveDebugByMessage('failed to activate routes:'));
  }

  stopAll(): void {
    this.generation += 1;
    for (const end of this.watches.splice(0)) end();
    for (const { activators, availabilities } of this.stages) {
      for (const activator of activators) activator.stop();
      for (const availability of availabilities) for (const route of this.find(availability)) route.makeNotAvailable();
    }
  }

  private async open({ activators, availabilities }: Stage): Promise<void> {
    const { generation } = this;
    for (const activator of activators) {
      // Each has logged its own reason.
      const isOpen = await activator.activate().then(
        () => true,
        () => false,
      );
      if (generation !== this.generation) return;
      if (isOpen) break;
    }
    this.watches.push(...availabilities.map((availability) => this.watch(availability)));
  }

  private watch(availability: Availability): () => void {
    const routes = this.find(availability);
    const offer = () => routes.forEach((route) => route.makeAvailable());
    const withdraw = () => {
      if (routes.some(({ active }) => active)) this.activateDefaultRoute();
      for (const route of routes) route.makeNotAvailable();
    };
    return togglePredicateReaction(availability.holds, offer, withdraw, { fireImmediately: true });
  }

  private find({ routes }: Availability) {
    return routes.flatMap(({ id }) => this.navigationStore.getRouteById(id) ?? []);
  }
}
