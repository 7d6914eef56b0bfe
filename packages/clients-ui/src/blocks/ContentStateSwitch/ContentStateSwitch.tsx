/*
 * Chooses which of several nodes to show by calling predicates while rendering. Each component is
 * a MobX observer, so a change in observable state that its predicates have read renders it again.
 * The form variant hands its fields to the plain one as content: an initial load, an error or an
 * empty state replaces them, while saving only adds to them.
 */
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

type Predicate = () => boolean;

export type ContentStateSwitchProps = {
  /** Read from stores, which the component follows. The first that holds decides. */
  hasLoader?: Predicate;
  hasError?: Predicate;
  hasNoContent?: Predicate;
  loader?: ReactNode;
  error?: ReactNode;
  noContent?: ReactNode;
  content?: ReactNode;
};

export type FormContentStateSwitchProps = Omit<ContentStateSwitchProps, 'hasLoader' | 'loader' | 'content'> & {
  hasInitialLoader?: Predicate;
  hasSavingLoader: Predicate;
  initialLoader?: ReactNode;
  fields?: ReactNode;
  /** Stands after the fields, which stay. */
  savingLoader?: ReactNode;
};

/**
 * Also stands in where the form variant passes on an undefined `hasInitialLoader`, since a default
 * applies to undefined.
 */
const never = () => false;

export const ContentStateSwitch = observer(function ContentStateSwitch({
  hasLoader = never,
  hasError = never,
  hasNoContent = never,
  loader,
  error,
  noContent,
  content,
}: ContentStateSwitchProps) {
  // The order matters: while loading, `hasError` isn't even called, so an old error stays hidden.
  if (hasLoader()) return loader;
  if (hasError()) return error;
  return hasNoContent() ? noContent : content;
});

export const FormContentStateSwitch = observer(function FormContentStateSwitch({
  hasInitialLoader,
  hasSavingLoader,
  initialLoader,
  fields,
  savingLoader,
  ...states
}: FormContentStateSwitchProps) {
  return (
    <ContentStateSwitch
      {...states}
      hasLoader={hasInitialLoader}
      loader={initialLoader}
      content={
        <>
          {fields}
          <RenderIf hasRender={hasSavingLoader}>{savingLoader}</RenderIf>
        </>
      }
    />
  );
});

export const RenderIf = observer(function RenderIf({
  hasRender,
  children,
}: {
  hasRender: Predicate;
  children?: ReactNode;
}) {
  // Called here and not in the form, so that a change in saving doesn't render the fields again.
  return hasRender() ? children : null;
});
