import type { Routes } from '@angular/router';

export const POS_ROUTES: Routes = [
  {
    path: 'pos',
    title: 'POS Billing',
    children: [],
  },
  {
    path: 'sales',
    title: 'Sales History',
    children: [],
  },
  {
    path: 'sales/:id',
    title: 'Sale Details',
    children: [],
  },
];

/** Under "settings". */
export const POS_SETTINGS_ROUTES: Routes = [
  {
    path: 'pos',
    title: 'POS Settings',
    children: [],
  },
  {
    path: 'pos/shortcuts',
    title: 'POS Shortcuts',
    children: [],
  },
];
