/*
 * Drives the date, time and date-time pickers with real key presses and clicks in a browser, while
 * the clock stands at noon on 15 May 2030. All tests but the last mount a picker through
 * `mountPicker`, whose small owner keeps the value in state and notes each reported one. They then
 * compare two things: the text that the field shows, and the list of what was reported. The two
 * can differ, since text that is incomplete or refused is shown for a while but not reported.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';

import { mount } from '../testing';
import { DatePicker } from './DatePicker/DatePicker';
import { DateTimePicker, type DateTimePickerProps } from './DateTimePicker/DateTimePicker';
import { TimePicker } from './TimePicker/TimePicker';

/**
 * Months count from 0, so 4 is May. Times on the 15th are accepted only after 12:00, those on the
 * 16th at any hour.
 */
const noon = new Date(2030, 4, 15, 12);

function mountPicker(Picker: typeof TimePicker, initial?: Date, locale = 'ru') {
  // Only `Date` is faked. The real timers have to go on, because the browser commands and the
  // retrying assertions wait by them.
  vi.useFakeTimers({ now: noon, toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const reported: string[] = [];
  function Owner() {
    const [value, setValue] = useState(initial?.getTime());
    return (
      <Picker
        locale={locale}
        label="Start"
        value={value}
        onChange={(next) => {
          // Swedish writes local time as "2030-05-16 12:00:00", which keeps the expected values
          // readable and free of the time zone.
          reported.push(new Date(next).toLocaleString('sv'));
          setValue(next);
        }}
      />
    );
  }
  mount(<Owner />);
  return { reported, input: page.getByRole('textbox', { name: 'Start' }) };
}

// Of 450620, 45 exceeds the days and becomes 31, 06 is the month, and 20 only begins the year.
// That text isn't reported. The hour of the old value, 12:00, stays with the new date.
test('a typed date is masked, and reported when it is complete', async () => {
  const { reported, input } = mountPicker(DatePicker, noon);
  await input.click();
  await userEvent.keyboard('{Control>}a{/Control}450620');
  await expect.element(input).toHaveValue('31.06.20');
  await userEvent.keyboard('{Control>}a{/Control}02062030{Tab}');
  await expect.element(input).toHaveValue('02.06.2030');
  expect(reported).toEqual(['2030-06-02 12:00:00']);
});

// A typed separator ends a piece early: "5." becomes "05." and the next digit starts the month. A
// year of two digits is completed only on leaving the field, "31" to 2031.
test.each([
  ['ru', '5.6.2031', '05.06.2031'],
  ['en', '6/5/2031', '06/05/2031'],
  ['zh', '2031/6/5', '2031/06/05'],
  ['ru', '5.6.31', '05.06.2031'],
])('in %s, %s is a date', async (locale, typed, shown) => {
  const { reported, input } = mountPicker(DatePicker, noon, locale);
  await input.click();
  await userEvent.keyboard(`{Control>}a{/Control}${typed}{Tab}`);
  await expect.element(input).toHaveValue(shown);
  expect(reported).toEqual(['2031-06-05 12:00:00']);
});

// Here the day comes last, so "2031/06/1" already looks like a date while the 15 is being typed;
// it must not be reported as the 1st. The 31 passes the mask, whose limit is the same for all
// months, but June has 30 days, so the field returns to the last value.
test('a Chinese day of two digits is reported once, and one that doesn’t exist not at all', async () => {
  const { reported, input } = mountPicker(DatePicker, noon, 'zh');
  await input.click();
  await userEvent.keyboard('{Control>}a{/Control}2031/6/15{Tab}');
  await input.click();
  await userEvent.keyboard('{Control>}a{/Control}2031/6/31{Tab}');
  await expect.element(input).toHaveValue('2031/06/15');
  expect(reported).toEqual(['2031-06-15 12:00:00']);
});

test('a day that has passed can’t be chosen, another can', async () => {
  const { reported, input } = mountPicker(DatePicker, noon);
  await input.click();
  await expect.element(page.getByRole('gridcell', { name: 'May 14th' })).toHaveAttribute('aria-disabled', 'true');
  await page.getByRole('gridcell', { name: 'May 16th' }).click();
  expect(reported).toEqual(['2030-05-16 12:00:00']);
});

// The padding leaves less than 280 of the 480 pixels below the field. A ratio of 1 means that no
// part of the dialog is cut off.
test('in a low window, the calendar stays in sight with its months', async () => {
  const { input } = mountPicker(DatePicker, noon);
  const { innerWidth, innerHeight } = window;
  // The window is shared with the tests that follow, so its size is put back, as is the style of
  // the body below.
  onTestFinished(() => page.viewport(innerWidth, innerHeight));
  await page.viewport(800, 480);
  document.body.style.paddingTop = '200px';
  onTestFinished(() => document.body.removeAttribute('style'));
  await input.click();
  await expect.element(page.getByRole('dialog')).toBeInViewport({ ratio: 1 });
});

// 10:00 has passed at noon and is refused. "130" is masked to "13:0", whose minutes lack a digit
// that could belong at either end, so it isn't completed. In both cases the old 13:30 returns.
test.each([
  { typed: '1000', shown: '13:30', expected: [] },
  { typed: '130', shown: '13:30', expected: [] },
  { typed: '1430', shown: '14:30', expected: ['2030-05-15 14:30:00'] },
])('of $typed, typed at noon, $shown stays', async ({ typed, shown, expected }) => {
  const { reported, input } = mountPicker(TimePicker, new Date(2030, 4, 15, 13, 30));
  await input.click();
  await userEvent.keyboard(`{Control>}a{/Control}${typed}{Tab}`);
  await expect.element(input).toHaveValue(shown);
  expect(reported).toEqual(expected);
});

test('9:30 is a time, typed or pasted', async () => {
  const { reported, input } = mountPicker(TimePicker, new Date(2030, 4, 16, 13));
  await input.click();
  await userEvent.keyboard('{Control>}a{/Control}9:30{Tab}');
  await expect.element(input).toHaveValue('09:30');
  // `fill` puts in the whole text at once, so the mask has to find the colon within it. The time
  // is reported without leaving the field.
  await input.fill('8:45');
  expect(reported).toEqual(['2030-05-16 09:30:00', '2030-05-16 08:45:00']);
});

// The minutes behind the cursor are replaced digit by digit: 1545 goes through 15:30 and 15:40 to
// 15:45. After the first {Delete} the text is ":30"; the second meets the colon, which stays and
// is passed, and {Backspace} steps back over it, so 15 lands in the hour again.
test.each([
  { typed: '15', shown: '15:30' },
  { typed: '1545', shown: '15:45' },
  { typed: '9', shown: '09:30' },
  { typed: '{Delete}', shown: '13:30' },
  { typed: '{Delete}{Delete}{Backspace}15', shown: '15:30' },
])('$typed in the place of the hour of 13:30 makes $shown', async ({ typed, shown }) => {
  const { reported, input } = mountPicker(TimePicker, new Date(2030, 4, 16, 13, 30));
  await input.click();
  (input.element() as HTMLInputElement).setSelectionRange(0, 2);
  await userEvent.keyboard(`${typed}{Tab}`);
  await expect.element(input).toHaveValue(shown);
  // Where nothing was reported, the value is still the initial one. Only the last report counts,
  // as there may be others while typing.
  expect(reported.at(-1) ?? '2030-05-16 13:30:00').toBe(`2030-05-16 ${shown}:00`);
});

// Were more than one part selected, the typed digits would replace the rest of the date too.
test.each([
  { part: 'day', x: 20, typed: '31', shown: '31.05.2030' },
  { part: 'year', x: 200, typed: '2031', shown: '15.05.2031' },
])('a double click on the $part selects it alone', async ({ x, typed, shown }) => {
  const { input } = mountPicker(DatePicker, noon);
  await input.dblClick({ position: { x, y: 30 } });
  await userEvent.keyboard(typed);
  await expect.element(input).toHaveValue(shown);
});

// Masked like typed text, ":30" would lose its colon and become 23, the highest hour. The change
// handler therefore leaves the text of an undo alone if it fits the pattern.
test('undoing brings back what stood there, also a time without its hour', async () => {
  const { input } = mountPicker(TimePicker, new Date(2030, 4, 16, 13, 30));
  await input.click();
  (input.element() as HTMLInputElement).setSelectionRange(0, 2);
  await userEvent.keyboard('{Delete}{Control>}a{/Control}{Delete}');
  await expect.element(input).toHaveValue('');
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(input).toHaveValue(':30');
});

test('an input method writes an hour as wide as its letters', async () => {
  const { reported, input } = mountPicker(TimePicker, new Date(2030, 4, 16, 13, 30));
  await input.click();
  (input.element() as HTMLInputElement).setSelectionRange(0, 2);
  // While the composition lasts, the field keeps the wide digits and nothing is masked. Only the
  // insertion below commits them, which gives plain digits and a single report.
  for (const text of ['１', '１５']) {
    await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
    await expect.element(input).toHaveValue(`${text}:30`);
  }
  await cdp().send('Input.insertText', { text: '１５' });
  await expect.element(input).toHaveValue('15:30');
  expect(reported).toEqual(['2030-05-16 15:30:00']);
});

// Two presses of the arrow move the time by one minute only, from 13:30 to 13:31.
test('a time can be chosen by keys', async () => {
  const { reported, input } = mountPicker(TimePicker, new Date(2030, 4, 15, 13, 30));
  (input.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(input).toHaveValue('13:31');
  expect(reported).toEqual(['2030-05-15 13:31:00']);
});

// No value is given, so the faked noon is shown. German puts its own order and dot into the date,
// whatever the pattern's punctuation.
test.each<[DateTimePickerProps, string]>([
  [{ dateFormat: 'd MMMM, yyyy' }, '15. Mai 2030'],
  [{ dateFormat: 'HH:mm', showTimeSelectOnly: true }, '12:00'],
])('with %o it shows the current time and reports nothing', async (props, shown) => {
  vi.useFakeTimers({ now: noon, toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const onChange = vi.fn();
  mount(<DateTimePicker label="Start" locale="de" {...props} onChange={onChange} />);
  await expect.element(page.getByRole('textbox', { name: 'Start' })).toHaveValue(shown);
  expect(onChange).not.toHaveBeenCalled();
});
