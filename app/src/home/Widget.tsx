import './Widget.css';

import { createBlock, Icon, Text } from '@pelora/clients-ui';
import { type ReactNode, useId } from 'react';

const block = createBlock('home-widget');

type WidgetProps = {
  title?: string;
  testid: string;
  /** As high as its content, while the window has room. */
  isGrowing?: boolean;
  children: ReactNode;
};

/** A column of the home screen. */
export function Widget({ title, testid, isGrowing = false, children }: WidgetProps) {
  const titleId = useId();
  return (
    <section className={block({ growing: isGrowing })} aria-labelledby={title && titleId} data-testid={testid}>
      {title && (
        <h2 className={block.element('title')} id={titleId}>
          {title}
        </h2>
      )}
      {children}
    </section>
  );
}

export function WidgetCentre({ children }: { children: ReactNode }) {
  return <div className={block.element('centre')}>{children}</div>;
}

/** Says why there is nothing to list. */
export function WidgetHint({ icon, children }: { icon: string; children: string }) {
  return (
    <WidgetCentre>
      <Icon icon={icon} size="medium" color="disabled" />
      <Text centered color="hint">
        {children}
      </Text>
    </WidgetCentre>
  );
}
