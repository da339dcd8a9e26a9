import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'

type Estornavel = Pick<DocumentoDoAlmoxarifado, 'estornadoPor' | 'estornaDocumentoId'>

/** Um documento estornado e o estorno dele somem juntos de toda conta. */
export const documentoVale = ({ estornadoPor, estornaDocumentoId }: Estornavel): boolean =>
  !estornadoPor && !estornaDocumentoId

type Datado = Pick<DocumentoDoAlmoxarifado, 'quando' | 'refaz'>

/** Quando o material mudou de mãos: o que se escreveu de novo é do dia do que se estornou. */
export const quandoFoi = ({ quando, refaz }: Datado): string => refaz?.quando ?? quando

export const diaEmQueFoi = (documento: Datado): string => quandoFoi(documento).slice(0, 10)

export const documentosQueValem = <D extends Estornavel & Datado>(documentos: readonly D[]): D[] =>
  documentos
    .filter(documentoVale)
    .sort((a, b) => (quandoFoi(a) < quandoFoi(b) ? -1 : Number(quandoFoi(a) > quandoFoi(b))))

export const diaDoDocumento = ({ quando }: Pick<DocumentoDoAlmoxarifado, 'quando'>): string => quando.slice(0, 10)
