import './styles/index.css';
import { features } from './features';
import { startPortal } from './lib/shell';

void startPortal(features);
