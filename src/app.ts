import './styles/index.css';
import { features } from './features';
import { startApp } from './lib/shell';

void startApp(features);
