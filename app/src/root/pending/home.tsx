/*
 * Draws the two components it is handed, in a fixed order, and nothing else.
 */
import type { ComponentType } from 'react';

type Slots = Record<'ShouldUpdateInfo' | 'AuthorizationFailureGate', ComponentType>;

/**
 * Each call makes a new component type, which React would mount afresh.
 */
export function createHomeScreen(_parts: object, { ShouldUpdateInfo, AuthorizationFailureGate }: Slots): ComponentType {
  return () => (
    <>
      <ShouldUpdateInfo />
      <AuthorizationFailureGate />
    </>
  );
}
