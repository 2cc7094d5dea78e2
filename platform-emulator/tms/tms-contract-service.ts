/*
 * Answers the fleet billing calls about prices, contracts, usage and payment methods. A call on an
 * existing contract resolves the caller's fleet, fetches the contract and settles it to the
 * present before looking at it, so handlers judge its current state. Checks come first, then the
 * change, made directly on the contract or through the shared change rules. Apart from starting a
 * contract, handlers do not put the result back, so they rely on the store handing out the object
 * it keeps. The preview works on a clone for that reason.
 */
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import type { FleetBillingService } from "#sdk/gen/payments/v1/fleet_billing_pb";
import { BillingDetailField, BillingReadinessStatus } from "#sdk/gen/payments/v1/payments_common_pb";
import {
  TmsCheckoutStatus,
  TmsCommitmentState,
  TmsContactRole,
  type TmsContract,
  TmsContractChangeSchema,
  TmsContractSchema,
  TmsDirectDebitSetupSchema,
  TmsPaymentMethodSchema,
  TmsPaymentMethodType,
  TmsProductScope,
  TmsSubscriptionState,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsAudience, TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import type { Backend } from "../backend";
import { issuerOf } from "../invoicing/document-issuer";
import { beginCardSetup, savedCard } from "../payments/card-setups";
import { TMS_OFFERS, TMS_PRICE_LIST } from "../payments/tms-price-list";
import { callerWith } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { changeContract, commit, settleContract, undoCancellation } from "./tms-contract-changes";
import { modulePrice, monthlyInvoice, PRICES } from "./tms-costs";
import { mandateText } from "./tms-mandate";
import { addDays, monthStart } from "./tms-months";
import { monthlyUse, ordersIn } from "./tms-use";

/** Set to have a platform that does not offer contracts yet, so that fleets subscribe to fixed plans. */
export const TMS_NOT_LAUNCHED = "tms/not-launched";

/**
 * A commitment must name exactly this version, so raising it turns away clients that still show
 * the earlier terms.
 */
const TERMS_VERSION = "2.8";
/**
 * In cents, and itself still allowed: the highest cap is 1,000 in whole currency units.
 */
const MAX_CAP_CENTS = 100_000n;
const { SEPA_DEBIT, CARD } = TmsPaymentMethodType;

const refuse = (reason: RefusalReason, message: string, metadata?: Record<string, string>) =>
  refusal(Code.FailedPrecondition, reason, message, metadata);

/** A fleet's contract as it stands now. */
export function contractOf({ store, clock }: Backend, organizationId: string): TmsContract | undefined {
  const contract = store.tmsContracts.get(organizationId);
  // Settling on each read is what makes trials, cancellations and direct debits move on; code that
  // reads the store directly sees the contract as it was last left.
  return contract && settleContract(contract, clock.now());
}

/** The published prices, and the contract of each fleet. */
export function tmsContractMethods(backend: Backend): Partial<ServiceImpl<typeof FleetBillingService>> {
  const { store, clock } = backend;
  // Read anew on each call, so the flag can be switched while the emulator runs. An unset flag
  // means launched.
  const isLaunched = () => store.values.get(TMS_NOT_LAUNCHED) !== true;
  // Later lookups use the organization that callerWith returns, not the id in the request.
  const fleetOf = (context: HandlerContext, organizationId: string) =>
    callerWith(context, "fleetBilling", organizationId).organizationId;

  function held(context: HandlerContext, organizationId: string): TmsContract {
    const contract = contractOf(backend, fleetOf(context, organizationId));
    if (!contract) throw notFound("contract");
    return contract;
  }

  /** Which details an invoice still lacks, and who would receive it. */
  function readinessOf(organizationId: string) {
    const { legalName, registeredAddress: office } = issuerOf(backend, organizationId);
    // A revoked contact point does not count, even if it was verified before.
    const emails = store.contactPoints.list(organizationId).filter(({ verified, revokedAt }) => verified && !revokedAt);
    const owner = backend.accounts.member.find((row) => row.organizationId === organizationId && row.role === "owner");
    // A fleet without an owner, or an owner without an address, gives an empty string, which
    // counts as missing below.
    const mainEmail = String(backend.accounts.user.find(({ id }) => id === owner?.userId)?.email ?? "");
    // Holds the enum for the readiness answer, the text code for the refusal on commitment, and
    // the value, where anything falsy is missing. The email entry is met by the owner's address or
    // by one usable contact point.
    const details: [BillingDetailField, string, unknown][] = [
      [BillingDetailField.LEGAL_NAME, "legal_name", legalName],
      [BillingDetailField.ADDRESS_LINE1, "address_line1", office?.line1],
      [BillingDetailField.POSTAL_CODE, "postal_code", office?.postalCode],
      [BillingDetailField.CITY, "city", office?.city],
      [BillingDetailField.COUNTRY_CODE, "country_code", office?.countryCode],
      [BillingDetailField.VERIFIED_BILLING_EMAIL, "verified_billing_email", mainEmail || emails.length > 0],
    ];
    const missing = details.filter(([, , value]) => !value);
    // Usable billing contacts replace the owner as recipients; the owner's address is used when
    // there are none, and without either the list is empty.
    return {
      missingFields: missing.map(([field]) => field),
      missingCodes: missing.map(([, code]) => code),
      recipients: emails.length
        ? emails.map(({ maskedAddress: email }) => ({ email, source: TmsContactRole.BILLING_CONTACT }))
        : mainEmail
          ? [{ email: mainEmail, source: TmsContactRole.MAIN_CONTACT }]
          : [],
    };
  }

  return {
    getTmsPriceList: ({ version }) => {
      // Before launch the answer is empty rather than an error.
      if (!isLaunched()) return {};
      // A request without a version, or with 0n, gets the current list.
      if (version && version !== TMS_PRICE_LIST.version) throw notFound("price list");
      return { priceList: TMS_PRICE_LIST, offers: TMS_OFFERS };
    },

    getTmsContract: ({ organizationId }, context) => {
      const contract = contractOf(backend, fleetOf(context, organizationId));
      // Having no contract is a normal answer here, whereas the handlers that use held refuse with
      // not found.
      return contract ? { contract } : {};
    },

    startTmsContract: ({ organizationId, path, term }, context) => {
      const fleetId = fleetOf(context, organizationId);
      if (!isLaunched()) throw refuse("TMS_NOT_LAUNCHED", "contracts are not offered yet");
      // An ended contract stays in the store and blocks a new start too.
      if (store.tmsContracts.get(fleetId)) {
        throw refusal(Code.AlreadyExists, "CONTRACT_EXISTS", "the fleet has a contract");
      }
      if (!path) throw invalid("say what the contract is about");
      const isProofOnly = path === TmsProductScope.PROOF_ONLY;
      // The two paths have their own trial lengths. A proof-only contract also starts without
      // modules.
      const days = (isProofOnly ? PRICES.proofOnly : PRICES.disposition).trialDays;
      const trialEndsAt = timestampFromDate(addDays(clock.now(), days));
      // A free start opens everything.
      const modules = PRICES.modules
        .filter(({ audience }) => audience === TmsAudience.FLEET && !isProofOnly)
        .map(({ id: moduleId }) => ({ moduleId, state: TmsSubscriptionState.TRIAL, until: trialEndsAt }));
      const contract = create(TmsContractSchema, {
        organizationId: fleetId,
        state: TmsCommitmentState.FREE_START,
        path,
        term: term || TmsBillingTerm.MONTHLY,
        trialEndsAt,
        priceListVersion: TMS_PRICE_LIST.version ?? 0n,
        modules,
      });
      return { contract: store.tmsContracts.put(fleetId, contract, fleetId) };
    },

    getTmsUsage: ({ organizationId }, context) => {
      const contract = held(context, organizationId);
      const now = clock.now();
      // From the first of this month to the first of the next, so the figures cover the running
      // month.
      const month: [Date, Date] = [monthStart(now), monthStart(now, 1)];
      const use = monthlyUse(store, contract, month);
      const recentUnits = ordersIn(store, contract.organizationId, [monthStart(now, -1), month[0]]);
      const projectedInvoice = monthlyInvoice(contract, month, use);
      // Last month's units and the projected invoice are left out when there is nothing to report.
      // For a meter, the allowance comes from the first contract module whose price lists it, and
      // is 0n if none does.
      return {
        monthStart: timestampFromDate(month[0]),
        monthEnd: timestampFromDate(month[1]),
        units: use.orders,
        ...(recentUnits > 0n && { recentUnits }),
        meters: use.meters.map(({ meter, units }) => ({
          meter,
          units,
          includedUnits:
            contract.modules
              .flatMap(({ moduleId }) => modulePrice(moduleId)?.usage ?? [])
              .find((price) => price.meter === meter)?.includedUnits ?? 0n,
        })),
        ...(projectedInvoice && { projectedInvoice }),
        disposition: PRICES.disposition,
      };
    },

    previewTmsContractChange: ({ organizationId, change }, context) => {
      // changeContract alters what it is given, so it gets a copy. A change that would be refused
      // for real is refused here with the same error.
      const contract = clone(TmsContractSchema, held(context, organizationId));
      const now = clock.now();
      // A request without a change becomes an empty one, which changeContract rejects as invalid.
      const effectiveAt = changeContract(contract, change ?? create(TmsContractChangeSchema), now);
      const [start, next, after] = [monthStart(now), monthStart(now, 1), monthStart(now, 2)];
      const use = monthlyUse(store, contract, [start, next]);
      const thisMonth = monthlyInvoice(contract, [start, next], use);
      // A month in which all that is still free is paid for.
      const settled = clone(TmsContractSchema, contract);
      // This second copy keeps the adjustments out of the contract that goes back in the answer.
      // Dropping both dates removes the free period and the coming end from the sample month.
      settled.trialEndsAt = undefined;
      settled.endsAt = undefined;
      // A term still waiting to take over is priced as if it already had.
      settled.term = contract.nextTerm || contract.term;
      // Modules being switched off are gone by then; the rest, trials included, count as active
      // with no free period left.
      settled.modules = settled.modules
        .filter(({ state }) => state !== TmsSubscriptionState.ENDING)
        .map((module) => Object.assign(module, { state: TmsSubscriptionState.ACTIVE, until: undefined }));
      // Takes this month's orders so far as the volume, and no metered use.
      const fullMonth = monthlyInvoice(settled, [next, after], { orders: use.orders, meters: [] });
      return {
        effectiveAt: timestampFromDate(effectiveAt),
        ...(thisMonth && { thisMonth }),
        ...(fullMonth && { fullMonth }),
        contract,
      };
    },

    getTmsBillingReadiness: ({ organizationId }, context) => {
      const { missingFields, recipients } = readinessOf(fleetOf(context, organizationId));
      const state = missingFields.length > 0 ? BillingReadinessStatus.INCOMPLETE : BillingReadinessStatus.READY;
      return { state, missingFields, recipients };
    },

    commitTmsContract: (request, context) => {
      const contract = held(context, request.organizationId);
      // The checks run before commit touches the contract. The refusal names the missing details
      // as one comma-separated string in its metadata.
      const { missingCodes } = readinessOf(contract.organizationId);
      if (missingCodes.length > 0) {
        throw refuse("BILLING_DETAILS_INCOMPLETE", "invoice details are missing", { missing: missingCodes.join(",") });
      }
      if (request.priceListVersion !== TMS_PRICE_LIST.version) {
        throw refuse("PRICE_LIST_CHANGED", "there are new prices");
      }
      if (request.termsVersion !== TERMS_VERSION) throw refuse("TERMS_CHANGED", "there are new terms");
      const { paymentMethod, directDebitSetup } = contract;
      const isReady = paymentMethod?.active && paymentMethod.method === request.collectionMethod;
      // A direct debit the bank has yet to confirm is enough to commit; settleContract installs it
      // as the payment method later. A failed setup is not enough.
      const isComing = request.collectionMethod === SEPA_DEBIT && directDebitSetup?.state === TmsCheckoutStatus.PENDING;
      if (!isReady && !isComing) throw refuse("PAYMENT_METHOD_REQUIRED", "a payment method is missing");
      // Refuses a contract that is concluded already, so the settings below are written only after
      // it succeeds. The kept ids decide the modules: those left out are removed, and an empty
      // list leaves none.
      commit(contract, request.term, clock.now(), request.keepModuleIds);
      contract.collectionMethod = request.collectionMethod;
      contract.volumeCeilingUnits = request.volumeCeilingUnits;
      contract.volumeCeilingOverage = request.volumeCeilingOverage;
      return { contract };
    },

    changeTmsContractModule: ({ organizationId, moduleId, action }, context) => {
      const contract = held(context, organizationId);
      // Wrapped as a general change so that the preview and the real call follow the same rules.
      const change = create(TmsContractChangeSchema, { change: { case: "module", value: { moduleId, action } } });
      changeContract(contract, change, clock.now());
      return { contract };
    },

    changeTmsContractTerm: ({ organizationId, term }, context) => {
      const contract = held(context, organizationId);
      // The effective date that comes back is not passed on; a waiting switch shows in the
      // contract's nextTerm and nextTermFrom.
      changeContract(contract, create(TmsContractChangeSchema, { change: { case: "term", value: term } }), clock.now());
      return { contract };
    },

    cancelTmsContract: ({ organizationId }, context) => {
      const contract = held(context, organizationId);
      // The contract runs on until endsAt and becomes ended when it is next read after that.
      changeContract(contract, create(TmsContractChangeSchema, { change: { case: "cancel", value: {} } }), clock.now());
      return { contract };
    },

    undoTmsContractCancellation: ({ organizationId }, context) => {
      const contract = held(context, organizationId);
      // Does nothing unless a cancellation is running; the contract comes back either way.
      undoCancellation(contract);
      return { contract };
    },

    setTmsUsageCap: ({ organizationId, aiOverageCapCents }, context) => {
      const contract = held(context, organizationId);
      // Both ends are allowed, 0n and 100,000n. The refusal carries the highest value so that a
      // client can show it.
      if (aiOverageCapCents < 0n || aiOverageCapCents > MAX_CAP_CENTS) {
        throw refusal(Code.OutOfRange, "USAGE_CAP_OUT_OF_RANGE", "the limit is too high", {
          max_cents: String(MAX_CAP_CENTS),
        });
      }
      contract.aiOverageCapCents = aiOverageCapCents;
      return { contract };
    },

    setTmsVolumeCeiling: ({ organizationId, volumeCeilingUnits, volumeCeilingOverage }, context) => {
      const contract = held(context, organizationId);
      // Zero is accepted, and there is no upper bound.
      if (volumeCeilingUnits < 0n) throw invalid("a limit is no less than nothing");
      Object.assign(contract, { volumeCeilingUnits, volumeCeilingOverage });
      return { contract };
    },

    setTmsCollectionMethod: ({ organizationId, collectionMethod }, context) => {
      const contract = held(context, organizationId);
      const { paymentMethod } = contract;
      // Stricter than committing: a pending direct debit does not count until it has become the
      // active payment method.
      if (!paymentMethod?.active || paymentMethod.method !== collectionMethod) {
        throw refuse("PAYMENT_METHOD_REQUIRED", "set this payment method up first");
      }
      contract.collectionMethod = collectionMethod;
      return { contract };
    },

    getTmsMandateText: ({ locale }) => mandateText(locale === "de" ? "de" : "en"),

    setTmsDirectDebit: ({ organizationId, ...mandate }, context) => {
      const contract = held(context, organizationId);
      // Must map locales as getTmsMandateText does, with English for everything but "de", so that
      // the version is compared with the text the fleet was shown.
      const { version } = mandateText(mandate.mandateLocale === "de" ? "de" : "en");
      if (mandate.mandateTextVersion !== version) throw refuse("MANDATE_TEXT_CHANGED", "there is a new text");
      // Matches the shape of an IBAN: two capitals, two digits, then 11 to 30 capitals or digits,
      // 15 to 34 characters in total. Spaces and small letters fail.
      if (!mandate.accountHolderName || !/^[A-Z]{2}\d{2}[A-Z0-9]{11,30}$/.test(mandate.iban)) {
        throw refusal(Code.InvalidArgument, "BANK_DETAILS_INVALID", "the bank does not know this account");
      }
      // Replaces an earlier setup, a failed one included. The contract keeps just the last four
      // characters of the IBAN, and the old payment method stays in force until settleContract
      // finds the new one confirmed.
      contract.directDebitSetup = create(TmsDirectDebitSetupSchema, {
        state: TmsCheckoutStatus.PENDING,
        ibanLast4: mandate.iban.slice(-4),
        acceptedAt: timestampFromDate(clock.now()),
      });
      return { contract };
    },

    createTmsSetupIntent: ({ organizationId }, context) => ({
      clientSecret: beginCardSetup(backend, held(context, organizationId).organizationId),
    }),

    setTmsPaymentMethod: ({ organizationId, setupIntentId }, context) => {
      const contract = held(context, organizationId);
      const card = savedCard(backend, contract.organizationId, setupIntentId);
      if (!card) throw refuse("PAYMENT_METHOD_REQUIRED", "the card is not confirmed");
      contract.paymentMethod = create(TmsPaymentMethodSchema, { method: CARD, active: true, ...card });
      contract.collectionMethod = CARD;
      // A direct debit left pending would replace this card once settleContract confirmed it.
      contract.directDebitSetup = undefined;
      return { contract };
    },
  };
}
