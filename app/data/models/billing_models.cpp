/*
 * Defines the billing records and how a billing cycle is read and written.
 */
#include "data/models/billing_models.h"

#include "data/records/define_record.h"

namespace app {

template <>
struct Codec<BillingCycle> {
  static bool read(const Value& from, BillingCycle& to, Reading) {
    const auto* text = from.as<std::string>();
    // Reading never fails: "ANNUAL" gives annual, while other text, or a value that isn't text,
    // gives monthly.
    to = text && *text == "ANNUAL" ? BillingCycle::annual : BillingCycle::monthly;
    return true;
  }
  static Value write(BillingCycle from) { return toString(from); }
};

DEFINE_RECORD(ScheduledBillingChange)
DEFINE_RECORD(BillingSubscription)
DEFINE_RECORD(BillingInvoiceLine)
DEFINE_RECORD(BillingInvoice)
DEFINE_RECORD(BillingQuote)
DEFINE_RECORD(BillingProfile)
DEFINE_RECORD(PaymentOrderStatus)

}  // namespace app
