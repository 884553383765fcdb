/*
 * Fills in a new dealer template step by step, meeting one refusal after another, then reopens it
 * and checks that path 02 kept its type and rate plan. The helpers pick and openPath work on the
 * one page the test opens.
 */
import { expect, test } from 'vitest';
import { openSite, useBrowser } from './browser';

useBrowser();

test('a template for cellular panels needs a rate plan, and opens again as it was saved', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/defaults/new');
  const name = page.getByLabel('Template Name');
  const save = () => page.getByRole('button', { name: 'Save' }).click();
  async function pick(field: string | RegExp, choice: string) {
    await page.getByRole('combobox', { name: field }).last().click();
    await page.getByRole('option', { name: choice, exact: true }).click();
  }
  // Called before saving and again after reopening, since the path's fields are reached by
  // unfolding these sections in this order.
  async function openPath() {
    await page.getByRole('button', { name: /^Communication Paths/ }).click();
    await page.getByRole('button', { name: 'Communications Path: 01' }).click();
    await page.getByRole('button', { name: 'Communications Path: 02' }).click();
  }

  await name.fill('home standard');
  await pick('System Type', 'ZQ180/ZQ580 Series');
  await openPath();
  await page.getByLabel('Include Comm Type').last().click();
  await pick('Comm Type', 'CELL');
  await save();
  await page.getByText('Template Name must be unique').waitFor();
  // The name is cleared up first, so the next save is held back by the missing rate plan and not
  // by the duplicate name.
  await name.fill('Halls');
  await save();
  await page.getByText('This field is required').waitFor();
  await pick(/Rate Plan/, '313');
  await save();

  await page.getByRole('link', { name: 'Halls' }).click();
  await openPath();
  await expect.poll(() => page.getByLabel('Include Path Type').last().isChecked()).toBe(true);
  await page.getByRole('button', { name: 'Communications Path: 02 Primary - CELL' }).waitFor();
  await expect.poll(() => page.getByRole('combobox', { name: /Rate Plan/ }).inputValue()).toBe('313');
});
