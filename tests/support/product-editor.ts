import { expect, type Page } from '@playwright/test';
import { button, field } from './controls.ts';

/** Types a name and a comma into a picker or chip field, and waits for its chip. */
export async function enterName(page: Page, label: string, name: string): Promise<void> {
  await field(page, label).pressSequentially(`${name},`);
  await expect(button(page, `Remove ${name}`)).toBeVisible();
}

export async function saveProduct(page: Page, name: string): Promise<void> {
  await button(page, 'Save').click();
  await expect(page.getByText(`${name} saved successfully.`)).toBeVisible();
}
