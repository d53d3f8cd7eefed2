// Capacitor runs this after each sync. It gives a native project what the app needs of it, and changes nothing the second time.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';

/** iOS shows the reason when it asks for a permission, and ends an app that has none. */
const reasons = {
  NSCameraUsageDescription: 'Take a photo for your profile, a message or a form.',
  NSMicrophoneUsageDescription: 'Record the sound of a video for a message or a form.',
  NSPhotoLibraryUsageDescription: 'Choose a photo for your profile, a message or a form.',
  NSPhotoLibraryAddUsageDescription: 'Keep a picture from the app among your photos.',
};

/** Only the app's delegate is told which token the phone has, or why it has none. The plug-in waits for these notes. */
const pushToken = `
    func application(_ application: UIApplication, didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data) {
        NotificationCenter.default.post(name: .capacitorDidRegisterForRemoteNotifications, object: deviceToken)
    }

    func application(_ application: UIApplication, didFailToRegisterForRemoteNotificationsWithError error: Error) {
        NotificationCenter.default.post(name: .capacitorDidFailToRegisterForRemoteNotifications, object: error)
    }
`;

/** The plug-in for local notifications asks for it, to ring at a set time. Here it only shows on iPhones what has just arrived. */
const noAlarms = `
    <uses-permission xmlns:tools="http://schemas.android.com/tools"
        android:name="android.permission.SCHEDULE_EXACT_ALARM" tools:node="remove" />
`;

/** The App Store takes no app without it: the files plug-in reads when a file was changed. */
const privacyManifest = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
<plist version="1.0">
<dict>
	<key>NSPrivacyAccessedAPITypes</key>
	<array>
		<dict>
			<key>NSPrivacyAccessedAPIType</key>
			<string>NSPrivacyAccessedAPICategoryFileTimestamp</string>
			<key>NSPrivacyAccessedAPITypeReasons</key>
			<array>
				<string>C617.1</string>
			</array>
		</dict>
	</array>
</dict>
</plist>
`;

const prepare = { android: prepareAndroid, ios: prepareIos };
prepare[process.env.CAPACITOR_PLATFORM_NAME]?.();

function prepareAndroid() {
  edit('android/variables.gradle', text => text.replace('minSdkVersion = 24', 'minSdkVersion = 26'));
  // An older web view leaves the ground of the system's bars to the theme. Their signs are dark, as the app's own bars are light.
  edit('android/app/src/main/res/values/styles.xml', text => text.replace('AppCompat.DayNight', 'AppCompat.Light'));
  // Or the phone would copy the app's data to the cloud, with the tokens of whoever is signed in.
  edit('android/app/src/main/AndroidManifest.xml', text => text.replace('allowBackup="true"', 'allowBackup="false"'));
  edit('android/app/src/main/AndroidManifest.xml', text => (text.includes('EXACT_ALARM') ? text : insert(noAlarms, '</manifest>', text)));
  if (existsSync('android/app/google-services.json')) return;
  // Without that file the plug-in ends the app as soon as it registers. Where there is no plug-in, the app goes on without notifications.
  edit('android/app/src/main/assets/capacitor.plugins.json', text =>
    JSON.stringify(JSON.parse(text).filter(({ pkg }) => pkg !== '@capacitor/push-notifications')),
  );
  console.warn('There is no android/app/google-services.json, so the Android app will receive no notifications.');
}

function prepareIos() {
  edit('ios/App/App/Info.plist', plist => {
    const missing = Object.entries(reasons).filter(([key]) => !plist.includes(key));
    return insert(missing.map(([key, reason]) => `\t<key>${key}</key>\n\t<string>${reason}</string>\n`).join(''), '</dict>', plist);
  });
  edit('ios/App/App/AppDelegate.swift', code => (code.includes('RemoteNotifications') ? code : insert(pushToken, '}', code)));
  const manifest = 'PrivacyInfo.xcprivacy';
  if (!existsSync(`ios/App/App/${manifest}`)) writeFileSync(`ios/App/App/${manifest}`, privacyManifest);
  // The project names each file in four lines, by two ids. Here they follow those of another file.
  const alike = line => line + line.replaceAll('config.xml', manifest).replaceAll('2FAD976', '2FAD977');
  edit('ios/App/App.xcodeproj/project.pbxproj', project => {
    const whole = project.includes(manifest) ? project : project.replace(/^.*\bconfig\.xml\b.*\n/gm, alike);
    // Only that of the app: from the project's own, Capacitor writes a package that knows none above 17.
    return whole.replace(/(INFOPLIST_FILE.*\s+IPHONEOS_DEPLOYMENT_TARGET = )15\.0/g, '$118.0');
  });
}

function edit(file, change) {
  const text = readFileSync(file, 'utf8');
  const changed = change(text);
  if (changed !== text) writeFileSync(file, changed);
}

/** Puts a part before the last mark of a text. */
function insert(part, mark, text) {
  const end = text.lastIndexOf(mark);
  return text.slice(0, end) + part + text.slice(end);
}
