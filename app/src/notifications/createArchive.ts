/** A ZIP archive of the files. Logs can be so large that packing them would freeze the window, so a worker does it. */
export function createArchive(files: Record<string, Uint8Array>): Promise<Uint8Array<ArrayBuffer>> {
  const worker = new Worker(new URL('./archive.worker.ts', import.meta.url), { type: 'module' });
  return new Promise<Uint8Array<ArrayBuffer>>((resolve, reject) => {
    worker.addEventListener('message', ({ data }) => resolve(data));
    worker.addEventListener('error', (event) => {
      event.preventDefault();
      reject(new Error(event.message || 'The archive writer could not be loaded'));
    });
    worker.postMessage(files, []);
  }).finally(() => worker.terminate());
}
