/*
 * Holds one file for sharing: nothing, a picture, or a PDF document with its current page. Files
 * and page turns are written through a single action that sets the file and the loading flag
 * together. Pages load asynchronously, so each load belongs to a numbered operation, and its
 * result is dropped if a later operation has started or the model is no longer alive.
 */
import { isAlive, types } from 'mobx-state-tree';

import { OperationRelevance } from '@pelora/framework';

import type { PdfDocument, PdfNavigation, PdfPage, ShareFile, ShareFileState, StoredImage } from '../contracts';
import { createMediaLogger } from '../store/logger';

const log = createMediaLogger('ShareFileFormModel');

/**
 * Page numbers count from 1. An undefined page means that the document is held but its page could
 * not be loaded.
 */
type HeldFile =
  | { kind: 'empty' }
  | { kind: 'image'; image: StoredImage }
  | { kind: 'pdf'; document: PdfDocument; numberPage: number; page: PdfPage | undefined };

async function loadPage(document: PdfDocument, numberPage: number): Promise<PdfPage | undefined> {
  try {
    return await document.getPage(numberPage);
  } catch (error) {
    // A failed load becomes undefined instead of an exception. setFile then still holds the
    // document, without a page, while navigate stays on the page it had.
    log('initPage: error', error);
    return undefined;
  }
}

function findTargetPage(navigation: PdfNavigation, current: number, last: number): number | undefined {
  const target =
    navigation.kind === 'select'
      ? navigation.numberPage
      : { first: 1, last, next: current + 1, prev: current - 1 }[navigation.kind];
  // Undefined means that there is no page to turn to. On page 4 of 4, next gives 5 and is refused;
  // a selected 1.5 is no integer, and the current page itself is refused too.
  return Number.isInteger(target) && target >= 1 && target <= last && target !== current ? target : undefined;
}

/** The document or picture that was chosen for sharing. Only the latest file and the latest turn of a page count. */
export const ShareFileFormModel = types
  .model('ShareFileFormModel', { loading: false })
  .volatile((): { file: HeldFile } => ({ file: { kind: 'empty' } }))
  .views((self) => ({
    get shareFileState(): ShareFileState {
      const { file, loading: isLoading } = self;
      if (file.kind !== 'pdf') return { ...file, isLoading };
      const { document, numberPage, page } = file;
      const pdf = { id: document.fingerprints.join(''), numberPage, numberPages: document.numPages, page };
      return { kind: 'pdf', isLoading, pdf };
    },
  }))
  .actions((self) => ({
    hold(file: HeldFile, { loading = false } = {}) {
      self.file = file;
      self.loading = loading;
    },
  }))
  .actions((self) => {
    // One tracker per model is shared by reset, setFile and navigate, so each of them can outdate
    // a load that another has started.
    const relevance = new OperationRelevance();
    const isCurrent = (operationId: number) => relevance.hasCurrent(operationId) && isAlive(self);

    return {
      reset() {
        // Without this, a page still loading would bring the file back after the reset.
        relevance.cancelOperations();
        self.hold({ kind: 'empty' });
      },
      async setFile(file: ShareFile): Promise<void> {
        // Started before the kind is checked, so that a picture also outdates a document that is
        // still loading.
        const operationId = relevance.startOperation();
        if (file.kind !== 'pdf') {
          const { name, type, width, height, dataURL } = file;
          self.hold({ kind: 'image', image: { id: name, type, width, height, dataURL } });
          return;
        }
        // The former file goes at once. Until page 1 arrives the state is empty and loading, and
        // navigate does nothing.
        self.hold({ kind: 'empty' }, { loading: true });
        const page = await loadPage(file.document, 1);
        if (isCurrent(operationId)) self.hold({ kind: 'pdf', document: file.document, numberPage: 1, page });
      },
      /** The number changes only once its page has loaded. */
      async navigate(navigation: PdfNavigation): Promise<void> {
        const { file } = self;
        if (file.kind !== 'pdf') return;
        const numberPage = findTargetPage(navigation, file.numberPage, file.document.numPages);
        if (numberPage === undefined) return;
        // Only a turn with a valid target starts an operation, so a refused one does not cancel a
        // turn that is still loading.
        const operationId = relevance.startOperation();
        const page = await loadPage(file.document, numberPage);
        if (page && isCurrent(operationId)) self.hold({ ...file, numberPage, page });
      },
    };
  });
