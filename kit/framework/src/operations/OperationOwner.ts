import { OperationRelevance } from './OperationRelevance';

/** Base of all parts of a store whose work may outlast them: their end cancels each operation that they started. */
export abstract class OperationOwner {
  private readonly operationRelevances: OperationRelevance[] = [];

  createOperationRelevance(): OperationRelevance {
    const relevance = new OperationRelevance();
    this.operationRelevances.push(relevance);
    return relevance;
  }

  cancelOperations(): void {
    for (const relevance of this.operationRelevances) relevance.cancelOperations();
  }
}
