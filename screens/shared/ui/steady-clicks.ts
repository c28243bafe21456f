const CLICKABLE = 'button, a, label';
/** How far a hand moves the pointer, in pixels, while it presses and lets go. */
const STILL = 4;

/**
 * A field that is left may show or drop a message, which moves what stands below it. A button there has then gone from
 * under the pointer before the mouse button comes up, and the browser clicks nothing. So what was pressed is clicked.
 */
export function clickWhatWasPressed(): void {
  let press: MouseEvent | undefined;
  let pressed: HTMLElement | null = null;

  window.addEventListener(
    'mousedown',
    (event) => {
      press = event;
      pressed = event.button === 0 && event.target instanceof Element ? event.target.closest(CLICKABLE) : null;
    },
    { capture: true },
  );
  window.addEventListener(
    'mouseup',
    (release) => {
      const isStill = press && Math.hypot(release.x - press.x, release.y - press.y) <= STILL;
      if (
        pressed &&
        isStill &&
        release.target instanceof Node &&
        !pressed.contains(release.target) &&
        isInReach(pressed)
      ) {
        pressed.click();
      }
      pressed = null;
    },
    { capture: true },
  );
}

/** Not when it is gone, or a dialog has come up before it. */
function isInReach(control: HTMLElement): boolean {
  const { x, y, width, height } = control.getBoundingClientRect();
  return control.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
