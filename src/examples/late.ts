import '../core/late';
import './definitions';
import './calendar/activity';
