import type { Routes } from '@angular/router';
import {
  employeeSessionGuard,
  inOrder,
  installationModePageGuard,
  loginPageGuard,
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
    canActivate: [inOrder(loginPageGuard)],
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
    children: [],
  },
  {
    path: 'employees',
    title: 'Employees',
    children: [],
  },
];

/** Under "settings". */
export const ADMIN_SETTINGS_ROUTES: Routes = [
  {
    path: 'shop-profile',
    title: 'Shop Profile',
    children: [],
  },
  {
    path: 'cloud-sync',
    title: 'Cloud & Sync',
    children: [],
  },
  {
    path: 'database',
    title: 'Local Database',
    children: [],
  },
  {
    path: 'users-roles',
    title: 'Roles & Permissions',
    children: [],
  },
  {
    path: 'ai',
    title: 'AI Settings',
    children: [],
  },
];
