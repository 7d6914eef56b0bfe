/*
 * Shows the row with an icon and a short text.
 */
import { InfoRow } from './InfoRow';

export const Plain = () => <InfoRow icon="info_outline">How the picture is sent</InfoRow>;
