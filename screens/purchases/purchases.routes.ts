import type { Routes } from '@angular/router';
import { confirmLeaveGuard } from '#screens/shared/access/guards';

const entryPage = () => import('./entry/purchase-entry-page').then((file) => file.PurchaseEntryPage);

export const PURCHASE_ROUTES: Routes = [
  {
    path: 'products/ai-opening-stock',
    title: 'AI Opening Stock',
    data: { aiMode: 'OPENING_STOCK' },
    children: [],
  },
  {
    path: 'purchases',
    title: 'Purchases',
    loadComponent: () => import('./list/purchases-page').then((file) => file.PurchasesPage),
  },
  {
    path: 'purchases/ai',
    title: 'AI Purchase',
    children: [],
  },
  {
    path: 'purchases/new',
    title: 'New Purchase',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: entryPage,
  },
  {
    path: 'purchases/:id/review',
    title: 'Review Purchase',
    loadComponent: () => import('./review/purchase-review-page').then((file) => file.PurchaseReviewPage),
  },
  {
    path: 'purchases/:id',
    title: 'Purchase Details',
    loadComponent: () => import('./details/purchase-details-page').then((file) => file.PurchaseDetailsPage),
  },
  {
    path: 'purchases/:id/edit',
    title: 'Edit Purchase',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: entryPage,
  },
];
