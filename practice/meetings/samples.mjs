// What is there to begin with. All ids are fixed, so that links to these meetings keep working.
const HOUR = 3_600_000;

export function addSampleAccounts(accounts) {
  const add = (username, firstName, lastName, details) =>
    accounts.add({ username, firstName, lastName, email: `${username}@example.org`, password: 'practice', ...details });
  return {
    anna: add('anna', 'Anna', 'Berger'),
    ben: add('ben', 'Ben', 'Okafor'),
    uma: add('uma', 'Uma', 'Rao', { emailVerified: false }),
    dan: add('dan', 'Dan', 'Novak', { isActive: false }),
    petra: add('petra', 'Petra', 'Lind', { password: undefined, passwordLoginEnabled: false, provisionedVia: 'PORTAL_SSO' }),
  };
}

export function addSampleMeetings(meetings, { anna, ben }) {
  const nextHour = Math.ceil(Date.now() / HOUR) * HOUR;
  const add = (host, meetingUuid, title, startsIn, minutes, details) => {
    const start = nextHour + startsIn * HOUR;
    const meeting = meetings.add(host, {
      ...{ meetingUuid, title },
      scheduledStartTime: new Date(start).toISOString(),
      scheduledEndTime: new Date(start + minutes * 60_000).toISOString(),
      ...details,
    });
    meeting.invite({ user: host === anna ? ben : anna });
    return meeting;
  };
  const running = (...meeting) => meetings.start(add(...meeting));
  running(ben, 'stand-up', 'Stand-up', -1, 120, { description: 'What we did, what we do, what is in the way.' });
  running(ben, 'budget', 'Budget', -1, 180, { isPasswordProtected: true, meetingPassword: '246810' });
  running(ben, 'interview', 'Interview', -1, 180, { waitingRoomEnabled: true });
  add(anna, 'design-review', 'Design review', 0, 45);
  // Its next time is tomorrow.
  add(ben, 'weekly', 'Weekly planning', -24 * 6, 30, {
    ...{ recurringRoom: true, seriesPublicId: 'weekly-planning', recurrenceUnit: 'WEEK', recurrenceInterval: 1 },
  });
}
