/*
 * Stories for links within a text and for buttons that look like links.
 */
import { Text } from '../Text/Text';
import { Link, LinkButton } from './Link';

/**
 * The explicit `{' '}` keeps the space before the second link, which JSX would drop at the line
 * break.
 */
export const Links = () => (
  <Text>
    Read the <Link href="https://example.org">release notes</Link>, or what{' '}
    <Link href="https://example.org" type="linkText">
      others say
    </Link>
    .
  </Text>
);

export const Buttons = () => (
  <>
    <LinkButton>Forgot your password?</LinkButton>
    <LinkButton size="small">Show all</LinkButton>
    <LinkButton disabled>Send again</LinkButton>
    <div style={{ width: 200 }}>
      <LinkButton type="menu">Sign out</LinkButton>
    </div>
  </>
);
