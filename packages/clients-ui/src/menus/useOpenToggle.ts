import { useCallback, useEffect, useState } from 'react';

export type OpenToggleOptions = {
  /** When given, this is the open state, and the owner changes it as `setParentOpen` asks. */
  parentOpen?: boolean;
  setParentOpen?: (isOpen: boolean) => void;
  /** Hears the state once at first, and then each change. */
  onChangeVisible?: (isOpen: boolean) => void;
};

export function useOpenToggle({ parentOpen, setParentOpen, onChangeVisible }: OpenToggleOptions = {}) {
  const [isOpenInside, setIsOpenInside] = useState(false);
  const isOpenToggle = parentOpen ?? isOpenInside;

  useEffect(() => {
    onChangeVisible?.(isOpenToggle);
  }, [isOpenToggle, onChangeVisible]);

  const setOpenToggle = useCallback(
    (isOpen: boolean) => {
      setIsOpenInside(isOpen);
      setParentOpen?.(isOpen);
    },
    [setParentOpen],
  );
  return {
    isOpenToggle,
    setOpenToggle,
    open: () => setOpenToggle(true),
    close: () => setOpenToggle(false),
    toggle: () => setOpenToggle(!isOpenToggle),
  };
}
