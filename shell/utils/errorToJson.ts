/** An error as JSON text, for the log. On its own `JSON.stringify` writes "{}", since an error's fields are hidden. */
export function errorToJson(error: unknown): string {
  if (!(error instanceof Error)) return JSON.stringify(error) ?? String(error);
  const { name, message } = error;
  return JSON.stringify({ name, message, code: 'code' in error ? error.code : undefined });
}
