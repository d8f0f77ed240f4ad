// What the organisation has paid for.
import { Refusal } from '../http.mjs';

export class Plan {
  limits = {
    'tenant.meetings.concurrent.max': 10,
    'tenant.hosts.max': 10,
    'meeting.participants.max': 100,
    'meeting.cohosts.max': 5,
    'meeting.duration.minutes.max': 1440,
    'recording.storage.gb': 10,
  };
  features = {
    'feature.cloud_recording': 'FULL',
    'feature.local_recording': 'FULL',
    'feature.sip_dial_in': 'FULL',
    'feature.virtual_background': 'FULL',
    'feature.waiting_room': 'FULL',
  };

  check(metricKey, requested) {
    const limit = this.limits[metricKey];
    if (requested <= limit) return;
    throw new Refusal(402, 'Your plan does not include this.', { metricKey, limit, requested });
  }

  /** `feature`: "local_recording". */
  has(feature) {
    return this.features[`feature.${feature}`] !== 'NONE';
  }

  require(feature) {
    if (!this.has(feature)) throw new Refusal(402, 'Your plan does not include this.');
  }

  /** Adds a feature to the plan, or takes it out. */
  include(feature, included) {
    const key = `feature.${feature}`;
    if (!(key in this.features)) throw new Refusal(404, `There is no feature "${feature}".`);
    this.features[key] = included ? 'FULL' : 'NONE';
  }

  routes() {
    return { 'GET /entitlements': ['user', () => ({ limits: this.limits, features: this.features })] };
  }
}
