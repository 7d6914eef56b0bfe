export type * from './contracts';

// The store and its parts
export { Store, type StoreOptions } from './store/Store';
export { actionOf, actionsOfModel, reactionOf } from './store/storeParts';
export { ReactionDisposers } from './store/ReactionDisposers';
export { DependenciesHolder, DependenciesHolder as StoreStrategy } from './store/DependenciesHolder';
export { GuardRejectedError, StoreGuard, type GuardResult } from './guards/StoreGuard';
export { StoreService } from './services/StoreService';
export {
  StagedOperationService,
  type OperationContext,
  type OperationOutcome,
  type OperationStage,
} from './services/StagedOperationService';

// Executable actions
export { ActionNotInProgressValidator, ActionValidator, SaveAllowedValidator } from './actions/ActionValidator';
export { AsyncExecutableAction } from './actions/AsyncExecutableAction';
export { OperationExecutableAction } from './actions/OperationExecutableAction';
export { splitOperationParams } from './actions/operationParameters';
export { SaveFormAction, type SaveFormContext } from './actions/SaveFormAction';
export { SequentialActionsRunner, type SequentialAction } from './actions/SequentialActionsRunner';
export { ServerRequestAction, type ServerRequestContext } from './actions/ServerRequestAction';
export { SingleFlightExecutableAction, type FinishRecord } from './actions/SingleFlightExecutableAction';
export { SyncExecutableAction } from './actions/SyncExecutableAction';

// Reactions
export {
  PaginationSyncReaction,
  type Page,
  type PageRequest,
  type PaginationSyncContext,
  type PaginationSyncOptions,
} from './reactions/PaginationSyncReaction';
export { RequestOperation, type RequestHandlers } from './reactions/RequestOperation';
export { RetryBackoff, type RetryBackoffOptions } from './reactions/RetryBackoff';
export { RetryReaction, type RetryReactionOptions } from './reactions/RetryReaction';
export {
  SelectionReaction,
  type SelectionContext,
  type SelectionReactionOptions,
  type SelectionResult,
} from './reactions/SelectionReaction';
export { SelectionRequestController, type SelectionRequestCallbacks } from './reactions/SelectionRequestController';
export { SelectionSyncReaction } from './reactions/SelectionSyncReaction';
export { StoreReaction } from './reactions/StoreReaction';
export {
  SyncWithRetryReaction,
  type SyncedData,
  type SyncWithRetryContext,
  type SyncWithRetryOptions,
} from './reactions/SyncWithRetryReaction';

// Watching observable state. The second names are those under which some features know the same function.
export {
  reactOnTrue,
  reactOnTrue as reactWhenever,
  reactOnTrue as whenPredicateTrue,
  togglePredicateReaction,
  togglePredicateReaction as reactToToggle,
  togglePredicateReaction as switchReaction,
  type PredicateReactionOptions,
} from './observing/reactOnTrue';
export { createSizeKeyedView } from './observing/sizeKeyedView';
export { watchReaction, type WatchOptions } from './observing/watchReaction';
export { createWhenWithTimeout, createWhenWithTimeout as whenWithTimeout } from './observing/whenWithTimeout';

// Models
export { ActionProgressModel, createDataModelWithProgress } from './models/ActionProgressModel';
export { createModelFactory, type ModelCreatorOptions, type ModelFactoryOptions } from './models/createModelFactory';
export { createQueueModel } from './models/createQueueModel';
export { ModelCounter } from './models/ModelCounter';
export { Timer } from './models/Timer';
export { createFunctionType } from './tree/functionType';
export { keyByField, resolveMapSync } from './tree/mapSync';
export { resolveReplacer, resolveSetter } from './tree/setters';
export { treeEventFilters, type ActionFilter } from './tree/treeEventFilters';

// How far data has come
export { createPaginatedDataModel, createSyncedDataModel, createSyncedDataModelWithProgress } from './sync/dataModels';
export { FillSyncSubscriber } from './sync/FillSyncSubscriber';
export { SYNC_STATUS, type SyncStatus } from './sync/machines';
export {
  AutoSyncStatusModel,
  FormSyncStatusModel,
  PaginationSyncStatusModel,
  RepeatedSyncStatusModel,
  SyncStatusModel,
} from './sync/statusModels';
export { initialSnapshot, takeEvent } from './sync/takeEvent';

// Forms
export {
  createFieldModel,
  createOptionalFieldModel,
  createOptionalPlainFieldModel,
  createPlainFieldModel,
  FieldError,
  type FieldOptions,
} from './forms/createFieldModel';
export { createFieldsModel } from './forms/createFieldsModel';
export { createFormModel, type FormModelOptions } from './forms/createFormModel';
export { createReferenceFieldModel, createSafeReferenceType } from './forms/createReferenceFieldModel';
export { createValidatedFieldModel, type ValidatedFieldOptions } from './forms/createValidatedFieldModel';
export { FieldsValidator, type FieldValidations } from './forms/FieldsValidator';
export type { FormField, PlainFormField } from './forms/FormField';
export { FormStatusSync } from './forms/FormStatusSync';
export { RulesValidator } from './forms/RulesValidator';
export { SyncedFieldsSubscriber } from './forms/SyncedFieldsSubscriber';
export { pickChanges } from './forms/pickChanges';
export { withRememberedState } from './forms/withRememberedState';

// Presenters
export { FeatureComposition, type Features } from './presenters/FeatureComposition';
export { usePropsView, useStoreComposition } from './presenters/hooks';
export { PropsViewBuilder, StaticPropsViewBuilder } from './presenters/PropsViewBuilder';

// Requests and operations
export { createDeferred, throwCollectedErrors } from './operations/deferred';
export { OfferRequestEmitter } from './operations/OfferRequestEmitter';
export { createOperationCanceledError, type OperationCanceledError } from './operations/operationCanceledError';
export { OperationRelevance } from './operations/OperationRelevance';
export { RelevantRequester } from './operations/RelevantRequester';
export {
  createRequestNotActualError,
  isRequestNotActualError,
  REQUEST_NOT_ACTUAL,
} from './operations/requestNotActualError';
export { ConfirmationRequest, type ConfirmationRequestOptions } from './requests/ConfirmationRequest';
export { PROMISE_STATUS } from './requests/promiseMachine';
export { useAbortableRequest, useRequest, type RequestCallbacks } from './requests/useRequest';
export { useRequestState } from './requests/useRequestState';

export * from './defaults';
