import { expect, type Page } from '@playwright/test';
import type { Computer } from './computer.ts';
import { button } from './controls.ts';

// The ways in and around that a person takes, for tests that may take no short cut through the bridge or the address.

export interface Person {
  name: string;
  pin: string;
}

export async function goThroughFirstRun(page: Page, computer: Computer, administrator: Person): Promise<void> {
  await page.goto(computer.address);
  await page.getByLabel('Name').fill(administrator.name);
  await page.getByLabel('4-digit PIN').fill(administrator.pin);
  await page.getByLabel('Confirm PIN').fill(administrator.pin);
  await button(page, 'Create Admin & Continue').click();
  await page.getByRole('radio', { name: /^Single System/ }).check();
  await button(page, 'Continue').click();
  await expect(page).toHaveTitle('Dashboard · Ormida ERP');
}

export async function signIn(page: Page, { name, pin }: Person): Promise<void> {
  await expect(page.getByText('Who is using this terminal?')).toBeVisible();
  // The list is read once, and an employee saved a moment ago may still have been on the way to the cloud service.
  const person = page.getByRole('button', { name });
  await person.waitFor().catch(() => page.reload());
  await person.click();
  await expect(page.getByRole('img', { name: 'PIN length: 0 of 4' })).toBeVisible();
  await page.keyboard.type(pin);
  await expect(page.locator('app-shell')).toBeAttached();
}

export async function openFromSidebar(page: Page, entry: string): Promise<void> {
  await page.locator('app-sidebar').getByRole('link', { name: entry }).click();
}

export async function openSettings(page: Page, entry: string): Promise<void> {
  await openFromSidebar(page, 'Settings');
  await page.getByRole('link', { name: entry }).click();
}
