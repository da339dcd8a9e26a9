import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'

type Estornavel = Pick<DocumentoDoAlmoxarifado, 'estornadoPor' | 'estornaDocumentoId'>

/** Um documento estornado e o estorno dele somem juntos de toda conta. */
export const documentoVale = ({ estornadoPor, estornaDocumentoId }: Estornavel): boolean =>
  !estornadoPor && !estornaDocumentoId

export const documentosQueValem = <D extends Estornavel & Pick<DocumentoDoAlmoxarifado, 'quando'>>(
  documentos: readonly D[],
): D[] => documentos.filter(documentoVale).sort((a, b) => (a.quando < b.quando ? -1 : Number(a.quando > b.quando)))

export const diaDoDocumento = ({ quando }: Pick<DocumentoDoAlmoxarifado, 'quando'>): string => quando.slice(0, 10)
