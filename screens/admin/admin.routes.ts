import type { Routes } from '@angular/router';
import {
  confirmLeaveGuard,
  employeeSessionGuard,
  inOrder,
  installationModePageGuard,
  loginPageGuard,
  signOutGuard,
} from '#screens/shared/access/guards';

/** Outside the shell. */
export const SIGN_IN_ROUTES: Routes = [
  {
    path: 'setup',
    title: 'Setup',
    loadComponent: () => import('./sign-in/first-run-setup-page').then((file) => file.FirstRunSetupPage),
  },
  {
    path: 'login',
    title: 'Login',
    canActivate: [inOrder(signOutGuard, loginPageGuard)],
    loadComponent: () => import('./sign-in/pin-login-page').then((file) => file.PinLoginPage),
  },
  {
    path: 'installation-mode',
    title: 'Installation Mode',
    canActivate: [inOrder(employeeSessionGuard, installationModePageGuard)],
    loadComponent: () => import('./sign-in/installation-mode-page').then((file) => file.InstallationModePage),
  },
];

export const ADMIN_ROUTES: Routes = [
  {
    path: 'expenses',
    title: 'Expenses',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./expenses/expenses-page').then((file) => file.ExpensesPage),
  },
  {
    path: 'employees',
    title: 'Employees',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./employees/employees-page').then((file) => file.EmployeesPage),
  },
];

/** Under "settings". */
export const ADMIN_SETTINGS_ROUTES: Routes = [
  {
    path: 'shop-profile',
    title: 'Shop Profile',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./shop-profile/shop-profile-page').then((file) => file.ShopProfilePage),
  },
  {
    path: 'cloud-sync',
    title: 'Cloud & Sync',
    loadComponent: () => import('./cloud-sync/cloud-sync-page').then((file) => file.CloudSyncPage),
  },
  {
    path: 'database',
    title: 'Local Database',
    loadComponent: () => import('./database/local-database-page').then((file) => file.LocalDatabasePage),
  },
  {
    path: 'users-roles',
    title: 'Roles & Permissions',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./roles/user-access-page').then((file) => file.UserAccessPage),
  },
  {
    path: 'ai',
    title: 'AI Settings',
    loadComponent: () => import('./ai/ai-settings-page').then((file) => file.AiSettingsPage),
  },
];
