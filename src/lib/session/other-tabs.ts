import { within } from '../data';
import { confirm, wouldLosePage } from '../views';

/** All tabs of the portal share one session: a logout in one takes away what was entered in the others. */
const openLine = () => new BroadcastChannel('VESKA.work');
const [question, answer] = ['Does anybody hold unsaved work?', 'Yes'];

/** In ms. A tab that the browser has put to sleep says nothing. */
const longestWait = 300;

/** From now on this tab says so when another one asks whether it holds unsaved work. */
export function answerOtherTabs() {
  const tabs = openLine();
  tabs.onmessage = ({ data }) => data === question && wouldLosePage() && tabs.postMessage(answer);
}

/** Whether the other tabs may be closed to this person. Where unsaved work would go with them, they are asked. */
export async function mayLeaveOtherTabs() {
  const tabs = openLine();
  const isWorkThere = new Promise<boolean>(resolve => {
    tabs.onmessage = ({ data }) => data === answer && resolve(true);
  });
  tabs.postMessage(question);
  const isLoss = await within(longestWait, isWorkThere);
  tabs.close();
  return !isLoss || confirm(loss, { title: 'Unsaved Changes', warning: true });
}

const loss = 'What you have entered in another tab has not been saved yet, and will be lost.\n\nLog out anyway?';
