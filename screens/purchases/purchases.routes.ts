import { inject } from '@angular/core';
import { type CanActivateFn, Router, type Routes } from '@angular/router';
import { confirmLeaveGuard } from '#screens/shared/access/guards';
import { PurchaseClient } from '#screens/shared/clients/purchase-client';

const aiPage = () => import('./ai/ai-purchase-page').then((file) => file.AiPurchasePage);
const entryPage = () => import('./entry/purchase-entry-page').then((file) => file.PurchaseEntryPage);

/** A purchase that cannot be read is let in: the entry screen explains that. */
const onlyDraftGuard: CanActivateFn = async ({ paramMap }) => {
  const router = inject(Router);
  const purchase = await inject(PurchaseClient)
    .getById(paramMap.get('id') ?? '')
    .catch(() => null);
  return !purchase || purchase.status === 'DRAFT' || router.createUrlTree(['/purchases', purchase.id]);
};

export const PURCHASE_ROUTES: Routes = [
  {
    path: 'products/ai-opening-stock',
    title: 'AI Opening Stock',
    data: { aiMode: 'OPENING_STOCK' },
    canDeactivate: [confirmLeaveGuard],
    loadComponent: aiPage,
  },
  {
    path: 'purchases',
    title: 'Purchases',
    loadComponent: () => import('./list/purchases-page').then((file) => file.PurchasesPage),
  },
  {
    path: 'purchases/ai',
    title: 'AI Purchase',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: aiPage,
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
    canActivate: [onlyDraftGuard],
    canDeactivate: [confirmLeaveGuard],
    loadComponent: entryPage,
  },
];
