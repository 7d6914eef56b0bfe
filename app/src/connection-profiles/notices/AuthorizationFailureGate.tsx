/*
 * Stands between the account's sign-in state and the content that needs it. The gate picks one of
 * three views: a loader while a sign-in runs or is about to, the children once authorized, and
 * otherwise a card with the reason and the ways on. A server or certificate fault is told inside
 * the loader, while the failure card finds its reason in the authorization state.
 */
import './notices.css';

import { observer } from 'mobx-react-lite';
import { useLayoutEffect, useRef, type ReactNode } from 'react';

import type { AuthorizationState } from '@pelora/auth-service';
import { CircularProgress, Heading, Icon, LinkButton, Text, useFormatMessage, WidgetCard } from '@pelora/clients-ui';
import { uiMessagesDescriptors as texts } from '@pelora/translations';

import { TOUR_TEST_IDS } from '../../test-ids';
import type { CertificateFault } from '../authorization/ServerCertificateWatch';
import { ServerFaultNote } from './ServerFaultNote';

type FailureCardProps = {
  store: { state: AuthorizationState };
  onClickEditProfile: () => void;
  onClickRetryAuthorization: () => void;
  /** There is a login without its password, so nothing has been tried yet. */
  hasMissingPassword?: () => boolean;
};

export type AuthorizationFailureGateProps = FailureCardProps & {
  /** The sign-in is still to begin, and has failed no more than one that is under way. */
  hasPendingStart?: () => boolean;
  /** What keeps it from its server. */
  getServerCertificateFault?: () => CertificateFault | undefined;
  children?: ReactNode;
};

/**
 * The status role has screen readers announce the card when they are idle, while the alert role of
 * FailureCard interrupts.
 */
function LoaderCard({ children }: { children?: ReactNode }) {
  const formatMessage = useFormatMessage();
  return (
    <div className="authorization-card" role="status" data-testid={TOUR_TEST_IDS.firstRun.overlays.connectingText}>
      <WidgetCard variant="centered">
        <div className="authorization-card__content">
          <CircularProgress active size="medium" color="primary" />
          <Text>{formatMessage(texts.connectionStatusOutgoingCall)}</Text>
          {children}
        </div>
      </WidgetCard>
    </div>
  );
}

/**
 * The order matters: an unknown error or a failed start comes before the certificate, and whatever
 * is left is put down to the name or password.
 */
function getReason(state: AuthorizationState) {
  if (state.getAuthorizationError() === 'UNKNOWN' || state.hasInitFailed()) return texts.unknownError;
  return state.hasCertificateCheckFailed() ? texts.serverCertificateTrustDeclined : texts.wrongUserOrPasswordInProfile;
}

const FailureCard = observer(function FailureCard({
  store: { state },
  onClickEditProfile,
  onClickRetryAuthorization,
  hasMissingPassword,
}: FailureCardProps) {
  const formatMessage = useFormatMessage();
  // A failed start goes first, as entering a password would not mend it. Without the optional
  // getter no password counts as missing.
  const needsPassword = !state.hasInitFailed() && hasMissingPassword?.() === true;
  // Being ready with no active key means that nothing has been tried. The card then shows the
  // neutral connectionSetup heading, with no warning, reason or retry.
  const hasFailed = !needsPassword && (!state.hasReady() || state.getActiveAuthorizationKey() !== undefined);
  const canRetry = hasFailed && (state.hasCanRetryInitialize() || state.hasCanRetryAuthorization());
  // The state is asked again at the click, as it may have moved on since the render. A failed
  // start is retried on the state itself and comes first; a sign-in is retried through the caller.
  const retry = () => {
    if (state.hasCanRetryInitialize()) state.retryInitialize();
    else if (state.hasCanRetryAuthorization()) onClickRetryAuthorization();
  };

  // "Retry" may go while it has the focus, which then stays in the card.
  const actionsRef = useRef<HTMLDivElement>(null);
  // Keeps the element after it has left the page. That is how the effect below can tell that the
  // focused button was removed.
  const lastFocusedRef = useRef<Element>(null);
  // Runs after the DOM has changed and before the browser paints. If "Retry" had the focus and is
  // gone, the browser has dropped the focus to the body, and the first remaining button takes it.
  // If the user has moved on to another element, or nothing in the card was ever focused, the
  // focus is left alone.
  useLayoutEffect(() => {
    if (!canRetry && lastFocusedRef.current?.isConnected === false && document.activeElement === document.body)
      actionsRef.current?.querySelector('button')?.focus();
  }, [canRetry]);

  return (
    <div className="authorization-card" role="alert" data-testid={TOUR_TEST_IDS.firstRun.overlays.failureText}>
      <WidgetCard variant="centered">
        <div className="authorization-card__content">
          {hasFailed && <Icon icon="warning" size="medium" color="secondary" />}
          <Heading type="widget">{formatMessage(hasFailed ? texts.authorizationError : texts.connectionSetup)}</Heading>
          {hasFailed && <Text color="gray">{formatMessage(getReason(state))}</Text>}
          {needsPassword && <Text color="gray">{formatMessage(texts.passwordNeededToSignIn)}</Text>}
          <div
            ref={actionsRef}
            className="authorization-card__actions"
            onFocus={({ target }) => (lastFocusedRef.current = target)}
          >
            <LinkButton type="menu" size="small" onClick={() => onClickEditProfile()}>
              {formatMessage(texts.authorize)}
            </LinkButton>
            {canRetry && (
              <LinkButton type="linkText" size="small" onClick={retry}>
                {formatMessage(texts.retry)}
              </LinkButton>
            )}
          </div>
        </div>
      </WidgetCard>
    </div>
  );
});

/** Shows its children once the account is signed in; until then that it is on its way, or what went wrong. */
export const AuthorizationFailureGate = observer(function AuthorizationFailureGate({
  children,
  hasPendingStart,
  getServerCertificateFault,
  ...card
}: AuthorizationFailureGateProps) {
  const { state } = card.store;
  // It stays while the server is asked again.
  const isServerAway = state.getAuthorizationError() === 'SERVER_UNAVAILABLE';
  // A certificate fault says more than a missing answer, so it wins when both hold.
  const fault = getServerCertificateFault?.() ?? (isServerAway ? 'noAnswer' : undefined);
  // Asked before hasAuthorized, so a sign-in under way hides the children even if the state still
  // counts as authorized. Swapping the two checks would leave them on screen.
  if (state.hasInFlight() || hasPendingStart?.())
    return (
      <LoaderCard>{fault && <ServerFaultNote fault={fault} onClickEditProfile={card.onClickEditProfile} />}</LoaderCard>
    );
  return state.hasAuthorized() ? children : <FailureCard {...card} />;
});
