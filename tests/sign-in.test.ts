import { expect, test } from 'vitest';
import { openPage, useBrowser } from './browser';

useBrowser();

const FRONT_ENDS = [
  ['phone', 'tech@example.com', 'Dealer Home'],
  ['site', 'admin@example.com', 'Welcome to Tradewell Site'],
] as const;

test.each(FRONT_ENDS)('%s: a refusal stands in the form, then %s comes in', async (frontEnd, email, first) => {
  const page = await openPage(frontEnd);
  const logIn = page.getByRole('button', { name: /^(Log in|Sign In)$/ });
  const password = page.getByLabel('Password', { exact: false }).first();
  expect(await logIn.isDisabled()).toBe(true);

  await page.getByLabel('Email').fill(email);
  await password.fill('demo-pass-2');
  await password.press('Enter');
  await expect.poll(() => page.getByRole('alert').textContent()).toMatch(/invalid email or password\./i);
  expect(await password.inputValue()).toBe('demo-pass-2');

  await page.getByRole('button', { name: 'Show password' }).click();
  expect(await password.getAttribute('type')).toBe('text');
  await password.fill('demo-pass-1');
  await logIn.click();
  await page.getByRole('heading', { name: first }).first().waitFor();
});

test('without an answer the form says so, and works when the cloud is back', async () => {
  const page = await openPage('phone');
  await page.getByLabel('Email').fill('tech@example.com');
  await page.getByLabel('Password*').fill('demo-pass-1');
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Log in' }).click();
  await expect.poll(() => page.getByRole('alert').textContent()).toBe('Connection Error');
  await page.context().setOffline(false);
  await page.getByRole('button', { name: 'Log in' }).click();
  await page.getByRole('heading', { name: 'Dealer Home', level: 1 }).waitFor();
});
