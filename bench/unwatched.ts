import { spawn } from 'node:child_process';
import { on, once } from 'node:events';
import { rmSync } from 'node:fs';
import { chromium } from '@playwright/test';
import WebSocket from 'ws';
import { Site } from '../e2e/fixtures';
import { launchOptions } from '../tools/chromium.mjs';

/**
 * A page whose traffic nobody watches, as a person has it. Playwright has the browser copy every response for it,
 * which for one of megabytes takes as long as all of our own work.
 */
export async function unwatchedPage() {
  const { browser, folder, port } = await startBrowser();
  const targets: { type: string; webSocketDebuggerUrl: string }[] = await (await fetch(`http://127.0.0.1:${port}/json`)).json();
  const socket = new WebSocket(targets.find(({ type }) => type === 'page')!.webSocketDebuggerUrl);
  await once(socket, 'open');
  let sent = 0;

  /** Resolves with the command's result or, where one is named, with the event that follows it. */
  async function send(method: string, params = {}, event?: string) {
    const [id, messages] = [++sent, on(socket, 'message')];
    socket.send(JSON.stringify({ id, method, params }));
    for await (const [text] of messages) {
      const message = JSON.parse(String(text));
      if (event ? message.method === event : message.id === id) return message.result;
    }
  }

  await send('Page.enable');
  return {
    addInitScript: (source: string) => send('Page.addScriptToEvaluateOnNewDocument', { source }),
    goto: (url: string) => send('Page.navigate', { url }, 'Page.loadEventFired'),
    evaluate: async (expression: string) =>
      (await send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true })).result.value,
    async close() {
      // A signal would end only the script with which some systems start the browser.
      socket.send(JSON.stringify({ id: ++sent, method: 'Browser.close' }));
      await once(browser, 'exit');
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

async function startBrowser() {
  const { executablePath = chromium.executablePath(), args } = launchOptions();
  const folder = Site.emptyFolder();
  const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const own = ['--headless', '--window-size=1440,900', '--remote-debugging-port=0', `--user-data-dir=${folder}`, 'about:blank'];
  const browser = spawn(executablePath, [...args, ...asRoot, ...own]);
  const port = await new Promise<string>((resolve, reject) => {
    browser.stderr.on('data', text => /(?<=ws:\/\/127\.0\.0\.1:)\d+/.exec(text)?.forEach(found => resolve(found)));
    browser.on('close', () => reject(new Error('The browser did not start')));
  });
  return { browser, folder, port };
}
