import './styles/index.css';
import { features } from './features';
import { workOffline } from './lib/offline';
import { startApp } from './lib/shell/start-app';

workOffline();
void startApp(features);
