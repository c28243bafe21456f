import type { Routes } from '@angular/router';

export const INVENTORY_ROUTES: Routes = [
  {
    path: 'barcode-center',
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'queue' },
      ...['queue', 'search', 'history'].map((path) => ({
        path,
        title: 'Barcode Center',
        children: [],
      })),
      { path: 'templates', pathMatch: 'full', redirectTo: '/settings/printing/templates' },
      { path: 'printers', pathMatch: 'full', redirectTo: '/settings/printing/calibration' },
    ],
  },
  {
    path: 'inventory',
    title: 'Inventory',
    children: [],
  },
];
