const CLICKABLE = 'button, a, label';
const FIELDS = 'input, select, textarea';
/** How far a hand moves the pointer, in pixels, while it presses and lets go. */
const STILL = 4;
/** In characters. A hurried click on a row marks one or two, which nobody copies. */
const SHORTEST_MARK = 3;

/**
 * A field that is left may show or drop a message, which moves what stands below it. A button there has then gone from
 * under the pointer before the mouse button comes up, and the browser clicks nothing. So what was pressed is clicked.
 * Whoever marks a text in a row, such as a bill number to copy, has not clicked the row.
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
  // On the body, where an open list, too, hears that the click was beside it.
  document.body.addEventListener(
    'click',
    (event) => {
      const { target, detail, x, y } = event;
      const isDrag = press && detail > 0 && Math.hypot(x - press.x, y - press.y) > STILL;
      const isOnText = target instanceof Element && !target.closest(`${CLICKABLE}, ${FIELDS}`);
      if (isDrag && isOnText && hasMarkedText()) {
        event.stopPropagation();
      }
    },
    { capture: true },
  );
}

/** The text that a field holds selected does not count: a day may be clicked for it in the calendar. */
function hasMarkedText(): boolean {
  const selection = getSelection();
  return selection?.isCollapsed === false && selection.toString().length >= SHORTEST_MARK;
}

/** Not when it is gone, or a dialog has come up before it. */
function isInReach(control: HTMLElement): boolean {
  const { x, y, width, height } = control.getBoundingClientRect();
  return control.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
