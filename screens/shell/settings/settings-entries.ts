import { inject } from '@angular/core';
import type { RedirectFunction } from '@angular/router';
import { AccessService } from '#screens/shared/access/access-service';
import { routeAccessMap } from '#screens/shared/access/route-access-map';

interface SettingsEntry {
  label: string;
  /** Searched, never shown. */
  description: string;
  icon: string;
  route: string;
  enabled: boolean;
}

const SETTINGS_ENTRIES: readonly SettingsEntry[] = [
  {
    label: 'Shop Profile',
    description: 'Business identity and contact information',
    icon: 'building',
    route: '/settings/shop-profile',
    enabled: true,
  },
  {
    label: 'Printing & Documents',
    description: 'Templates, design, calibration and printers',
    icon: 'printer',
    route: '/settings/printing/printers',
    enabled: true,
  },
  {
    label: 'Barcode',
    description: 'Barcode format and label defaults',
    icon: 'upc',
    route: '/settings/barcode',
    enabled: false,
  },
  {
    label: 'POS Settings',
    description: 'Cash collection and close-shift visibility',
    icon: 'receipt',
    route: '/settings/pos',
    enabled: true,
  },
  {
    label: 'AI Settings',
    description: 'OpenAI connection and AI-assisted purchase settings',
    icon: 'stars',
    route: '/settings/ai',
    enabled: true,
  },
  {
    label: 'Inventory',
    description: 'Stock and valuation preferences',
    icon: 'box',
    route: '/settings/inventory',
    enabled: false,
  },
  {
    label: 'Roles & Permissions',
    description: 'Role access by module, screen and feature',
    icon: 'person-gear',
    route: '/settings/users-roles',
    enabled: true,
  },
  {
    label: 'Cloud & Sync',
    description: 'Cloud connection, sync queue and shop data synchronization',
    icon: 'cloud',
    route: '/settings/cloud-sync',
    enabled: true,
  },
  {
    label: 'Local Database',
    description: 'SQLite location, backup, restore and local data recovery',
    icon: 'database',
    route: '/settings/database',
    enabled: true,
  },
  {
    label: 'About Ormida',
    description: 'Application and database version details',
    icon: 'info-circle',
    route: '/settings/about',
    enabled: false,
  },
];

/** The entries that the active role sees and the search text finds. One that the role may not use is not enabled. */
export function listedSettingsEntries(access: AccessService, searchText: string): SettingsEntry[] {
  const search = searchText.trim().toLowerCase();
  return SETTINGS_ENTRIES.flatMap((entry) => {
    const permissionId = routeAccessMap(entry.route)?.screen;
    const mode = permissionId && access.effectivePermission(permissionId, 'SETTINGS');
    const found = [entry.label, entry.description].some((text) => text.toLowerCase().includes(search));
    return found && mode !== 'HIDE' ? [{ ...entry, enabled: entry.enabled && mode !== 'DISABLE' }] : [];
  });
}

export function firstSettingsRoute(access: AccessService): string {
  return SETTINGS_ENTRIES.find(({ enabled, route }) => enabled && access.canOpen(route))?.route ?? '/access-denied';
}

/** A guard would navigate a second time, and so ask twice whether to leave unsaved work. */
export const firstSettingsPage: RedirectFunction = () => {
  const access = inject(AccessService);
  // In a window that was opened at this address, the guards of the page have yet to load the role.
  return access.store() ? firstSettingsRoute(access) : '/settings/shop-profile';
};
