/**
 * Tests only the form, in either letter case; no check digit is calculated.
 */
export const GSTIN_FORM = /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[\dA-Z]$/i;

export const PAN_FORM = /^[A-Z]{5}\d{4}[A-Z]$/i;
