import { AppFrame } from '@pelora/clients-ui';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

/** Holds the whole page. In compact mode the pointer hides while it rests. */
export const CompactFrame = observer(function CompactFrame({
  appSettingsState,
  children,
}: {
  appSettingsState: { readonly isCompactMode: boolean };
  children?: ReactNode;
}) {
  return <AppFrame isCompact={appSettingsState.isCompactMode}>{children}</AppFrame>;
});
