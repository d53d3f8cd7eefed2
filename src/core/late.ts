// Core's second script: the late definitions, and below them the classes of those records that have behaviour of their own.
import './records';
import './late-definitions';
import './records/lists';
import './records/logic';
import './records/payment';
import './records/questions';
