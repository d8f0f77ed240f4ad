// Buying a plan, and what was paid for it. Amounts are in cents.
#pragma once

#include "data/records/record.h"

namespace app {

WIRE_ENUM(BillingCycle, monthly, annual);  // anything unknown counts as monthly

/// A change that takes effect later.
struct ScheduledBillingChange {
  // The seats and their date are separate optionals, so one may be there without the other. Test
  // each before using it.
  RECORD(ScheduledBillingChange);
  LENIENT_FIELD(std::optional<Time>, periodEndsAt);
  FIELD(std::optional<std::int64_t>, pendingSeats);
  LENIENT_FIELD(std::optional<Time>, pendingSeatsEffectiveAt);
  LENIENT_FIELD(bool, cancelAtPeriodEnd, false);
};

// The subscription as it stands now, with what is due to change kept apart in `scheduled`.
struct BillingSubscription {
  RECORD(BillingSubscription);
  FIELD(std::optional<std::string>, packageCode);
  FIELD(std::optional<std::string>, companyName);
  FIELD(std::optional<std::int64_t>, seats);
  // None if no cycle is set, which differs from monthly: that is also what unknown text is read
  // as.
  FIELD(std::optional<BillingCycle>, cycle);
  // Not an optional: with nothing scheduled it is an object whose fields are unset, so test those
  // and not the object.
  LENIENT_FIELD(ScheduledBillingChange, scheduled, ScheduledBillingChange());
};

struct BillingInvoiceLine {
  RECORD(BillingInvoiceLine);
  FIELD(std::string, description, "");
  LENIENT_FIELD(std::int64_t, quantity, 0);
  // 1250 stands for 12.50 in the currency of the invoice.
  LENIENT_FIELD(std::int64_t, unitPriceCents, 0);
  LENIENT_FIELD(std::int64_t, amountCents, 0);
};

// The amounts are separate fields, and nothing here derives one from another or checks that they
// add up.
struct BillingInvoice {
  RECORD(BillingInvoice);
  LENIENT_FIELD(std::int64_t, id, 0);
  FIELD(std::string, invoiceNumber, "");
  FIELD(std::optional<std::string>, orderRef);
  FIELD(std::optional<std::string>, kind);
  FIELD(std::string, status, "");
  LENIENT_FIELD(std::int64_t, subtotalCents, 0);
  LENIENT_FIELD(std::int64_t, creditCents, 0);
  // 1500 is 15 percent, so divide by 10000 to get the factor.
  LENIENT_FIELD(std::int64_t, vatRateBps, 0);  ///< hundredths of a percent
  LENIENT_FIELD(std::int64_t, vatCents, 0);
  LENIENT_FIELD(std::int64_t, totalCents, 0);
  FIELD(std::string, currency, "BDT");
  FIELD(std::optional<std::string>, packageCode);
  FIELD(std::optional<BillingCycle>, cycle);
  FIELD(std::optional<std::int64_t>, seats);
  LENIENT_FIELD(std::optional<Time>, periodStartsAt);
  LENIENT_FIELD(std::optional<Time>, periodEndsAt);
  LENIENT_FIELD(std::optional<Time>, issuedAt);
  LENIENT_FIELD(std::optional<Time>, dueAt);
  LENIENT_FIELD(std::optional<Time>, paidAt);
  LENIENT_FIELD(std::vector<BillingInvoiceLine>, lines);
};

/// What a purchase or a change will cost.
struct BillingQuote {
  RECORD(BillingQuote);
  FIELD(std::string, kind, "NEW");  ///< or "UPGRADE", "RENEWAL", "ADD_SEATS"
  FIELD(std::optional<std::string>, packageCode);
  FIELD(std::optional<std::string>, packageName);
  // Starts as monthly, whereas the cycle of an invoice or a subscription may be none.
  FIELD(BillingCycle, cycle, BillingCycle::monthly);
  LENIENT_FIELD(std::int64_t, seats, 0);
  LENIENT_FIELD(std::int64_t, chargedSeats, 0);
  LENIENT_FIELD(std::int64_t, unitPriceCents, 0);
  LENIENT_FIELD(std::int64_t, subtotalCents, 0);
  LENIENT_FIELD(std::int64_t, creditCents, 0);
  // In the same unit as on an invoice: 750 is 7.5 percent.
  LENIENT_FIELD(std::int64_t, vatRateBps, 0);
  LENIENT_FIELD(std::int64_t, vatCents, 0);
  LENIENT_FIELD(std::int64_t, totalCents, 0);
  FIELD(std::string, currency, "BDT");
  LENIENT_FIELD(std::optional<Time>, periodStartsAt);
  LENIENT_FIELD(std::optional<Time>, periodEndsAt);

  // Compares the exact text, so a quote that keeps the initial "NEW" gives false.
  bool isAddSeats() const { return kind == "ADD_SEATS"; }
};

/// Where invoices go.
struct BillingProfile {
  RECORD(BillingProfile);
  FIELD(std::string, name, "");
  FIELD(std::string, email, "");
  FIELD(std::string, phone, "");
  FIELD(std::string, addressLine, "");
  FIELD(std::string, city, "");
  FIELD(std::string, postcode, "");
  FIELD(std::string, country, "");
};

// How far the payment of an order has come. `status` is free text, and the methods below recognise
// two values of it.
struct PaymentOrderStatus {
  RECORD(PaymentOrderStatus);
  FIELD(std::string, orderRef, "");
  FIELD(std::optional<std::string>, kind);
  // Starts as pending, so an order without a known status is never taken for paid.
  FIELD(std::string, status, "PENDING");
  FIELD(std::string, packageCode, "");
  LENIENT_FIELD(std::int64_t, seats, 0);
  LENIENT_FIELD(std::int64_t, totalCents, 0);
  FIELD(std::string, currency, "BDT");
  LENIENT_FIELD(std::optional<Time>, periodEndsAt);

  bool isPaid() const { return status == "PAID"; }
  // Not the opposite of isPaid: for a status other than these two, both are false. Code that waits
  // while this is true also stops on such a status.
  bool isPending() const { return status == "PENDING"; }
};

}  // namespace app
