/*
 * Maps the catalogue's paths to pages that are loaded only when a route is first opened. The lists
 * and detail pages can be left freely, while the masters page and the editors go through
 * confirmLeaveGuard first.
 */
import type { Routes } from '@angular/router';
import { confirmLeaveGuard } from '#screens/shared/access/guards';

/**
 * New and edit share one page; the edit path differs by carrying an id parameter.
 */
const productEditor = () => import('./product-editor/product-editor-page').then((file) => file.ProductEditorPage);
const supplierEditor = () => import('./supplier-editor/supplier-editor-page').then((file) => file.SupplierEditorPage);

const canDeactivate = [confirmLeaveGuard];

/**
 * The router takes the first match, so order matters: 'products/new' must stand above
 * 'products/:id', or "new" would be read as an id. The same holds for suppliers.
 */
export const CATALOGUE_ROUTES: Routes = [
  {
    path: 'masters',
    title: 'Masters',
    canDeactivate,
    loadComponent: () => import('./masters/masters-page').then((file) => file.MastersPage),
  },
  {
    path: 'products',
    title: 'Products',
    loadComponent: () => import('./product-list/products-page').then((file) => file.ProductsPage),
  },
  { path: 'products/new', title: 'New Product', canDeactivate, loadComponent: productEditor },
  { path: 'products/:id/edit', title: 'Edit Product', canDeactivate, loadComponent: productEditor },
  {
    path: 'products/:id',
    title: 'Product Details',
    loadComponent: () => import('./product-details/product-details-page').then((file) => file.ProductDetailsPage),
  },
  {
    path: 'suppliers',
    title: 'Suppliers',
    loadComponent: () => import('./supplier-list/suppliers-page').then((file) => file.SuppliersPage),
  },
  { path: 'suppliers/new', title: 'New Supplier', canDeactivate, loadComponent: supplierEditor },
  { path: 'suppliers/:id/edit', title: 'Edit Supplier', canDeactivate, loadComponent: supplierEditor },
  {
    path: 'suppliers/:id',
    title: 'Supplier Details',
    loadComponent: () => import('./supplier-details/supplier-details-page').then((file) => file.SupplierDetailsPage),
  },
];
