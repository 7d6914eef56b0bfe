import { IconButton, Menu, useLabels } from '@pelora/clients-ui';
import { type MessageDescriptor, messagesDescriptors, type MessageValues } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ComponentType, ReactNode } from 'react';

import { useMessages } from '../messages/MessagesProvider';
import { PanelFrame, type PanelFrameProps } from './PanelFrame';

export type AsideContentProps = PanelFrameProps & {
  /** Stands in a menu of the header. */
  additionalContent?: ReactNode;
  headerContent?: ReactNode;
  onClickClose?: () => void;
};

export type AsideContentOptions<Props> = Omit<
  AsideContentProps,
  'title' | 'children' | 'additionalContent' | 'headerContent'
> & {
  title: MessageDescriptor;
  /** May read stores: the title follows them. */
  getTitleValues?: () => MessageValues | undefined;
  /** Gets the properties of the panel. */
  Content: ComponentType<Props>;
  HeaderContent?: ComponentType;
  AdditionalContent?: ComponentType;
};

/** The "more" button of a panel's header, and its menu. */
export function AsideMenu({ children }: { children?: ReactNode }) {
  const { actions } = useLabels();
  return (
    <Menu
      placement="bottom-end"
      renderAnchor={({ isActive, toggle }) => (
        <IconButton icon="more_horiz" size="medium" title={actions} active={isActive} onClick={toggle} />
      )}
    >
      {children}
    </Menu>
  );
}

/** The frame of a panel in the side column. */
export function AsideContent({ additionalContent, headerContent, onClickClose, ...frame }: AsideContentProps) {
  const formatMessage = useMessages();
  const controls = (
    <>
      {additionalContent && <AsideMenu>{additionalContent}</AsideMenu>}
      {headerContent}
      {onClickClose && (
        <IconButton
          icon="close"
          size="medium"
          title={formatMessage(messagesDescriptors.close)}
          onClick={() => onClickClose()}
        />
      )}
    </>
  );
  return <PanelFrame {...frame} end={controls} />;
}

/** Makes a panel of the side column from its title and its parts. */
export function createAsideContentObserver<Props extends object = object>({
  title,
  getTitleValues,
  Content,
  HeaderContent,
  AdditionalContent,
  ...frame
}: AsideContentOptions<Props>): ComponentType<Props> {
  return observer(function AsidePanel(props: Props) {
    const formatMessage = useMessages();
    return (
      <AsideContent
        {...frame}
        title={formatMessage(title, getTitleValues?.())}
        additionalContent={AdditionalContent && <AdditionalContent />}
        headerContent={HeaderContent && <HeaderContent />}
      >
        <Content {...props} />
      </AsideContent>
    );
  });
}
