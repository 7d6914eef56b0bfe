import { runInAction } from 'mobx';

import { OperationRelevance, watchReaction } from '@pelora/framework';
import { loadImage } from '@pelora/utils';

import type { StoredImage } from '../contracts';
import { createMediaLogger, errorNameOf } from '../store/logger';
import type { ImageStorage } from './BackgroundImageStorage';
import type { ImageHolder } from './createImageHolder';

const log = createMediaLogger('ImageFile');

type ImageFileOptions = {
  storage: ImageStorage;
  name: string;
  holder: ImageHolder;
  /** Brings a picture of an earlier version up to date; returns the same record when nothing is to be done. */
  normalize?: (saved: StoredImage, decoded: HTMLImageElement) => StoredImage;
};

const isMissingFile = (error: unknown) => errorNameOf(error) === 'NotFoundError';

/** Keeps a picture and its file alike. The built-in picture has no file. Failures show only in the holder's status. */
export class ImageFile {
  /** Each change by the user outdates the reading and the saves before it. */
  private readonly relevance = new OperationRelevance();
  private stored: StoredImage;

  constructor(private readonly options: ImageFileOptions) {
    this.stored = options.holder.image;
  }

  /** Restores the picture, and saves every change from now on. Returns the end of that. */
  follow(): () => void {
    const stopWatching = watchReaction(
      () => this.options.holder.image,
      (image) => {
        if (image !== this.stored) void this.persist(image);
      },
    );
    void this.restore();
    return () => {
      stopWatching();
      this.relevance.cancelOperations();
    };
  }

  private async restore(): Promise<void> {
    const { storage, name, holder, normalize } = this.options;
    const operationId = this.relevance.startOperation();
    try {
      const saved = checkStoredImage(await storage.getImage(name));
      // A picture that can't be drawn must not become the avatar: there would be nothing to call with.
      const decoded = await loadImage(saved.dataURL);
      if (!this.relevance.hasCurrent(operationId)) return;
      runInAction(() => {
        holder.setImage(saved);
        this.stored = holder.image;
      });
      if (normalize) holder.setImage(normalize(saved, decoded));
    } catch (error) {
      if (!this.relevance.hasCurrent(operationId) || isMissingFile(error)) return;
      log('restore failed', { name, errorName: errorNameOf(error) });
      holder.setStatus('FAILED');
    }
  }

  private async persist(image: StoredImage): Promise<void> {
    const { storage, name, holder } = this.options;
    const { isBaseImage } = holder;
    const operationId = this.relevance.startOperation();
    let hasFailed = false;
    this.stored = image;
    holder.setStatus('SYNC_IN_PROGRESS');
    try {
      await (isBaseImage ? storage.removeImage(name) : storage.saveImage(name, image));
    } catch (error) {
      hasFailed = !(isBaseImage && isMissingFile(error));
      const operation = isBaseImage ? 'remove' : 'save';
      if (hasFailed) log('persistence failed', { name, operation, errorName: errorNameOf(error) });
    }
    if (this.relevance.hasCurrent(operationId)) holder.setStatus(hasFailed ? 'FAILED' : 'SYNCED');
  }
}

function checkStoredImage(record: unknown): StoredImage {
  const { id, type, width, height, dataURL } = Object(record) as Record<string, unknown>;
  const isLength = (value: unknown): value is number => typeof value === 'number' && value >= 1;
  if (typeof id !== 'string' || typeof type !== 'string' || typeof dataURL !== 'string')
    throw new TypeError('The stored picture is incomplete');
  if (!isLength(width) || !isLength(height)) throw new TypeError('The stored picture has no size');
  return { id, type, width, height, dataURL };
}
