import '../core/late';
import './definitions';
