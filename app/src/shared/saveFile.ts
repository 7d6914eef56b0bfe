export type FileToSave = { body: BlobPart; type: string; fileName: string };

/** The browser reads the content only after the click, and doesn't tell when it has. */
const KEEP_CONTENT_MS = 60_000;

/** Hands a file to the browser, which puts it among the user's downloads. Nobody learns how that ends. */
export function saveFile({ body, type, fileName }: FileToSave): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(new Blob([body], { type }));
  link.download = fileName;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), KEEP_CONTENT_MS);
}
