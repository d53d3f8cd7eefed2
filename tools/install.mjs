// Runs before anything is installed, so it uses only what Node brings.
import { execSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { findChromium } from './chromium.mjs';

installPackages();
if (process.argv.includes('--browser')) installBrowser();

function installPackages() {
  const mark = 'node_modules/.installed';
  const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return;
  run('npm ci --include=dev --no-audit --no-fund --loglevel=error');
  writeFileSync(mark, wanted);
}

function installBrowser() {
  if (findChromium()) return;
  const canUseDebian = process.getuid?.() === 0 && existsSync('/usr/bin/apt-get');
  run(
    canUseDebian
      ? 'apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq chromium-headless-shell'
      : 'npx playwright install chromium',
  );
}

function run(command) {
  execSync(command, { stdio: 'inherit' });
}
