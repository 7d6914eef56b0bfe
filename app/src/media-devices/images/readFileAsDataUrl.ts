/**
 * Reads a blob into a data URL through a promise, which rejects on abort or failure and keeps the
 * reader's error as the cause of a failure.
 */
export function readFileAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve(reader.result as string));
    reader.addEventListener('abort', () => reject(new Error('file reading was aborted')));
    reader.addEventListener('error', () => reject(new Error('file reading has failed', { cause: reader.error })));
    reader.readAsDataURL(file);
  });
}
