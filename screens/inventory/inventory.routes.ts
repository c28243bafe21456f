/*
 * Maps the inventory URLs to pages that load on first visit. Three barcode paths share one page
 * component, two more redirect into the printing settings, and a guard is asked before the stock
 * page is left.
 */
import type { Routes } from '@angular/router';
import { confirmLeaveGuard } from '#screens/shared/access/guards';

export const INVENTORY_ROUTES: Routes = [
  {
    path: 'barcode-center',
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'queue' },
      ...['queue', 'search', 'history'].map((path) => ({
        path,
        title: 'Barcode Center',
        // The path is the only thing that differs between the three routes, so the page has to
        // read it to tell them apart.
        loadComponent: () => import('./barcode-center/barcode-center-page').then((file) => file.BarcodeCenterPage),
      })),
      { path: 'templates', pathMatch: 'full', redirectTo: '/settings/printing/templates' },
      { path: 'printers', pathMatch: 'full', redirectTo: '/settings/printing/calibration' },
    ],
  },
  {
    path: 'inventory',
    title: 'Inventory',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./inventory-inquiry-page').then((file) => file.InventoryInquiryPage),
  },
];
