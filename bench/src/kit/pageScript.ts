/*
 * Bundles one module in memory and writes its code and styles straight into a single HTML text, so
 * the page needs no further requests for them.
 */
import { join } from 'node:path';

import { build } from 'vite';

/** A page whose only content is one of our modules, `src/pages/NAME`, built as for the client. */
export async function buildScriptPage(name: string): Promise<string> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    root: join(process.cwd(), 'bench'),
    define: { 'process.env.NODE_ENV': '"production"' },
    resolve: { dedupe: ['mobx', 'mobx-state-tree', 'react', 'react-dom'] },
    build: {
      write: false,
      target: 'chrome120',
      lib: { entry: `src/pages/${name}`, formats: ['iife'], name: 'page' },
    },
  });
  type Output = { fileName: string; code?: string; source?: string }[];
  // Vite gives an array or a single result, depending on the build; `flat` makes both a list.
  const [{ output }] = [result].flat() as { output: Output }[] as [{ output: Output }];
  const code = output[0]?.code ?? '';
  const styles = output.find(({ fileName }) => fileName.endsWith('.css'))?.source ?? '';
  // A literal closing tag inside the code would end the script element early. In a JavaScript
  // string the added backslash changes nothing.
  return `<!doctype html><title>${name}</title><style>${styles}</style>
<body><script>${code.replaceAll('</script', '<\\/script')}</script>`;
}
