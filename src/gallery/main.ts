/*
 * Loads the models and entities, then shows the gallery in the page's body.
 */
import '../corvanta/model';
import '../entities';
import { Region } from '../lib/views';
import { Gallery } from './gallery';
import './gallery.css';

new Region(document.body).show(new Gallery({}));
