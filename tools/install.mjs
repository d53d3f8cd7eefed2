// Runs before anything is installed, so it uses only what Node brings.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { findChromium } from './chromium.mjs';

refuseOldNode();
installPackages();
if (process.argv.includes('--browser')) installBrowser();

/** On an older one the build fails with a syntax error in somebody else's code. */
function refuseOldNode() {
  const oldest = JSON.parse(readFileSync('package.json', 'utf8')).engines.node.replace('>=', '');
  if (process.versions.node.localeCompare(oldest, 'en', { numeric: true }) >= 0) return;
  console.error(`Node ${oldest} or newer is needed, and this is ${process.versions.node}.`);
  process.exit(1);
}

function installPackages() {
  const mark = 'node_modules/.installed';
  // Some packages are programs, which a copy of this folder takes along to a machine of another kind.
  const wanted = createHash('sha256')
    .update(readFileSync('package-lock.json') + process.platform + process.arch)
    .digest('hex');
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return;
  run('npm ci --include=dev --no-audit --no-fund --loglevel=error');
  writeFileSync(mark, wanted);
}

function installBrowser() {
  if (findChromium()) return;
  const canUseApt = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
  // What it recommends are 200 packages more, with a printer's services.
  const browser = '--no-install-recommends chromium-headless-shell fonts-liberation';
  const fromDebian = `apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq ${browser}`;
  run(
    // Ubuntu has no such package.
    canUseApt ? `(${fromDebian}) || npx playwright install --with-deps chromium` : 'npx playwright install chromium',
    'The tests need a browser, and none could be installed. Install Chromium, or name a browser like it with CHROMIUM.',
  );
}

/** What fails says why itself. */
function run(command, advice = '') {
  if (spawnSync(command, { shell: true, stdio: 'inherit' }).status === 0) return;
  console.error(advice);
  process.exit(1);
}
