import type { Route, Routes } from '@angular/router';
import { ADMIN_ROUTES, ADMIN_SETTINGS_ROUTES, SIGN_IN_ROUTES } from '#screens/admin/admin.routes';
import { CATALOGUE_ROUTES } from '#screens/catalogue/catalogue.routes';
import { INVENTORY_ROUTES } from '#screens/inventory/inventory.routes';
import { POS_ROUTES, POS_SETTINGS_ROUTES } from '#screens/pos/pos.routes';
import { PRINTING_SETTINGS_ROUTES } from '#screens/printing/printing.routes';
import { PURCHASE_ROUTES } from '#screens/purchases/purchases.routes';
import {
  employeeSessionGuard,
  inOrder,
  installationModeGuard,
  lockGuard,
  openDialogGuard,
  routeAccessGuard,
} from '#screens/shared/access/guards';
import { AppShell } from './frame/app-shell';
import { firstSettingsPage } from './settings/settings-entries';

function placeholder(path: string, title: string, icon: string, description: string): Route {
  return {
    path,
    title,
    data: { title, description, icon, layoutMode: 'STANDARD' },
    loadComponent: () => import('./pages/placeholder-page').then((file) => file.PlaceholderPage),
  };
}

export const appRoutes: Routes = [
  ...SIGN_IN_ROUTES,
  {
    path: '',
    component: AppShell,
    canActivateChild: [
      inOrder(lockGuard, openDialogGuard, employeeSessionGuard, installationModeGuard, routeAccessGuard),
    ],
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'dashboard' },
      {
        path: 'access-denied',
        title: 'Access Restricted',
        loadComponent: () => import('./pages/access-denied-page').then((file) => file.AccessDeniedPage),
      },
      placeholder('dashboard', 'Dashboard', 'house', 'Monitor sales, purchases, stock and daily operations.'),
      placeholder('customers', 'Customers', 'people', 'Manage customer details and purchase history.'),
      placeholder('reports', 'Reports', 'bar-chart', 'Review business performance and operational reports.'),
      // Before the catalogue, whose "products/:id" would take "products/ai-opening-stock".
      ...PURCHASE_ROUTES,
      ...CATALOGUE_ROUTES,
      ...INVENTORY_ROUTES,
      ...POS_ROUTES,
      ...ADMIN_ROUTES,
      {
        path: 'settings',
        title: 'Settings',
        loadComponent: () => import('./settings/settings-layout').then((file) => file.SettingsLayoutComponent),
        children: [
          { path: '', pathMatch: 'full', redirectTo: firstSettingsPage },
          ...ADMIN_SETTINGS_ROUTES,
          ...POS_SETTINGS_ROUTES,
          ...PRINTING_SETTINGS_ROUTES,
        ],
      },
    ],
  },
  { path: '**', redirectTo: 'dashboard' },
];
