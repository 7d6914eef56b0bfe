export type Command = {
  id: string;
  label: string;
  group?: string;
  available: boolean;
  icon?: string;
  /** Further words by which it is found. */
  aliases?: readonly string[];
  /** The names of the settings on the page that it opens. */
  settingLabels?: readonly string[];
  run(): void;
};

export type CommandSection = { readonly group?: string; readonly commands: readonly Command[] };

export interface PaletteCoreApi {
  getCommands(): readonly Command[];
  getLocale(): string;
  getIsAvailable(): boolean;
  selectCommand(id: string): void;
}
