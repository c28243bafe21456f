import { requireGroup } from '#screens/shared/clients/desktop-bridge';

/** The template store of this computer. */
export function templateStorage() {
  return requireGroup('templates', 'Template storage is available only in Ormida Desktop.');
}
