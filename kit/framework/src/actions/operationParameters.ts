const OPERATION_ID_KEY = 'operationId';

export function createOperationId(): string {
  return `action-operation-${crypto.randomUUID()}`;
}

/**
 * Takes the id of one run out of an action's parameters. Parameters without one stay as they are, and the run gets a new
 * id.
 */
export function splitOperationParams<Parameters>(params: Parameters): {
  operationParams: Parameters;
  operationId: string;
} {
  if (typeof params !== 'object' || params === null || !(OPERATION_ID_KEY in params))
    return { operationParams: params, operationId: createOperationId() };
  const { [OPERATION_ID_KEY]: operationId, ...operationParams } = params;
  return { operationParams: operationParams as Parameters, operationId: String(operationId) };
}
