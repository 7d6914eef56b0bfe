/*
 * Shows the file chooser enabled and disabled, each around an icon with text and limited to the
 * .csv extension.
 */
import { IconText } from '../../icons/IconText/IconText';
import { FileInput } from './FileInput';

export const States = () => (
  <>
    <FileInput title="Import contacts" accept=".csv">
      <IconText icon="upload_file">Import contacts</IconText>
    </FileInput>
    <FileInput title="Import groups" accept=".csv" disabled>
      <IconText icon="upload_file">Import groups</IconText>
    </FileInput>
  </>
);
