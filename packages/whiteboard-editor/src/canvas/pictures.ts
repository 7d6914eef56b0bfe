/*
 * Reads picture files, scales large ones down and inserts them into the board as image elements
 * with their file records. Each file takes its own asynchronous path from `insertPictures` through
 * reading, checking and scaling to the insertion, and its failure is reported to the editor alone.
 * `getPictureAddress` serves the other direction and gives a stored picture's data URL for display
 * or export.
 */
import { loadImage, resize } from '@pelora/utils';

import { insertElements } from '../model/commands';
import type { Editor } from '../model/Editor';
import { createId, findFile, type ImageElement, type Point, type SceneFiles } from '../scene/elements';
import { isImageDataUrl } from '../scene/forms';

const LONGEST_SIDE = 1440;
/** Of the view, which a new picture covers at most. */
const VIEW_SHARE = 0.6;
const CASCADE = 24;

/** Nothing but a picture's data URL is ever handed to the browser. */
export function getPictureAddress({ fileId }: ImageElement, files: SceneFiles): string | undefined {
  const address = findFile(files, fileId)?.dataURL;
  // Checked at each use as well as on insertion, since the scene's files needn't have come through
  // `readPicture`.
  return typeof address === 'string' && isImageDataUrl(address) ? address : undefined;
}

const readDataUrl = (file: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve(typeof reader.result === 'string' ? reader.result : ''));
    reader.addEventListener('error', () => reject(new Error('The file could not be read', { cause: reader.error })));
    reader.readAsDataURL(file);
  });

async function readPicture(file: File) {
  const dataURL = await readDataUrl(file);
  if (!isImageDataUrl(dataURL)) throw new Error('Not a picture');
  const image = await loadImage(dataURL);
  const { width, height } = image;
  if (width === 0 || height === 0) throw new Error('A picture without a size');
  // A picture of 2880 by 1440 gets 0.5 and becomes 1440 by 720. At 1 or more it is small enough,
  // and its original data is kept.
  const scale = LONGEST_SIDE / Math.max(width, height);
  if (scale >= 1) return { dataURL, mimeType: file.type, width, height };

  // The lower limit matters for very thin pictures: 5000 by 1 gives a height of 0.288, which would
  // round to 0.
  const canvas = new OffscreenCanvas(Math.max(1, Math.round(width * scale)), Math.max(1, Math.round(height * scale)));
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas to scale a picture on');
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  // Small for photographs, and keeps transparency.
  const scaled = await canvas.convertToBlob({ type: 'image/webp', quality: 0.9 });
  // The type is taken from the blob, because a browser that can't encode WebP falls back to PNG.
  return { dataURL: await readDataUrl(scaled), mimeType: scaled.type, width: canvas.width, height: canvas.height };
}

async function insertPicture(editor: Editor, file: File, center: Point) {
  const { dataURL, mimeType, ...size } = await readPicture(file);
  // Reading takes time, and the editor may have been closed meanwhile.
  if (editor.isClosed) return;
  const { board } = editor;
  // The view's size is in screen pixels and the element's in scene units. At zoom 2 a view 1000
  // wide allows 1000 * 0.3 = 300 units, which again cover 600 pixels.
  const share = VIEW_SHARE / board.state.zoom;
  const { width, height } = resize({
    ...size,
    desiredWidth: board.state.width * share,
    desiredHeight: board.state.height * share,
  });
  const id = createId();
  const record = { id, version: 1, isDeleted: false, updated: Date.now(), layer: 0, x: 0, y: 0, width, height };
  // The element and its file share one id, which must match the key under `files` below.
  const picture: ImageElement = { ...record, type: 'image', fileId: id, status: 'pending' };
  // Done after the waiting and not before, as a gesture or a text may have been started while the
  // file was read.
  editor.finishInput();
  insertElements(
    board,
    { elements: [picture], files: { [id]: { id, mimeType, dataURL, created: Date.now() } } },
    center,
  );
}

/** A file that is no picture shows an error, and the others are inserted all the same. */
export function insertPictures(editor: Editor, files: Iterable<File>, [x, y]: Point = editor.view.center): void {
  if (editor.board.state.isLoading) return;
  // Each picture is shifted so that none hides another: the third lies 48 to the right and 48
  // down. The files are read side by side, so a small one may be inserted before a larger one that
  // precedes it.
  for (const [index, file] of [...files].entries()) {
    insertPicture(editor, file, [x + index * CASCADE, y + index * CASCADE]).catch((error: unknown) =>
      editor.fail('errors.unreadablePicture', error),
    );
  }
}
