import type { Routes } from '@angular/router';

export const CATALOGUE_ROUTES: Routes = [
  {
    path: 'masters',
    title: 'Masters',
    children: [],
  },
  {
    path: 'products',
    title: 'Products',
    children: [],
  },
  {
    path: 'products/new',
    title: 'New Product',
    children: [],
  },
  {
    path: 'products/:id/edit',
    title: 'Edit Product',
    children: [],
  },
  {
    path: 'products/:id',
    title: 'Product Details',
    children: [],
  },
  {
    path: 'suppliers',
    title: 'Suppliers',
    children: [],
  },
  {
    path: 'suppliers/new',
    title: 'New Supplier',
    children: [],
  },
  {
    path: 'suppliers/:id/edit',
    title: 'Edit Supplier',
    children: [],
  },
  {
    path: 'suppliers/:id',
    title: 'Supplier Details',
    children: [],
  },
];
