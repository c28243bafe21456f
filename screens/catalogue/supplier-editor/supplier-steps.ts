import type { SupplierFields } from './supplier-fields';

interface SupplierControl {
  name: Exclude<keyof SupplierFields, 'isActive'>;
  label: string;
  placeholder?: string;
  /** Shown under it while it is invalid. */
  message?: string;
  required?: boolean;
  /** A registration number: shown in capitals, and no longer than this. */
  codeLength?: number;
}

interface SupplierStep {
  label: string;
  heading: string;
  subheading: string;
  controls: readonly SupplierControl[];
}

const PHONE_EXAMPLE = '+91 98765 43210';

export const SUPPLIER_STEPS: readonly SupplierStep[] = [
  {
    label: 'Basic',
    heading: 'Basic details',
    subheading: 'Supplier identity and contact person.',
    controls: [
      {
        name: 'supplierName',
        label: 'Supplier name',
        placeholder: 'Enter supplier name',
        message: 'Supplier name is required.',
        required: true,
      },
      { name: 'contactPerson', label: 'Contact person', placeholder: 'Contact person name' },
      { name: 'creditDays', label: 'Credit days' },
    ],
  },
  {
    label: 'Contact',
    heading: 'Contact information',
    subheading: 'Phone, WhatsApp and email details.',
    controls: [
      { name: 'phone', label: 'Phone', placeholder: PHONE_EXAMPLE, message: 'Enter a valid phone number.' },
      { name: 'whatsappNumber', label: 'WhatsApp', placeholder: PHONE_EXAMPLE },
      { name: 'email', label: 'Email', placeholder: 'supplier@example.com', message: 'Enter a valid email address.' },
    ],
  },
  {
    label: 'Tax',
    heading: 'Tax information',
    subheading: 'GST and PAN registration details.',
    controls: [
      {
        name: 'gstin',
        label: 'GSTIN',
        placeholder: '33ABCDE1234F1Z5',
        message: 'Enter a valid GSTIN.',
        codeLength: 15,
      },
      { name: 'pan', label: 'PAN', placeholder: 'ABCDE1234F', message: 'Enter a valid PAN.', codeLength: 10 },
    ],
  },
  {
    label: 'Address',
    heading: 'Address',
    subheading: 'Primary supplier business address.',
    controls: [
      { name: 'addressLine1', label: 'Address line 1', placeholder: 'Door number, building and street' },
      { name: 'addressLine2', label: 'Address line 2', placeholder: 'Area or landmark' },
      { name: 'city', label: 'City' },
      { name: 'district', label: 'District' },
      { name: 'state', label: 'State' },
      { name: 'postalCode', label: 'PIN code' },
      { name: 'country', label: 'Country' },
    ],
  },
  {
    label: 'Financial',
    heading: 'Financial settings',
    subheading: 'Opening balance is created as the supplier’s first ledger transaction.',
    controls: [
      { name: 'openingBalance', label: 'Opening balance' },
      { name: 'paymentTerms', label: 'Payment terms', placeholder: 'Example: Net 30 days' },
      { name: 'notes', label: 'Notes', placeholder: 'Internal notes about this supplier' },
    ],
  },
];
