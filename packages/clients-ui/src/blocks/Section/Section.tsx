import type { ReactNode } from 'react';

import { FieldBox } from '../../fields/FieldBox/FieldBox';
import { LayoutGridCell, LayoutGridInner } from '../../layout/LayoutGrid/LayoutGrid';
import { TitleOverline } from '../../text/TitleOverline/TitleOverline';
import { Actions, ActionsItem } from '../Actions/Actions';
import { IndentationContainer } from '../IndentationContainer/IndentationContainer';

export type SectionProps = {
  title?: ReactNode;
  children?: ReactNode;
  /** Sets the content in a box for fields. */
  isBackground?: boolean;
};

export function SectionContent({ children }: { children?: ReactNode }) {
  return (
    <IndentationContainer top={false} right={false} left={false}>
      {children}
    </IndentationContainer>
  );
}

/** A part of a form or of a settings screen, under its title. */
export function Section({ title, children, isBackground = false }: SectionProps) {
  return (
    <>
      <TitleOverline>{title}</TitleOverline>
      <SectionContent>{isBackground ? <FieldBox>{children}</FieldBox> : children}</SectionContent>
    </>
  );
}

export type FieldBoxSectionProps = { children?: ReactNode; top?: boolean; bottom?: boolean };

/** Fields without a title, set off from what is above and below. */
export function FieldBoxSection({ children, top = false, bottom = false }: FieldBoxSectionProps) {
  return (
    <IndentationContainer top={top} bottom={bottom} right={false} left={false}>
      <FieldBox>{children}</FieldBox>
    </IndentationContainer>
  );
}

/** A field and what belongs to it, side by side. */
export function FieldPair({ leftField, rightField }: { leftField?: ReactNode; rightField?: ReactNode }) {
  return (
    <Actions>
      <ActionsItem>{leftField}</ActionsItem>
      {rightField}
    </Actions>
  );
}

/** Two halves, however little room there is. */
export function TwoColumns({ leftContent, rightContent }: { leftContent?: ReactNode; rightContent?: ReactNode }) {
  return (
    <LayoutGridInner noresponse>
      <LayoutGridCell noresponse span={6}>
        {leftContent}
      </LayoutGridCell>
      <LayoutGridCell noresponse span={6}>
        {rightContent}
      </LayoutGridCell>
    </LayoutGridInner>
  );
}
