/*
 * Makes the actions that can be executed on a store. The synchronous ones are small functions,
 * mostly over the model, that go through one class, which asks the lifecycle first and then runs
 * the work as a single MobX action. Functions of the catalogue take another way: they are handed
 * to the lifecycle, which tracks each run so that it can be aborted.
 */
import { AsyncExecutableAction, SyncExecutableAction } from '@pelora/framework';
import type { FormatMessage } from '@pelora/translations';
import { runInAction } from 'mobx';

import type { Command } from '../catalogue/commands';
import type { NotificationGroupId } from '../catalogue/notificator';
import type { NotificationsModel } from '../model/NotificationsModel';
import { exportNotifications } from './exportNotifications';
import type { NotificationsContext, NotificationsLifecycle } from './NotificationsLifecycle';
import { listRows } from './rows';

type ActionContext = NotificationsContext & { services: { lifecycle: NotificationsLifecycle } };

/** Work that is refused while the store doesn't run. */
class LifecycleWorkAction<Parameters, Result> extends SyncExecutableAction<ActionContext, Parameters, Result> {
  constructor(
    context: ActionContext,
    private readonly work: (context: ActionContext, parameters: Parameters) => Result,
  ) {
    super(context);
  }

  protected run(parameters: Parameters): Result {
    const { instance, dependencies, services } = this;
    // The model knows no phases and would take the change even during a pause, so this check has
    // to come before the work.
    services.lifecycle.assertActive();
    return runInAction(() => this.work({ instance, dependencies, services }, parameters));
  }
}

/**
 * Takes the work first and the context later, so the table below is written once and can serve
 * more than one store.
 */
const actionOf =
  <Parameters = void, Result = void>(work: (context: ActionContext, parameters: Parameters) => Result) =>
  (context: ActionContext) =>
    new LifecycleWorkAction(context, work);

const workOnModel = <Parameters = void>(work: (model: NotificationsModel, parameters: Parameters) => void) =>
  actionOf<Parameters>(({ instance }, parameters) => work(instance, parameters));

type Identified = { id: string };
/**
 * Compares ids alone, so a whole row will do as well as a bare id. An id that has left the stack
 * matches nothing, and the action ends without effect.
 */
const sameAs = (wanted: Identified) => (notification: Identified) => notification.id === wanted.id;
const isAny = () => true;

type Category = { groupId: NotificationGroupId; category: string };

/**
 * Each entry runs inside one `runInAction`: `toggleGroups` with three ids replaces the settings
 * three times, but observers react once.
 */
export const executableActionFactories = {
  hideAll: workOnModel((model) => model.hide(isAny)),
  removeAll: workOnModel((model) => model.remove(isAny)),
  hideNotification: workOnModel((model, wanted: Identified) => model.hide(sameAs(wanted))),
  removeNotification: workOnModel((model, wanted: Identified) => model.remove(sameAs(wanted))),
  markAsRead: workOnModel((model, wanted: Identified) => model.markAsRead(sameAs(wanted))),
  markAllAsRead: workOnModel((model) => model.markAsRead(isAny)),
  activateGroup: workOnModel((model, groupId: NotificationGroupId) => model.setSwitches({ groupId, active: true })),
  deactivateGroup: workOnModel((model, groupId: NotificationGroupId) => model.setSwitches({ groupId, active: false })),
  toggleGroup: workOnModel((model, groupId: NotificationGroupId) => model.toggleGroup(groupId)),
  /** Turns each group over by itself. */
  toggleGroups: workOnModel((model, groupIds: readonly NotificationGroupId[]) => groupIds.forEach(model.toggleGroup)),
  activateItem: workOnModel((model, item: Category) => model.setSwitches({ ...item, active: true })),
  deactivateItem: workOnModel((model, item: Category) => model.setSwitches({ ...item, active: false })),
  export: actionOf(({ services }, language: { formatMessage: FormatMessage; locale: string }) =>
    exportNotifications(listRows(services.lifecycle.rows()), language),
  ),
};

/** One function of the catalogue. Its runs may overlap: two hands can go up at once, and both callers want their answer. */
export class CatalogCommandAction extends AsyncExecutableAction<
  { services: { lifecycle: NotificationsLifecycle } },
  readonly unknown[],
  unknown
> {
  constructor(
    lifecycle: NotificationsLifecycle,
    private readonly command: Command,
  ) {
    super({ services: { lifecycle } });
  }

  protected run(parameters: readonly unknown[]) {
    // `runCatalog` checks the phase itself before it starts anything. It makes a new request for
    // each call, so aborting one run withdraws what that run has shown and leaves an overlapping
    // run alone.
    return this.services.lifecycle.runCatalog(this.command, parameters);
  }
}
