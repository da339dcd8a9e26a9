/*
 * Opens the download centre without a group filter, leaving only permissions to narrow the cards.
 */
import { CentralDeDownloads } from './CentralDeDownloads'

export const LinksPage = () => (
  <CentralDeDownloads
    titulo="Central de Downloads"
    subtitulo="Os programas e aplicativos da empresa, sempre na última versão"
  />
)
