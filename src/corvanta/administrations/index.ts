// Under the names of their records.
export const CheckInForm = () => import('./check-in-form');
export const Event = () => import('./event');
export const Post = () => import('./post');
export const Student = () => import('./student');
export const Team = () => import('./team');
