/*
 * Runs the script for native projects as a process of its own on small samples of the files it
 * edits, and checks the texts it leaves. Each test fills a fresh temporary folder from one table,
 * syncs it for a platform and gets the table's files back as texts by path. Where a test syncs
 * twice and expects equal texts, it shows that no edit is made a second time.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';

const plugins = 'android/app/src/main/assets/capacitor.plugins.json';
const android = 'android/variables.gradle';
const manifest = 'android/app/src/main/AndroidManifest.xml';
const styles = 'android/app/src/main/res/values/styles.xml';
const plist = 'ios/App/App/Info.plist';
const delegate = 'ios/App/App/AppDelegate.swift';
const project = 'ios/App/App.xcodeproj/project.pbxproj';

/** What Capacitor makes, shortened. */
const made = {
  [plugins]: '[{ "pkg": "@capacitor/app" }, { "pkg": "@capacitor/push-notifications" }]',
  [android]: 'ext {\n    minSdkVersion = 24\n}\n',
  [manifest]: '<manifest>\n    <application android:allowBackup="true" />\n</manifest>\n',
  [styles]: '<style name="AppTheme.NoActionBar" parent="Theme.AppCompat.DayNight.NoActionBar">\n',
  [plist]: '<plist>\n<dict>\n\t<key>NSCameraUsageDescription</key>\n\t<string>Our own words</string>\n</dict>\n</plist>\n',
  [delegate]: 'class AppDelegate {\n    func scene() {\n    }\n}\n',
  [project]: `
    2FAD9763203C /* config.xml in Resources */ = {isa = PBXBuildFile; fileRef = 2FAD9762203C /* config.xml */; };
    2FAD9762203C /* config.xml */ = {isa = PBXFileReference; path = config.xml; };
    IPHONEOS_DEPLOYMENT_TARGET = 15.0;
    INFOPLIST_FILE = App/Info.plist;
    IPHONEOS_DEPLOYMENT_TARGET = 15.0;
`,
};

function nativeProjects() {
  const folder = mkdtempSync(join(tmpdir(), 'projects-'));
  // Vitest accepts this only while a test runs, so the folder has to be made inside a test.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const write = (file: string, text: string) => {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), text);
  };
  for (const [file, text] of Object.entries(made)) write(file, text);
  return {
    write,
    // The script's own path is resolved from where the tests were started, while its relative
    // paths count from the temporary folder. If it exits with an error, this throws and the test
    // fails.
    sync(platform: string) {
      const env = { ...process.env, CAPACITOR_PLATFORM_NAME: platform };
      execFileSync('node', [resolve('tools/native-projects.mjs')], { cwd: folder, env, stdio: 'pipe' });
      // Only files named in the table come back, so the privacy manifest that the script writes is
      // not compared.
      return Object.fromEntries(Object.keys(made).map(file => [file, readFileSync(join(folder, file), 'utf8')]));
    },
  };
}

test('an Android app has the push plug-in only with the file that it needs', () => {
  const { write, sync } = nativeProjects();
  expect(sync('android')[plugins]).toBe('[{"pkg":"@capacitor/app"}]');
  write('android/app/google-services.json', '{}');
  // The first sync took the plug-in off the list and no sync puts it back, so the list is restored
  // first.
  write(plugins, made[plugins]!);
  expect(sync('android')[plugins]).toBe(made[plugins]);
});

test('an iPhone app says once why it asks for each permission, in the words that were there before', () => {
  const { sync } = nativeProjects();
  const synced = sync('ios');
  // The lookahead skips a permission with an empty reason. From NSCameraUsageDescription the group
  // takes Camera.
  const reasons = synced[plist]!.matchAll(/<key>NS(\w+)UsageDescription<\/key>\n\t<string>(?=.)/g);
  expect([...reasons].map(([, about]) => about)).toEqual(['Camera', 'Microphone', 'PhotoLibrary', 'PhotoLibraryAdd']);
  // The sample has its own camera text, so three reasons are added, before the last closing dict.
  expect(synced[plist]).toMatch(/Our own words[^]*<\/string>\n<\/dict>\n<\/plist>\n$/);
  expect(sync('ios')).toEqual(synced);
});

test('an iPhone app hands its push token on', () => {
  const { sync } = nativeProjects();
  const synced = sync('ios');
  expect(synced[delegate]).toMatch(/func scene[^]*\.capacitorDidRegister[^]*\.capacitorDidFailToRegister[^]*\n    \}\n\}\n$/);
  expect(sync('ios')).toEqual(synced);
});

test('an iPhone app takes its privacy manifest along', () => {
  const { sync } = nativeProjects();
  const synced = sync('ios');
  // The new ids come from those of config.xml: 2FAD9763203C becomes 2FAD9773203C, and the
  // reference to 2FAD9762203C follows to 2FAD9772203C.
  expect(synced[project]!.split('\n').filter(line => line.includes('PrivacyInfo'))).toEqual([
    '    2FAD9773203C /* PrivacyInfo.xcprivacy in Resources */ = {isa = PBXBuildFile; fileRef = 2FAD9772203C /* PrivacyInfo.xcprivacy */; };',
    '    2FAD9772203C /* PrivacyInfo.xcprivacy */ = {isa = PBXFileReference; path = PrivacyInfo.xcprivacy; };',
  ]);
  expect(sync('ios')).toEqual(synced);
});

test('the stores offer the app only to phones that can show it', () => {
  const { sync } = nativeProjects();
  expect(sync('android')[android]).toContain('minSdkVersion = 26');
  // The target before INFOPLIST_FILE is the project's own and stays at 15.0; only the one after it
  // rises.
  expect(sync('ios')[project]).toMatch(/TARGET = 15\.0;\s+INFOPLIST.*\s+IPHONEOS_DEPLOYMENT_TARGET = 18\.0;/);
});

test('the clock can be read above the light app, also on a phone that is set to dark', () => {
  expect(nativeProjects().sync('android')[styles]).toContain('Theme.AppCompat.Light.NoActionBar');
});

test('Android takes no copy of what the app stores, and is asked for no alarms', () => {
  const { sync } = nativeProjects();
  const synced = sync('android');
  expect(synced[manifest]).toMatch(/allowBackup="false" \/>[^]*\.SCHEDULE_EXACT_ALARM" tools:node="remove" \/>\n<\/manifest>\n$/);
  expect(sync('android')).toEqual(synced);
});
