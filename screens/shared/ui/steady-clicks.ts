const CLICKABLE = 'button, a, label';
const FIELDS = 'input, select, textarea';
const ROWS = 'tr, [role="option"], nz-option-item';
/** How far a hand moves the pointer, in pixels, while it presses and lets go. */
const STILL = 4;
/** How far along a line it goes to mark a text. A hurried click slips less far, but may slip down, which marks much. */
const MARKING = 16;

/**
 * The second click of a double click is for what the first one was on. Nothing else hears of it that has come up in its
 * place, such as the row under a list that has closed, or "Cancel" in a dialog that has opened.
 */
export function keepDoubleClicksTogether(): void {
  let earlier: Element | null = null;
  let latest: Element | null = null;
  const drop = (event: MouseEvent) => {
    if (event.detail > 1 && latest !== earlier) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  // A disabled button hears no other event of a press. It may be enabled by the next.
  window.addEventListener(
    'pointerdown',
    ({ target }) => {
      earlier = latest;
      latest = target instanceof Element ? target.closest(`${CLICKABLE}, ${FIELDS}, ${ROWS}`) : null;
    },
    { capture: true },
  );
  window.addEventListener('mousedown', drop, { capture: true });
  window.addEventListener('click', drop, { capture: true });
}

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
      const { target, detail, x } = event;
      const isDrag = press && detail > 0 && Math.abs(x - press.x) > MARKING;
      const isOnText = target instanceof Element && !target.closest(`${CLICKABLE}, ${FIELDS}`);
      // The text that a field holds selected does not count: a day may be clicked for it in the calendar.
      if (isDrag && isOnText && getSelection()?.isCollapsed === false) {
        event.stopPropagation();
      }
    },
    { capture: true },
  );
}

/** Not when it is gone, or a dialog has come up before it. */
function isInReach(control: HTMLElement): boolean {
  const { x, y, width, height } = control.getBoundingClientRect();
  return control.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}
