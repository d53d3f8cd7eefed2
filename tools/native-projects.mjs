// Capacitor runs this after each sync. It gives a native project what the app needs of it, and changes nothing the second time.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

const prepare = { android: prepareAndroid };
prepare[process.env.CAPACITOR_PLATFORM_NAME]?.();

function prepareAndroid() {
  if (existsSync('android/app/google-services.json')) return;
  // Without that file the plug-in ends the app as soon as it registers. Where there is no plug-in, the app goes on without notifications.
  edit('android/app/src/main/assets/capacitor.plugins.json', text =>
    JSON.stringify(JSON.parse(text).filter(({ pkg }) => pkg !== '@capacitor/push-notifications')),
  );
  console.warn('There is no android/app/google-services.json, so the Android app will receive no notifications.');
}

function edit(file, change) {
  const text = readFileSync(file, 'utf8');
  const changed = change(text);
  if (changed !== text) writeFileSync(file, changed);
}
