// What the client's page may run, in its own window and in a browser alike. It shows names and messages of strangers.

/**
 * The Content-Security-Policy for `html`: the files of its own origin run, and the scripts that are written into it, but
 * no markup that gets in later. Pictures, media, styles and connections are free, since the user names the servers.
 *
 * @param {string} html
 */
export function describePagePolicy(html) {
  const { createHash } = process.getBuiltinModule('node:crypto');
  const hashes = [...html.matchAll(/<script\b[^>]*>(.*?)<\/script>/gs)]
    // A browser reads every end of a line as a line feed before it takes the hash.
    .map(([, script = '']) => script.replaceAll(/\r\n?/g, '\n'))
    .filter(Boolean)
    .map((script) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`);
  return [
    ['script-src', "'self'", "'wasm-unsafe-eval'", ...hashes].join(' '),
    // Players of streams make their workers from text.
    "worker-src 'self' blob:",
    "object-src 'none'",
    "frame-src 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ');
}
