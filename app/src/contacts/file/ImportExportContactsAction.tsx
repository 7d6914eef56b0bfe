/*
 * Offers the menu entries for importing contacts from a JSON file and exporting them to one. An
 * import goes through an importer, which is made when the entries appear and destroyed when they
 * go; an export builds its file from the store and saves it directly. The parent hears of an
 * import's start and end, and of an export's end only.
 */
import { FileInput, List } from '@pelora/clients-ui';
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';

import { saveFile, useMessages } from '../../shared';
import { panelBlock } from '../lists/listParts';
import { MenuEntry } from '../panels/MenuEntry';
import type { WithPorts } from '../ports';
import { buildContactsExportFile } from './contactsFile';
import { createContactsImporter } from './createContactsImporter';

/** A file whose reading ends after these entries have left the screen is dropped. */
export const ImportExportContactsAction = observer(function ImportExportContactsAction({
  ports: { contactsStore, notificator },
  onImportStart,
  onEnd,
}: WithPorts & { onImportStart: () => void; onEnd: () => void }) {
  const formatMessage = useMessages();
  // A ref, since only the event handler needs the importer and nothing has to be drawn again for
  // it.
  const importer = useRef<ReturnType<typeof createContactsImporter>>(undefined);
  useEffect(() => {
    const created = createContactsImporter(contactsStore, notificator);
    importer.current = created;
    return () => created.destroy();
  }, [contactsStore, notificator]);

  // Both entries wait for the sync, so that a file isn't built from, or merged into, contacts that
  // are still loading.
  const disabled = !contactsStore.isSynced;
  const importFile = ([file]: File[]) => {
    // An empty choice ends here, before the parent is told of a start that would have no end.
    if (!file) return;
    onImportStart();
    void importer.current?.importFile(file).then(onEnd);
  };
  const exportFile = () => {
    saveFile(buildContactsExportFile(contactsStore));
    onEnd();
  };

  return (
    <>
      <div className={panelBlock.element('import')}>
        <FileInput
          accept="application/json, .json"
          title={formatMessage(messagesDescriptors.importContacts)}
          disabled={disabled}
          onChange={importFile}
        >
          <List compact>
            <MenuEntry icon="publish" label={messagesDescriptors.importContacts} />
          </List>
        </FileInput>
      </div>
      <List compact>
        <MenuEntry icon="get_app" label={messagesDescriptors.exportContacts} disabled={disabled} onClick={exportFile} />
      </List>
    </>
  );
});
