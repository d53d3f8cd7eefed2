import '../corvanta/model';
import '../entities';
import { Region } from '../lib/views';
import { FamilyPage } from './family-page';
import { Gallery } from './gallery';
import './gallery.css';

// At phone width the gallery shows itself in a frame, so that the window is really as narrow as a phone's.
const framed = new URLSearchParams(location.search).get('framed');
new Region(document.body).show(framed ? new FamilyPage({ family: framed }) : new Gallery({}));
