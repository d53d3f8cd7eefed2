import { isEmpty, isOn, momentOf, type Errors, type Row, type Rule } from '../../lib/entity';

/** Above 0 when this time is later than the other. Not a number, and so neither earlier nor later, when one is missing. */
const later = (value: unknown, other: unknown) => Number(momentOf(value)) - Number(momentOf(other));

export const startDateBeforeEndDate =
  (other: string): Rule =>
  (value, { values }) =>
    !(later(value, values[other]) < 0) && 'Start date must be before end date';

export const endDateBeforeStartDate =
  (other: string): Rule =>
  (value, { values }) =>
    !(later(value, values[other]) > 0) && 'End date must be after start date';

export const deadlineBeforeStartDate =
  (other: string): Rule =>
  (value, { values }) =>
    later(value, values[other]) > 0 && 'Deadline must be before end date';

export const publishDateBeforeRsvpDeadline =
  (other: string): Rule =>
  (value, { values }) =>
    isOn(values.schedule_publish) && later(value, values[other]) > 0 && 'Publish date must be before RSVP deadline';

export const customQuestionNotEmpty: Rule = (value, { values }) =>
  isOn(values.custom_question_required) && isEmpty(value) && 'Custom question must not be empty';

export const notBefore =
  (other: string, message: string): Rule =>
  (value, { values }) =>
    later(value, values[other]) < 0 && message;

export const largestFeatureImage = 102_400;

/** What stands in the way of showing the picture on a post, or on an event that is being published. */
export function featureImageProblem({ feature_image: id, _feature_image: held, delete_image }: Row) {
  if (isOn(delete_image)) return 'Feature Image is required.';
  if (id && !held) return; // It was judged when it was chosen.
  const size = Number((held?.attributes ?? held)?.size ?? 0);
  if (!size) return 'Feature Image is required.';
  return size > largestFeatureImage ? 'Upload failed. Image must be no more than 100kB in size.' : undefined;
}

/** What is checked beside an event's own rules while it is being published. */
export function needsPicture(values: Row): Errors | undefined {
  const problem = featureImageProblem(values);
  return problem ? { feature_image: problem } : undefined;
}

/** Publishing an event demands a picture: the next save must not take it away again. */
export const publishedEventKeepsPicture: Rule = (_, { values }) =>
  isOn(values.is_published) && isOn(values.delete_image) && featureImageProblem(values);

export const notFewerThanSold: Rule = (tickets, { values: { attendee_count: sold } }) =>
  !isEmpty(tickets) && Number(tickets) < Number(sold) && `${sold} tickets are taken already`;
