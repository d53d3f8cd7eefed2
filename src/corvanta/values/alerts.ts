/** What residents read where their property has no text of its own. */
export const AlertMessagesEnum = {
  curfew_warning_header: 'Time to head home',
  curfew_warning_body_content: 'Curfew starts soon. See you at the front door.',
  curfew_warning_confirm_button_text: 'On my way',
  curfew_started_header: 'Curfew has started',
  curfew_started_body_content: 'Please sign in at the front desk as soon as you are back.',
  curfew_started_confirm_button_text: 'OK',
  late_notice_header: 'We are looking for you',
  late_notice_body_content: 'You have not signed in at the front desk yet. Call there if you need a hand.',
  late_notice_confirm_button_text: 'Got it',
  welfare_check_header: 'Are you all right?',
  welfare_check_body_content: 'We have not heard from you for a while. Please answer.',
  welfare_check_confirm_button_text: 'I am fine',
  welfare_check_request_assistance_button_text: 'I need help',
  cyclical_welfare_check_header: 'How are you feeling?',
  cyclical_welfare_check_content: 'It takes one tap. Call the front desk if you need a hand.',
} as const;

/**
 * `as const` keeps the three texts as literal types. Without it the array would be a plain
 * `string[]`, and the type derived from it below would accept any text.
 */
export const welfareAnswers = ['Good', 'Neutral', 'Poor'] as const;
/**
 * Indexing the tuple by `number` gives the union 'Good' | 'Neutral' | 'Poor'. An answer added to
 * the array joins the type by itself, so the values at run time and the type can't drift apart.
 */
export type WelfareAnswer = (typeof welfareAnswers)[number];

/** The `type` of a notification log. */
export const notificationTypes = {
  post: 'PostNotification',
  cyclicalWelfare: 'CyclicalwelfarenotificationShell',
  shoulderTap: 'ShoulderTap',
} as const;
