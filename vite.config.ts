import { existsSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { getRequestListener } from '@hono/node-server';
import { defineConfig, type Plugin } from 'vite';
import type { Server } from './server/server';

const data = `${resolve(process.env.DATA || 'data')}/**`;

export default defineConfig(({ isSsrBuild }) => ({
  appType: 'custom',
  cacheDir: '.cache/vite',
  plugins: [developmentServer(), withoutScreens()],
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  worker: { format: 'es' },
  server: {
    port: Number(process.env.PORT || 3000),
    watch: { ignored: [data] },
    fs: { deny: [data, '.env', '.env.*', '**/.git/**'] },
  },
  build: isSsrBuild
    ? { target: 'node20', outDir: 'dist/server', copyPublicDir: false }
    : {
      target: 'es2023',
      outDir: 'dist/client',
      rolldownOptions: { input: ['portal.html', 'app.html', 'gallery.html'].filter(page => existsSync(page)) },
    },
}));

/** One process on one port: what is no script or style is the server's, which starts anew when its code or a definition changes. */
function developmentServer(): Plugin {
  return {
    name: 'development-server',
    configureServer(vite) {
      const page = (name: string) => existsSync(name) ? vite.transformIndexHtml(`/${name}`, readFileSync(name, 'utf8')) : undefined;
      const host = String(vite.config.server.host || 'localhost');
      let running: { code: unknown; server: Promise<Server> } | undefined;

      async function current() {
        const code = await vite.ssrLoadModule('/server/start.ts');
        if (code !== running?.code) running = { code, server: stop().then(() => code.start({ page }, host)) };
        return running.server;
      }
      // A start that failed has been reported to its request, and has nothing to close.
      const stop = async () => running?.server.then(server => server.close(), () => {});

      const answer = getRequestListener(async (request, sockets) => (await current()).app.fetch(request, sockets), {
        errorHandler: problem => new Response(String(problem), { status: 500 }),
      });
      vite.httpServer?.once('listening', () => current().catch(console.error)).once('close', stop);
      return () => void vite.middlewares.use((request, response) => void answer(request, response));
    },
  };
}

/** The server reads the definitions of tiles and never asks for what they load on demand. */
function withoutScreens(): Plugin {
  return {
    name: 'without-screens',
    enforce: 'pre',
    apply: (_, { isSsrBuild }) => Boolean(isSsrBuild),
    resolveId: (id, importer, { kind }) =>
      kind === 'dynamic-import' && importer?.startsWith(resolve('src')) ? { id, external: true } : undefined,
  };
}
