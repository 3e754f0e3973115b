/** What a person may pick as a file of the firm. */
export const ASSET_UPLOAD_ACCEPT =
  '.pdf,.doc,.docx,.xls,.xlsx,.xlsm,.ppt,.pptx,.odt,.ods,.rtf,.csv,.tsv,.txt,.json,.xml,.eml,.msg,' +
  '.png,.jpg,.jpeg,.gif,.webp,.bmp,.tif,.tiff,.heic,.heif,.zip';
