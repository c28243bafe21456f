import type { Routes } from '@angular/router';
import { confirmLeaveGuard } from '#screens/shared/access/guards';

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
    children: [],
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
    children: [],
  },
  {
    path: 'purchases/:id/review',
    title: 'Review Purchase',
    children: [],
  },
  {
    path: 'purchases/:id',
    title: 'Purchase Details',
    children: [],
  },
  {
    path: 'purchases/:id/edit',
    title: 'Edit Purchase',
    canDeactivate: [confirmLeaveGuard],
    children: [],
  },
];
