import type { Routes } from '@angular/router';

/** Under "settings". */
export const PRINTING_SETTINGS_ROUTES: Routes = [
  {
    path: 'printing/printers',
    title: 'Printer Settings',
    children: [],
  },
  {
    path: 'printing/templates',
    title: 'Printing Templates',
    children: [],
  },
  {
    path: 'printing/designer/:templateId',
    title: 'Document Designer',
    children: [],
  },
  {
    path: 'printing/calibration',
    title: 'Printer Calibration',
    children: [],
  },
  {
    path: 'printing/calibration/:templateId',
    title: 'Printer Calibration',
    children: [],
  },
  {
    path: 'printing/receipt-template',
    title: 'Receipt Template',
    children: [],
  },

  // Older addresses. The router follows one redirect per level, so each names its final page.
  { path: 'label-printer', pathMatch: 'full', redirectTo: 'printing/templates' },
  { path: 'printing', pathMatch: 'full', redirectTo: 'printing/printers' },
  { path: 'printing/designer', pathMatch: 'full', redirectTo: 'printing/templates' },
  { path: 'printing/labels/templates', pathMatch: 'full', redirectTo: 'printing/templates' },
  { path: 'printing/labels/designer', pathMatch: 'full', redirectTo: 'printing/templates' },
  { path: 'printing/labels/designer/:templateId', pathMatch: 'full', redirectTo: 'printing/designer/:templateId' },
  { path: 'printing/labels/calibration', pathMatch: 'full', redirectTo: 'printing/calibration' },
  {
    path: 'printing/labels/calibration/:templateId',
    pathMatch: 'full',
    redirectTo: 'printing/calibration/:templateId',
  },
  { path: 'printing/receipt-settings', pathMatch: 'full', redirectTo: 'printing/printers' },
  { path: 'printing/test-prints', pathMatch: 'full', redirectTo: 'printing/printers' },
];
