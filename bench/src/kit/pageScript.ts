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
  const [{ output }] = [result].flat() as { output: { code?: string }[] }[] as [{ output: { code?: string }[] }];
  const code = output[0]?.code ?? '';
  return `<!doctype html><title>${name}</title><body><script>${code.replaceAll('</script', '<\\/script')}</script>`;
}
