import { spawn } from 'node:child_process';
import { existsSync, readFileSync, rmSync } from 'node:fs';

const reports = '.cache/reports';

/** A step without a report counts as one check. */
const steps = {
  types: { command: 'npm run --silent types' },
  lint: { command: 'npm run --silent lint' },
  format: { command: 'npm run --silent format -- --check' },
  build: { command: 'npm run --silent build' },
  tests: {
    command: `npx vitest run --reporter=default --reporter=json --outputFile.json=${reports}/tests.json`,
    count: report => ({ passed: report.numPassedTests, failed: report.numFailedTests }),
  },
  journeys: {
    command: 'npx playwright test',
    count: ({ stats }) => ({ passed: stats.expected, failed: stats.unexpected + stats.flaky }),
  },
};

rmSync(reports, { recursive: true, force: true });
const total = { passed: 0, failed: 0 };

await Promise.all([run('types'), run('lint'), run('format'), run('tests'), run('build').then(isBuilt => isBuilt && run('journeys'))]);

console.log(`\n${total.passed} passed, ${total.failed} failed`);
process.exitCode = total.failed ? 1 : 0;

async function run(name) {
  const started = Date.now();
  const { output, hasPassed } = await outputOf(steps[name].command);
  const { passed, failed } = countOf(name) ?? { passed: Number(hasPassed), failed: 0 };
  total.passed += passed;
  // A runner may fail without a failed test: a file that does not load, an error nobody caught.
  total.failed += hasPassed ? failed : Math.max(failed, 1);
  console.log(`\n── ${name}: ${hasPassed ? 'ok' : 'FAILED'} in ${Math.round((Date.now() - started) / 1000)} s\n${output}`.trimEnd());
  return hasPassed;
}

function countOf(name) {
  const file = `${reports}/${name}.json`;
  return existsSync(file) ? steps[name].count(JSON.parse(readFileSync(file, 'utf8'))) : undefined;
}

/** Held back until the end, so that steps running side by side do not talk over each other. */
function outputOf(command) {
  const child = spawn(command, { shell: true, stdio: ['ignore', 'pipe', 'pipe'] });
  let output = '';
  for (const stream of [child.stdout, child.stderr])
    stream.setEncoding('utf8').on('data', text => {
      output += text;
    });
  return new Promise(done => child.on('close', code => done({ output, hasPassed: code === 0 })));
}
