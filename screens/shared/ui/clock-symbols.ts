/**
 * The clock in a time field is a stop for Tab, where a time that is typed next is lost. So it is there for the mouse alone;
 * `forms.css` hides it.
 */
export function hideClocksWhileTyping(): void {
  const { classList } = document.documentElement;
  window.addEventListener('keydown', () => classList.add('om-typing'), { capture: true });
  window.addEventListener('mousemove', () => classList.remove('om-typing'), { capture: true });
}
