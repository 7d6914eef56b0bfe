/*
 * Shows the main menu as a dropdown, with rows that open dialogs and, if the host handles theme
 * changes, a group of theme buttons. The chosen theme isn't kept here: a click calls
 * `onThemeChange`, and the pressed button follows from the `themeSetting` that comes back.
 */
import { Icon } from '@pelora/clients-ui';

import { useEditor, useTexts } from '../context';
import type { WhiteboardEditorProps } from '../port';
import { BarButton } from './Bar';
import { Dropdown, dropdown } from './Dropdown';

/**
 * Pairs of dialog and icon. `as const` keeps the names literal, so that `${dialog}.title` can be
 * checked as a text's key. A new entry needs such a text.
 */
const ENTRIES = [
  ['library', 'collections_bookmark'],
  ['export', 'file_download'],
  ['stats', 'bar_chart'],
] as const;
const THEMES = [
  ['light', 'light_mode'],
  ['dark', 'dark_mode'],
  ['system', 'computer'],
] as const;

/**
 * Without `onThemeChange` the theme row is left out, as its buttons would have nothing to call.
 */
export function MainMenu({
  themeSetting,
  onThemeChange,
}: Pick<WhiteboardEditorProps, 'themeSetting' | 'onThemeChange'>) {
  const editor = useEditor();
  const text = useTexts();
  return (
    <Dropdown label={text('menu.title')} face={<Icon icon="menu" size="inherit" />} side="start">
      {(close) => (
        <>
          {ENTRIES.map(([dialog, icon]) => (
            <button
              key={dialog}
              type="button"
              className={dropdown.element('row')}
              onClick={() => {
                // Closing comes first because it focuses the menu's button. The other way round,
                // it could take the focus from the dialog. The theme buttons don't close the menu,
                // so several themes can be tried in a row.
                close();
                editor.show({ dialog });
              }}
            >
              <Icon icon={icon} size="inherit" />
              <span className={dropdown.element('label')}>{text(`${dialog}.title`)}</span>
            </button>
          ))}
          {onThemeChange && (
            <div className={dropdown.element('row')} role="group" aria-label={text('theme.title')}>
              <Icon icon="contrast" size="inherit" />
              <span className={dropdown.element('label')}>{text('theme.title')}</span>
              {THEMES.map(([setting, icon]) => (
                <BarButton
                  key={setting}
                  icon={icon}
                  title={text(`theme.${setting}`)}
                  pressed={setting === themeSetting}
                  onClick={() => onThemeChange(setting)}
                />
              ))}
            </div>
          )}
        </>
      )}
    </Dropdown>
  );
}
