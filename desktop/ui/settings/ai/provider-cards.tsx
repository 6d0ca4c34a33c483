/*
 * Sorts the configurations into active subscriptions and those paid by use, and shows each kind in
 * a section of its own. A section without entries is left out, and if both are empty, a hint with
 * a button takes their place. Both kinds of card share one frame with name, platform and badges; a
 * subscription fills it with its expiry and three quotas, the other kind with three amounts spent.
 */
import { Bot } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { formatDesktopDate } from "../../kit/dates/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { Badge, EmptyState } from "../../kit/states/index.ts";
import type { ProviderGroup, ProviderSubscription } from "../../server/index.ts";
import { SettingCard } from "../setting-rows.tsx";
import { formatUsd, isPayAsYouGo } from "./catalog.ts";
import styles from "./provider-cards.module.css";
import { QuotaProgress } from "./quota-progress.tsx";
import { WebSettingsButton } from "./web-settings-button.tsx";

/** What each configuration has used so far. */
export function ProviderCards({ groups }: { groups: ProviderGroup[] }) {
  const { t } = useTranslation("desktop");
  // Yields the subscription along with its group, so that the card gets one that is known to
  // exist. A plain filter would leave it optional for the type checker.
  const subscribed = groups.flatMap((group) => {
    const { subscriptionType, subscription } = group;
    const isSubscribed = subscriptionType === "subscription" && subscription?.status === "active";
    return isSubscribed ? [{ group, subscription }] : [];
  });
  // The two lists can't overlap, as this one excludes the type "subscription". A group may be in
  // neither: a subscription that isn't active, or another type whose key is disabled.
  const paidByUse = groups.filter(isPayAsYouGo);
  if (subscribed.length === 0 && paidByUse.length === 0) {
    return (
      <EmptyState
        icon={<Bot />}
        title={t("noActiveAiConfiguration")}
        description={t("noActiveAiConfigurationDescription")}
        actions={<WebSettingsButton isNextStep />}
      />
    );
  }
  return (
    <>
      {subscribed.length > 0 && (
        <PanelSection title={t("subscribedPlans")} description={t("subscribedPlansDescription")}>
          <div className={styles.cards}>
            {subscribed.map(({ group, subscription }) => (
              <SubscriptionSummaryCard
                key={group.groupId}
                group={group}
                subscription={subscription}
              />
            ))}
          </div>
        </PanelSection>
      )}
      {paidByUse.length > 0 && (
        <PanelSection
          title={t("enabledPayAsYouGo")}
          description={t("enabledPayAsYouGoDescription")}
        >
          <div className={styles.cards}>
            {paidByUse.map((group) => (
              <BalanceUsageSummaryCard key={group.groupId} group={group} />
            ))}
          </div>
        </PanelSection>
      )}
    </>
  );
}

interface SubscriptionSummaryCardProps {
  group: ProviderGroup;
  /**
   * Passed separately because it is optional on the group; the list above has already checked that
   * it is there.
   */
  subscription: ProviderSubscription;
}

/**
 * The names of the quota fields are put together from the period: "daily" reads dailyLimitUsd,
 * dailyUsageUsd and dailyRemainingUsd. The period is also the key of its label, so renaming any of
 * these has to keep the pattern.
 */
function SubscriptionSummaryCard({ group, subscription }: SubscriptionSummaryCardProps) {
  const { t } = useTranslation("desktop");
  // No expiry means that the subscription is valid for ever. One that is there but can't be
  // formatted is shown as not provided, so that it isn't mistaken for endless.
  const { expiresAt } = subscription;
  return (
    <GroupCard group={group} badges={<Badge variant="success">{t("subscribing")}</Badge>}>
      <dl>
        <div>
          <dt>{t("expiryTime")}</dt>
          <dd>
            {expiresAt ? (formatDesktopDate(expiresAt) ?? t("notProvided")) : t("validForever")}
          </dd>
        </div>
      </dl>
      {(["daily", "weekly", "monthly"] as const).map((period) => (
        <QuotaProgress
          key={period}
          label={t(period)}
          limit={subscription[`${period}LimitUsd`]}
          usage={subscription[`${period}UsageUsd`]}
          remaining={subscription[`${period}RemainingUsd`]}
        />
      ))}
    </GroupCard>
  );
}

function BalanceUsageSummaryCard({ group }: { group: ProviderGroup }) {
  const { t } = useTranslation("desktop");
  // A group without any usage record shows zero three times instead of failing. The defaults also
  // stand in for single amounts that are undefined.
  const { todayUsd = 0, last30DaysUsd = 0, totalUsd = 0 } = group.balanceUsage ?? {};
  const badges = (
    <>
      <Badge>{t("payAsYouGo")}</Badge>
      <Badge variant="success">{t("inUse")}</Badge>
    </>
  );
  return (
    <GroupCard group={group} badges={badges}>
      <dl>
        <UsageMetric label={t("todayUsage")} value={todayUsd} />
        <UsageMetric label={t("last30DaysUsage")} value={last30DaysUsd} />
        <UsageMetric label={t("totalUsage")} value={totalUsd} />
      </dl>
    </GroupCard>
  );
}

/**
 * Must stand inside a dl, as it renders one pair of term and value; the div around them is allowed
 * there and keeps the pair together.
 */
function UsageMetric({ label, value }: { label: string; value: number }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{formatUsd(value)}</dd>
    </div>
  );
}

interface GroupCardProps {
  group: ProviderGroup;
  /**
   * Placed behind the badge of the platform, in the header.
   */
  badges: ReactNode;
  children: ReactNode;
}

/**
 * The full name is also the tooltip of the heading. An empty platform gets the same substitute
 * label as a missing one.
 */
function GroupCard({ group: { name, platform }, badges, children }: GroupCardProps) {
  const { t } = useTranslation("desktop");
  return (
    <SettingCard className={styles.card}>
      <header>
        <h4 title={name}>{name}</h4>
        <Badge>{platform || t("unlabeledPlatform")}</Badge>
        {badges}
      </header>
      {children}
    </SettingCard>
  );
}
