/*
 * Maps the printing addresses to pages whose code is loaded on demand, then sends older addresses
 * to the current ones. The redirect targets have no leading slash, so they replace the matched
 * part and stay under the parent: printing/labels/designer/42 becomes printing/designer/42, with
 * the id carried over. The redirects need full matching, since the entry for printing would
 * otherwise match as a prefix and catch the older label addresses listed after it. Older designer
 * addresses without an id lead to the templates, as the designer route requires one.
 */
import type { Routes } from '@angular/router';
import { confirmLeaveGuard } from '#screens/shared/access/guards';

/** Under "settings". */
export const PRINTING_SETTINGS_ROUTES: Routes = [
  {
    path: 'printing/printers',
    title: 'Printer Settings',
    loadComponent: () => import('./printers/printer-settings-page').then((file) => file.PrinterSettingsPage),
  },
  {
    path: 'printing/templates',
    title: 'Printing Templates',
    loadComponent: () => import('./templates/label-templates-page').then((file) => file.LabelTemplatesPage),
  },
  {
    path: 'printing/designer/:templateId',
    title: 'Document Designer',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./label-designer/label-designer-page').then((file) => file.LabelDesignerPage),
  },
  {
    path: 'printing/calibration',
    title: 'Printer Calibration',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./calibration/printer-calibration-page').then((file) => file.PrinterCalibrationPage),
  },
  {
    path: 'printing/calibration/:templateId',
    title: 'Printer Calibration',
    canDeactivate: [confirmLeaveGuard],
    // This is the same page as the address without an id, but the router treats the two as
    // separate routes, so moving between them leaves the page and runs the guard.
    loadComponent: () => import('./calibration/printer-calibration-page').then((file) => file.PrinterCalibrationPage),
  },
  {
    path: 'printing/receipt-template',
    title: 'Receipt Template',
    canDeactivate: [confirmLeaveGuard],
    loadComponent: () => import('./receipt-designer/receipt-template-page').then((file) => file.ReceiptTemplatePage),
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
