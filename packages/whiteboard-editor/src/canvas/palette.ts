import type { AppState, Theme } from '../scene/appState';
import type { Color } from '../scene/elements';

/** Values and no variables of the page: an exported picture needs them too. Each reads at 4.5 : 1 on its ground. */
export const PALETTE: Record<Theme, Record<Color, string>> = {
  light: { ink: '#1c2027', red: '#d32f35', orange: '#b85c00', green: '#1b8044', blue: '#1f66db', purple: '#8146d4' },
  dark: { ink: '#eceef2', red: '#ff8585', orange: '#ffb454', green: '#5fd38d', blue: '#7cb1ff', purple: '#c4a0ff' },
};

const DARK_GROUND = '#17191d';

export const getGround = ({ theme, viewBackgroundColor }: Pick<AppState, 'theme' | 'viewBackgroundColor'>): string =>
  theme === 'dark' ? DARK_GROUND : viewBackgroundColor;
