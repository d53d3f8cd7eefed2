import { existsSync, readFileSync, renameSync } from 'node:fs';
import { resolve } from 'node:path';
import { getRequestListener } from '@hono/node-server';
import { createServerModuleRunner, defineConfig, normalizePath, type BuildEnvironmentOptions, type Plugin, type Rolldown } from 'vite';
import type { ModuleRunner } from 'vite/module-runner';
import type { Server } from './server/server';

/** Any sign stands for one that patterns read in their own way, such as the brackets of a folder "corvanta (1)". */
const data = `${normalizePath(resolve(process.env.DATA || 'data')).replace(/[^\w/:.-]/g, '?')}/**`;

/** On a slow line a request costs more than a few unused kilobytes. What none of these takes travels with those who use it. */
const scripts: Rolldown.CodeSplittingGroup[] = [
  // Without the entries themselves, each of which starts its own page, and without what only the app begins with.
  { name: 'start', tags: ['$initial'], test: id => !/\.html|src.(app|portal)\.ts|lib.offline|shell.start-|shell.*phone/.test(id) },
  // Whoever takes notifications needs it, and nothing of a screen.
  { name: 'address', test: /lib.views.address\.ts/ },
  {
    name: 'screen-parts',
    minShareCount: 2,
    test: /lit-html(?!.directives.(until|guard|keyed|style-map|private))|lib.files.addresses|lib.views.(feedback.busy|avatar|coming|composing|debounced|focus|collection-view|wake)\.ts|corvanta.(places|views.marks)/,
  },
  // The menu of the resident's home opens in it.
  { name: 'lightbox', test: /feedback.(lightbox|modal)\.ts/ },
  // What every screen may need next.
  {
    name: 'soon',
    test: /lib.data.(writing|laid-over|part-names)|entity.far-side|feedback.dialog|shell.(portal-page|phone.support-dialog)/,
  },
  // Signing in shows none.
  { name: 'icons', test: /corvanta.views.icons\.ts/ },
  { name: 'app-parts', minShareCount: 2, test: /corvanta.views.(streams|bars)/ },
  {
    name: 'desk-parts',
    minShareCount: 2,
    test: /lib.views.(tabs.tab|buttons|handlers|view-source|lists.(cells|row-view))|lib.text.search|corvanta.(scope|views.empty|values.curfew)\b/,
  },
  // Signing in takes no more than these. Every other form takes both.
  { name: 'input-parts', test: /lib.controls.(definition|text.(text-field|password)|choices.check-box)\.ts/ },
  { name: 'form-parts', test: /lib.controls.(choices.(combo-box|drop-down|tick)|form.form)\.ts/ },
  // An event's card takes all of these; what is published for code outside, only some.
  { name: 'bookings', test: /corvanta.(events.card.booking|bookings.(attendance|order|payment))\.ts/ },
  { name: 'dates', test: /lib.dates\.ts|events.card.wording/ },
  // Apart, what these take would be small scripts, of which a staff's page asked for dozens.
  { name: 'date-parts', test: /lib.controls.dates.(patterns|date-picker|time-picker)\.ts/ },
  { name: 'suggestions', test: /lib.controls.suggestions.(auto-complete|suggestion-list)\.ts/ },
  { name: 'file-parts', test: /lib.files.(content|download|images)\.ts|lit-html.directives.(guard|keyed)/ },
  { name: 'picture-parts', test: /lib.(files.picked|controls.files.file-input)\.ts|corvanta.posts.image-resize\.ts/ },
  { name: 'question-parts', test: /core.questions.(choices|snapshots)|lib.questions.registry|lib.traced/ },
  { name: 'member-fields', test: /lib.controls.groups.member-fields\.ts/ },
  { name: 'table-parts', test: /lib.views.(sortable.index|lists.(pager|sort-heading|table-view))\.ts/ },
  { name: 'administration', test: /lib.admin.(?!tiles|submissions)[\w-]+\.ts/ },
];

/** Slow machines are told how long each plug-in took, where nobody can act on it. */
const buildRemarks = { bundlerTimings: false };

export default defineConfig(({ isSsrBuild, mode }) => ({
  appType: 'custom',
  cacheDir: '.cache/vite',
  plugins: [developmentServer(), withoutScreens(), withoutRights(), ownIcons(), leanIcons(), leanEmoji(), packedApp()],
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  worker: { format: 'es', rolldownOptions: { checks: buildRemarks } },
  server: {
    host: process.env.HOST || undefined,
    port: Number(process.env.PORT || 3000),
    watch: { ignored: [data] },
    fs: { deny: [data, '.env', '.env.*', '**/.git/**'] },
  },
  build: isSsrBuild
    ? { target: 'node20', outDir: 'dist/server', copyPublicDir: false }
    : mode === 'app'
      ? forBrowsers('dist/app', ['app.html'])
      : forBrowsers('dist/client', ['portal.html', 'app.html', 'gallery.html']),
}));

function forBrowsers(outDir: string, pages: string[]): BuildEnvironmentOptions {
  const isExample = ({ moduleIds }: Rolldown.PreRenderedChunk) => moduleIds.some(id => /src.examples.(?!feature)/.test(id));
  return {
    target: 'es2023',
    outDir,
    license: { fileName: 'licenses.md' }, // Most packages may only be passed on with theirs.
    chunkSizeWarningLimit: 900, // The block editor is one script of 810 KB, which only the rule editor asks for.
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: pages,
      checks: buildRemarks,
      // Importing these does nothing. Elsewhere a package.json says so, with which the journeys could not import a folder.
      treeshake: { moduleSideEffects: [{ test: /src.(lib.(text|entity|data)|corvanta.values).*\.ts$/, sideEffects: false }] },
      output: {
        codeSplitting: { groups: scripts },
        // The first script names nearly all others, and what is random cannot be compressed.
        hashCharacters: 'hex',
        chunkFileNames: chunk => `assets/${isExample(chunk) ? 'examples-' : ''}[name]-[hash:7].js`,
        assetFileNames: 'assets/[name]-[hash:7][extname]',
      },
    },
  };
}

/** The app for a native shell. No server fills in its page, so its settings are the file that lies beside it. */
function packedApp(): Plugin {
  return {
    name: 'packed-app',
    enforce: 'post',
    apply: (_, { mode }) => mode === 'app',
    config: () => ({ base: './', publicDir: 'shell' }),
    transformIndexHtml: page => page.replace('<!--config-->', '<script src="./settings.js"></script>'),
    writeBundle: ({ dir }) => renameSync(`${dir}/app.html`, `${dir}/index.html`),
  };
}

/** One process on one port: what is no script or style is the server's, which starts anew when a module that it has read changes. */
function developmentServer(): Plugin {
  let runner: ModuleRunner;
  let isOutOfDate = true;

  return {
    name: 'development-server',
    hotUpdate({ modules }) {
      isOutOfDate ||= modules.some(({ file }) => file && runner.evaluatedModules.getModulesByFile(file));
    },
    configureServer(vite) {
      runner = createServerModuleRunner(vite.environments.ssr, { hmr: false });
      const page = (name: string) => (existsSync(name) ? vite.transformIndexHtml(`/${name}`, readFileSync(name, 'utf8')) : undefined);
      const host = String(vite.config.server.host || 'localhost');
      let running: Promise<Server> | undefined;

      async function current() {
        if (!isOutOfDate) return running!;
        isOutOfDate = false;
        running = stop().then(start);
        running.catch(startAgain);
        return running;
      }
      async function start(): Promise<Server> {
        runner.clearCache(); // A definition that is read again would meet itself in the old catalogue.
        const code = await runner.import('/server/start.ts');
        return code.start({ page }, host);
      }
      /** At the next request, and with no memory of files that were missing: they may have come since. */
      function startAgain() {
        vite.environments.ssr.moduleGraph.invalidateAll();
        isOutOfDate = true;
      }
      // A start that failed has been reported to its request, and has nothing to close.
      const stop = async () =>
        running?.then(
          server => server.close(),
          () => {},
        );

      const answer = getRequestListener(async (request, sockets) => (await current()).app.fetch(request, sockets), {
        errorHandler: problem => new Response(String(problem), { status: 500 }),
      });
      vite.httpServer?.once('listening', () => current().catch(({ stack }) => console.error(stack))).once('close', stop);
      vite.httpServer?.on('upgrade', (request, socket, head) => {
        const isVitesOwn = request.headers['sec-websocket-protocol']?.startsWith('vite-');
        if (!isVitesOwn)
          current().then(
            server => server.sockets.upgrade(request, socket, head),
            () => socket.destroy(),
          );
      });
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
      kind === 'dynamic-import' && importer?.startsWith(normalizePath(resolve('src'))) ? { id, external: true } : undefined,
  };
}

const inClientBuild: Plugin['apply'] = (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild;

/** Only the server reads who may do what with a record. */
function withoutRights(): Plugin {
  return {
    name: 'without-rights',
    enforce: 'pre',
    apply: inClientBuild,
    transform: {
      filter: { id: /src.\w+.entities.+\.ts$/ },
      handler: code => code.replace(/^  access: \{(.*\}|$[^]*?^  \}),.*$/m, ''),
    },
  };
}

/** Gives each module its own copy of an icon. Shared, an icon would cost a request, or ride in a script that every first screen loads. */
function ownIcons(): Plugin {
  return {
    name: 'own-icons',
    enforce: 'pre',
    apply: 'build',
    resolveId: {
      filter: { id: /^@tabler.*\?raw$/ },
      async handler(id, importer) {
        const found = await this.resolve(id, importer);
        return found && `${found.id}&for=${encodeURIComponent(importer ?? '').replaceAll('.', '_')}`;
      },
    },
  };
}

/** Half of an icon's text is white space, names that no style sheet or page asks for, and the empty square with which each begins. */
function leanIcons(): Plugin {
  return {
    name: 'lean-icons',
    enforce: 'pre',
    apply: inClientBuild, // The server sends some as pictures, which need all of it.
    load: {
      filter: { id: /@tabler.*\.svg\?raw/ },
      handler(id) {
        const svg = readFileSync(id.replace(/\?.*/, ''), 'utf8');
        const lean = svg
          .replace(/ icon-tabler[^"]*| xmlns="[^"]*"/g, '')
          .replace(/<path [^>]*M0 0h24v24H0z[^>]*>/, '')
          .replace(/\s+/g, ' ');
        return `export default ${JSON.stringify(lean)}`;
      },
    },
  };
}

/** The package's list has a megabyte of sprite positions and vendors' codes, of which the chat reads none. */
function leanEmoji(): Plugin {
  const kept = ['category', 'sort_order', 'short_name', 'unified', 'name'];
  return {
    name: 'lean-emoji',
    enforce: 'pre',
    load: {
      filter: { id: /emoji-datasource.emoji\.json\?raw$/ },
      handler: id => `export default ${JSON.stringify(JSON.stringify(JSON.parse(readFileSync(id.replace('?raw', ''), 'utf8')), kept))}`,
    },
  };
}
