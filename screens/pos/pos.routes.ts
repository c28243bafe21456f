import type { Routes } from '@angular/router';
import { confirmLeaveGuard } from '#screens/shared/access/guards';

export const POS_ROUTES: Routes = [
  {
    path: 'pos',
    title: 'POS Billing',
    loadComponent: () => import('./workspace/pos-workspace-page').then((file) => file.PosWorkspacePage),
  },
  {
    path: 'sales',
    title: 'Sales History',
    loadComponent: () => import('./history/sales-history-page').then((file) => file.SalesHistoryPage),
  },
  {
    path: 'sales/:id',
    title: 'Sale Details',
    loadComponent: () => import('./history/sale-details-page').then((file) => file.SaleDetailsPage),
  },
];

/** Under "settings". */
export const POS_SETTINGS_ROUTES: Routes = [
  {
    path: 'pos',
    title: 'POS Settings',
    loadComponent: () => import('./settings/pos-settings-page').then((file) => file.PosSettingsPage),
  },
  {
    path: 'pos/shortcuts',
    title: 'POS Shortcuts',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./settings/pos-shortcuts-page').then((file) => file.PosShortcutsPage),
  },
];
