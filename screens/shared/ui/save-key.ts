import { latinKey } from './latin-key';
import { saveKeyMaySave } from './refuse-saving';
import { listenToWindowKeys } from './window-keys';

/** Ctrl+S or Cmd+S, for as long as the calling component lives. */
export function onSaveKey(save: () => void): void {
  listenToWindowKeys((event) => {
    if ((event.ctrlKey || event.metaKey) && latinKey(event).toLowerCase() === 's') {
      event.preventDefault();
      leaveField();
      if (saveKeyMaySave()) {
        save();
      }
    }
  });
}

/** A typed date counts once its field is left. */
function leaveField(): void {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement) {
    field.blur();
    field.focus();
  }
}
