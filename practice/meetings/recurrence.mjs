// When a recurring meeting takes place next.
const DAY_MS = 86_400_000;
const WEEKDAYS = ['SUNDAY', 'MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY'];
/** Rare rules (every third month, on the 31st) may skip many days. */
const MAX_DAYS = 2000;

/**
 * The start (ms) of the first occurrence that ends after `now`, or undefined when there is none any more.
 * Days are those of the host's time zone.
 */
export function nextOccurrence(meeting, now = Date.now()) {
  const first = Date.parse(meeting.scheduledStartTime);
  const length = Date.parse(meeting.scheduledEndTime) - first;
  const shift = (meeting.hostTzOffsetMinutes ?? 0) * 60_000;
  const { recurrenceEndDate, recurrenceOccurrences = Infinity } = meeting;
  const firstDay = new Date(first + shift);
  for (let day = 0, count = 0; day < MAX_DAYS && count < recurrenceOccurrences; day++) {
    const start = first + day * DAY_MS;
    const date = new Date(start + shift);
    if (recurrenceEndDate && date.toISOString().slice(0, 10) > recurrenceEndDate) return undefined;
    if (!takesPlace(meeting, firstDay, date, day)) continue;
    count++;
    if (start + length > now) return start;
  }
  return undefined;
}

function takesPlace(meeting, first, date, day) {
  const every = meeting.recurrenceInterval || 1;
  const weekday = WEEKDAYS[date.getUTCDay()];
  switch (meeting.recurrenceUnit) {
    case 'WEEK': {
      const days = meeting.recurrenceDaysOfWeek?.split(',') ?? [WEEKDAYS[first.getUTCDay()]];
      const week = Math.floor((day + first.getUTCDay()) / 7);
      return week % every === 0 && days.includes(weekday);
    }
    case 'MONTH': {
      const months = (date.getUTCFullYear() - first.getUTCFullYear()) * 12 + date.getUTCMonth() - first.getUTCMonth();
      if (months % every !== 0) return false;
      const dayOfMonth = date.getUTCDate();
      if (meeting.recurrenceMonthlyMode !== 'NTH_WEEKDAY') {
        return dayOfMonth === (meeting.recurrenceDayOfMonth ?? first.getUTCDate());
      }
      return weekday === meeting.recurrenceNthWeekday && Math.ceil(dayOfMonth / 7) === meeting.recurrenceNth;
    }
    default:
      return day % every === 0;
  }
}
