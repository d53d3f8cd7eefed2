export { TimelineItemView } from './timeline-view';
