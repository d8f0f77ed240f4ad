import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nextOccurrence } from '../meetings/recurrence.mjs';

// Thursday, 1 October 2026, 23:30 in New York (UTC-4): Friday already in UTC.
const meeting = {
  scheduledStartTime: '2026-10-02T03:30:00Z',
  scheduledEndTime: '2026-10-02T04:00:00Z',
  hostTzOffsetMinutes: -240,
};

for (const [name, rule, now, expected] of [
  ['every second day', { recurrenceUnit: 'DAY', recurrenceInterval: 2 }, '2026-10-02T04:00:00Z', '2026-10-04T03:30:00Z'],
  ['while it runs, it is the present one', { recurrenceUnit: 'DAY' }, '2026-10-02T03:59:00Z', '2026-10-02T03:30:00Z'],
  ['chosen weekdays, in the time zone of the host', { recurrenceUnit: 'WEEK', recurrenceDaysOfWeek: 'MONDAY,THURSDAY' }, '2026-10-03T00:00:00Z', '2026-10-06T03:30:00Z'],
  ['every second week', { recurrenceUnit: 'WEEK', recurrenceInterval: 2 }, '2026-10-03T00:00:00Z', '2026-10-16T03:30:00Z'],
  ['on the 31st, months without one are left out', { recurrenceUnit: 'MONTH', recurrenceDayOfMonth: 31 }, '2026-11-02T00:00:00Z', '2027-01-01T03:30:00Z'],
  ['second Tuesday', { recurrenceUnit: 'MONTH', recurrenceMonthlyMode: 'NTH_WEEKDAY', recurrenceNth: 2, recurrenceNthWeekday: 'TUESDAY' }, '2026-10-03T00:00:00Z', '2026-10-14T03:30:00Z'],
  ['last Friday', { recurrenceUnit: 'MONTH', recurrenceMonthlyMode: 'NTH_WEEKDAY', recurrenceNth: -1, recurrenceNthWeekday: 'FRIDAY' }, '2026-10-03T00:00:00Z', '2026-10-31T03:30:00Z'],
  ['at the same hour after clocks have changed', { recurrenceUnit: 'WEEK', hostTimeZone: 'America/New_York' }, '2026-11-01T00:00:00Z', '2026-11-06T04:30:00Z'],
  ['the name of a zone that has been left does not count', { recurrenceUnit: 'WEEK', hostTimeZone: 'Europe/Berlin' }, '2026-11-01T00:00:00Z', '2026-11-06T03:30:00Z'],
  ['over after its last day', { recurrenceUnit: 'DAY', recurrenceEndDate: '2026-10-03' }, '2026-10-05T00:00:00Z', undefined],
  ['over after so many times', { recurrenceUnit: 'DAY', recurrenceOccurrences: 3 }, '2026-10-05T00:00:00Z', undefined],
]) {
  test(name, () => {
    const next = nextOccurrence({ ...meeting, ...rule }, Date.parse(now));
    assert.equal(next, expected && Date.parse(expected));
  });
}
