import type { StoredImage } from '../contracts';

/** Reading or removing a file that isn't there fails with an error named "NotFoundError". */
export type ImageStorage = {
  /** Whatever the file holds, unchecked. */
  getImage(name: string): Promise<unknown>;
  saveImage(name: string, image: StoredImage): Promise<void>;
  removeImage(name: string): Promise<void>;
};

/** One picture a file, in the page's private file system. What is asked of one file is done in that order. */
class BackgroundImageStorage implements ImageStorage {
  private readonly queues = new Map<string, Promise<unknown>>();

  getImage(name: string): Promise<unknown> {
    return this.enqueue(name, async (folder) => {
      const file = await (await folder.getFileHandle(name)).getFile();
      return JSON.parse(await file.text()) as unknown;
    });
  }

  saveImage(name: string, { id, type, width, height, dataURL }: StoredImage): Promise<void> {
    const text = JSON.stringify({ id, type, width, height, dataURL }, undefined, 2);
    return this.enqueue(name, async (folder) => {
      const handle = await folder.getFileHandle(name, { create: true });
      // The file changes only when all is written: a failure leaves the old picture.
      await new Blob([text]).stream().pipeTo(await handle.createWritable());
    });
  }

  removeImage(name: string): Promise<void> {
    return this.enqueue(name, (folder) => folder.removeEntry(name));
  }

  private enqueue<Result>(name: string, task: (folder: FileSystemDirectoryHandle) => Promise<Result>): Promise<Result> {
    const run = async () => {
      if (!navigator.storage?.getDirectory) throw new Error('File system is not available');
      return task(await navigator.storage.getDirectory());
    };
    const result = (this.queues.get(name) ?? Promise.resolve()).then(run, run);
    this.queues.set(name, result);
    return result;
  }
}

export const backgroundImageStorage = new BackgroundImageStorage();
