export { brandingAndLinks, SettingsView, showPanesInScope, allPanes } from './settings-view';
export { loadSettings } from './settings';
