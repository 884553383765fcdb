/*
 * Types into the fields of the forms as a user does, and checks what they show, what they store
 * and where the focus goes. Many tests use a card of the style guide, whose "Record" shows the
 * stored values as JSON, so the text in a field can be compared with the value behind it. The
 * others use real forms of customers and systems. Most checks poll, since the screen follows the
 * typing with a delay.
 */
import { expect, test } from 'vitest';
import { openPhone, openSite, useBrowser } from './browser';

useBrowser();

/**
 * Opens a new page for each call and returns one card of it. Labels are then sought within this
 * card, since other cards may use the same ones.
 */
const open = async (card: string, timezoneId?: string) => {
  const page = await openSite('admin@example.com', '/styleguide/styleguide/forms', { timezoneId });
  return page.getByRole('region', { name: card, exact: true });
};

test('a number is padded only after typing ("007"); an invalid one keeps its text, and Send leads to it', async () => {
  const card = await open('Numbers');
  const field = card.getByLabel('Fail time');
  await field.pressSequentially('7');
  await expect.poll(() => field.inputValue()).toBe('7');
  // The record has the padded "007" at once, while the field still shows "7". Padding the visible
  // text this early would get in the way of the next digit.
  await expect.poll(() => card.getByLabel('Record').textContent()).toContain('"fail_time": "007"');
  await field.press('Tab');
  await expect.poll(() => field.inputValue()).toBe('007');

  await field.fill('999');
  await field.press('Tab');
  await card.getByText('Valid values are 0 and 3-240').waitFor();
  // 999 lies outside 0 and 3-240, and the text has to stay so that the user can correct it.
  await expect.poll(() => field.inputValue()).toBe('999');

  await card.getByRole('button', { name: 'Send' }).click();
  await expect.poll(() => field.evaluate((it) => it === document.activeElement)).toBe(true);
});

test('what the browser can not read, like half a date, stays in the field and is not saved as nothing', async () => {
  const edit = await openPhone('tech@example.com', '/dealer/741/customer/2002/controlsystem/5013/edit');
  const day = edit.getByLabel('Install Date', { exact: true });
  const number = (await open('Numbers')).getByLabel('House code');
  for (const [field, key, message] of [
    [day, 'Backspace', 'Not a date'],
    [number, 'e', 'Not a number'],
  ] as const) {
    // Backspace empties one part of the date, and "e" is a character that a number field accepts
    // although it is no number alone. In both cases the browser reports an empty value, and
    // badInput is what tells this from a field that is really empty.
    await field.press(key);
    await field.blur();
    await field.page().getByText(message).waitFor();
    expect(await field.evaluate((it: HTMLInputElement) => it.validity.badInput)).toBe(true);
  }
  await edit.getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => day.evaluate((it) => it === document.activeElement)).toBe(true);
});

test('the message about an empty field appears only after the click that leaves the field has worked', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/customers/new');
  const box = page.getByRole('checkbox');
  await page.getByRole('textbox', { name: 'Email' }).click();
  // The button is held for 100 ms, so the email field loses the focus well before the click is
  // complete. If the message came up in between, it could push the checkbox away from under the
  // pointer, and the click would miss.
  await box.click({ delay: 100 });
  await page.getByText('This field is required').first().waitFor();
  expect(await box.getAttribute('aria-checked')).toBe('true');
});

test('typed letters become capitals at once, and the caret stays where it is', async () => {
  const field = (await open('Text')).getByLabel('Serial number');
  await field.pressSequentially('ab12');
  await field.press('ArrowLeft');
  // The caret now stands between B and 1, so "xy" has to give ABXY12. A caret that jumps to the
  // end when the text is rewritten would give AB12XY or tear the letters apart.
  await field.press('ArrowLeft');
  await field.pressSequentially('xy');
  await expect.poll(() => field.inputValue()).toBe('ABXY12');
});

test.each(['America/Chicago', 'Europe/Paris', 'America/St_Johns'])('a time reads the same in %s', async (zone) => {
  const card = await open('Times and Dates', zone);
  await expect.poll(() => card.getByLabel('Begin').inputValue()).toBe('09:00 AM');
  const end = card.getByLabel('End', { exact: true });
  // A comma and a single "a" are understood too. 12:30 AM is half past midnight, so the record
  // gets 00:30 in UTC, whatever the zone of the browser.
  await end.fill('12,30a');
  await end.press('Tab');
  await expect.poll(() => end.inputValue()).toBe('12:30 AM');
  await expect.poll(() => card.getByLabel('Record').textContent()).toContain('"end": "2000-01-02T00:30:00.000Z"');
  await end.fill('25:00');
  await end.press('Tab');
  await card.getByText('Not a time').waitFor();
  await expect.poll(() => end.inputValue()).toBe('25:00');
});

test('the calendar stays open while its months turn, and closes with the day picked', async () => {
  const card = await open('Times and Dates');
  const page = card.page();
  await card
    .getByRole('button', { name: /^Calendar of/ })
    .first()
    .click();
  const calendar = page.locator('.q-date');
  await calendar.getByRole('button').first().click();
  // The name of a day begins with its number, and the space after 17 makes sure that the number
  // ends there.
  await calendar.getByRole('button', { name: /^17 / }).last().click();
  await calendar.waitFor({ state: 'hidden' });
  await expect.poll(() => card.getByPlaceholder('MM/DD/YYYY').first().inputValue()).toContain('/17/');
});

test('leaving unsaved text asks first, and whoever stays can still go back later', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/summary');
  await page.goto(page.url().replace('summary', 'edit')); // opened by its address, as the screen before
  const city = page.getByLabel('City');
  const answer = async (label: string) => {
    await page.getByRole('dialog', { name: 'Discard Changes?' }).getByRole('button', { name: label }).click();
    await page.getByRole('dialog').waitFor({ state: 'hidden' });
  };
  await city.fill('Gresham');
  const here = page.url();
  // Twice, because staying has to restore the history as well as the text. If the first "Back" had
  // used up the entry, the second one would lead elsewhere or ask nothing.
  for (const _ of [1, 2]) {
    await page.goBack();
    await answer('Keep Editing');
    await expect.poll(() => page.url()).toBe(here);
    await expect.poll(() => city.inputValue()).toBe('Gresham');
  }
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('My Settings').click();
  // Leaving through the menu asks the same question as "Back" does.
  await answer('Discard');
  await page.getByRole('heading', { name: 'My Settings' }).waitFor();

  await page.goBack();
  await city.fill('Salem');
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Salem, OR').waitFor(); // after a save there is no question
});

test('what is typed into a searched list is chosen as soon as it is clear what it means, however one leaves', async () => {
  const card = await open('Searched Choices');
  const record = card.getByLabel('Record');
  const listed = card.page().getByRole('option').first();
  const [customer, system] = [card.getByLabel('Customer'), card.getByLabel('System')];
  // Each expected value differs from the one before it, so the poll can not be satisfied by the
  // result of the previous round. "home" and "ome" both mean 5011, for instance, but "barn" with
  // 5013 stands between them.
  for (const [typed, leave, chosen] of [
    ['off', 'Enter', '5014'],
    ['home', 'Tab', '5011'],
    ['barn', 'click', '5013'],
    ['ome', 'click', '5011'], // the only one
    ['9564', 'at once', '5014'], // before the cloud has answered
    ['', 'click', 'null'],
  ] as const) {
    await system.fill(typed);
    // Waiting for the list is skipped for "at once", so the field is left while the search is
    // still running and has to settle the choice later.
    if (leave !== 'at once') await listed.waitFor();
    await (leave === 'Enter' || leave === 'Tab' ? system.press(leave) : record.click());
    await expect.poll(() => record.textContent()).toContain(`"system": ${chosen}`);
    await expect.poll(() => listed.count()).toBe(0);
  }
  // Another text is typed while the list still belongs to the first one.
  await system.fill('barn');
  await listed.waitFor();
  // The list on the screen still shows the match for "barn", which is 5013. Leaving now has to
  // give 5012 for "cabin", not the entry that happens to be listed.
  await system.fill('cabin');
  await system.press('Tab');
  await expect.poll(() => record.textContent()).toContain('"system": 5012');

  await customer.fill('Ann Adler'); // hundreds have this name
  await listed.waitFor();
  await record.click();
  await card.getByText('Choose an entry for "Ann Adler"').waitFor();
  expect(await customer.inputValue()).toBe('Ann Adler');
  // As the name is not clear, nothing is chosen: the text stays for correction, and the record
  // keeps customer 4 as before.
  expect(await record.textContent()).toContain('"customer": 4');
  // Emptying this field brings back the name of the stored customer, whereas emptying the system
  // above stores null.
  await customer.fill('');
  await record.click();
  await card.getByText('Choose an entry').waitFor({ state: 'detached' });
  expect(await customer.inputValue()).toBe('Dan Adler');
});

test('a state is found by its first letters', async () => {
  const page = await openSite('admin@example.com', '/app/dealers/741/customers/2002/edit');
  const state = page.getByRole('combobox', { name: 'State/Province' });
  await state.focus();
  // Typed with the keyboard alone, without opening the list, and taken over by Tab.
  await page.keyboard.type('mass');
  await page.getByRole('option', { name: 'Massachusetts' }).waitFor();
  await page.keyboard.press('Tab');
  await expect.poll(() => state.inputValue()).toBe('Massachusetts');
});

test('after choices from two lists in quick succession, the next field keeps what is typed into it', async () => {
  const page = await openPhone('tech@example.com', '/dealer/741/customer/2002/systems-list');
  await page.getByRole('button', { name: 'New System' }).click();
  for (const [list, choice] of [
    ['System Type', 'ZN40'],
    ['Connection Type', 'Network'],
  ]) {
    await page.getByLabel(list).click();
    await page.getByRole('option', { name: choice, exact: true }).click();
  }
  const account = page.getByLabel('Account Number');
  // Selecting the suggested number lets the typing below replace it instead of adding to it.
  await account.selectText(); // a number is suggested
  await page.getByRole('option').first().waitFor({ state: 'detached' });
  await page.waitForTimeout(300); // the lists take the focus late
  // Goes to whatever has the focus, unlike fill(), which would focus the field itself. If a list
  // had taken the focus back, the digits would be missing from the account number.
  await page.keyboard.type('4713');
  expect(await account.inputValue()).toBe('4713');
});
