/*
 * Mounts the gallery in a new element of the body.
 */
import { createRoot } from 'react-dom/client';

import { Gallery } from './Gallery';

createRoot(document.body.appendChild(document.createElement('div'))).render(<Gallery />);
