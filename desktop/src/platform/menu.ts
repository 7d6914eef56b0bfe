export type MenuRole = 'cut' | 'copy' | 'paste' | 'selectAll' | 'quit';

/** One entry of a menu. Menus are plain data: to change one, set it again. */
export interface MenuItem {
  /** "normal" when left out, "submenu" when there is a submenu. */
  type?: 'normal' | 'separator' | 'checkbox' | 'radio' | 'submenu';
  label?: string;
  enabled?: boolean;
  checked?: boolean;
  /** The platform does the work; `click` is not called. */
  role?: MenuRole;
  submenu?: MenuItem[];
  /** `checked` is the state after the click. */
  click?: (item: { checked: boolean }) => void;
}
