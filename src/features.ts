import { Core } from './core/feature';
import { Corvanta } from './corvanta/feature';
import { Examples } from './examples/feature';
import { Form } from './form/feature';
import { Image } from './image/feature';

/** Of two features that know the same slug, the first one has it. */
export const features = [Core, Image, Form, Corvanta, Examples];
