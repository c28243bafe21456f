import { listenToWindowKeys } from '#screens/shared/ui/window-keys';

/** Ctrl+S or Cmd+S, for as long as the calling component lives. */
export function onSaveKey(save: () => void): void {
  listenToWindowKeys((event) => {
    if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 's') {
      event.preventDefault();
      save();
    }
  });
}
