/** Whether somebody has tapped or typed since the app started. */
export const touch = { hasBegun: false };

export function followFirstTouch() {
  const begin = () => {
    touch.hasBegun = true;
  };
  for (const press of ['pointerdown', 'keydown']) window.addEventListener(press, begin, { once: true, capture: true });
}
