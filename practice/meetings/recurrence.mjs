// When a recurring meeting takes place next.
const DAY_MS = 86_400_000;
const WEEKDAYS = ['SUNDAY', 'MONDAY', 'TUESDAY', 'WEDNESDAY', 'THURSDAY', 'FRIDAY', 'SATURDAY'];
export const weekdayOf = (time) => WEEKDAYS[new Date(time).getUTCDay()];
/** Rare rules (every third month, on the 31st) may skip many days. */
const MAX_DAYS = 2000;

/**
 * The start (ms) of the first occurrence that ends after `now`, or undefined when there is none any more.
 * Days and hours are those of the clock in the host's time zone, also when it is put forward or back.
 */
export function nextOccurrence(meeting, now = Date.now()) {
  const first = Date.parse(meeting.scheduledStartTime);
  const length = Date.parse(meeting.scheduledEndTime) - first;
  const clock = clockOf(meeting, first);
  const { recurrenceEndDate, recurrenceOccurrences = Infinity } = meeting;
  const firstDay = new Date(first + clock(first));
  for (let day = 0, count = 0; day < MAX_DAYS && count < recurrenceOccurrences; day++) {
    const date = new Date(firstDay.getTime() + day * DAY_MS);
    if (recurrenceEndDate && date.toISOString().slice(0, 10) > recurrenceEndDate) return undefined;
    if (!takesPlace(meeting, firstDay, date, day)) continue;
    count++;
    const start = date - clock(date - clock(first));
    if (start + length > now) return start;
  }
  return undefined;
}

/** How far (ms) the host's clock is ahead of UTC at a time. The zone's name counts while its offset is the one told. */
function clockOf({ hostTimeZone, hostTzOffsetMinutes = 0 }, first) {
  const told = hostTzOffsetMinutes * 60_000;
  if (!hostTimeZone) return () => told;
  const fields = { year: 'numeric', month: 'numeric', day: 'numeric', hour: 'numeric', minute: 'numeric', second: 'numeric' };
  const format = new Intl.DateTimeFormat('en-US', { ...fields, timeZone: hostTimeZone, hourCycle: 'h23' });
  const ahead = (time) => Date.parse(`${format.format(time)} UTC`) - Math.floor(time / 1000) * 1000;
  return ahead(first) === told ? ahead : () => told;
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
      const isLast = new Date(date.getTime() + 7 * DAY_MS).getUTCMonth() !== date.getUTCMonth();
      const isMeant = meeting.recurrenceNth === -1 ? isLast : Math.ceil(dayOfMonth / 7) === meeting.recurrenceNth;
      return weekday === meeting.recurrenceNthWeekday && isMeant;
    }
    default:
      return day % every === 0;
  }
}
