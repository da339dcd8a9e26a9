/*
 * Narrows a list of stock documents to those that pass the chosen filters, and draws from such a
 * list the recipients to suggest. The exact comparisons and the named view come first, and the
 * text search runs last over what is left. Both the search and the suggestions get the other
 * party's texts from contraparteDoDocumento.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { textoCasa } from '@/data/ui/listas/busca'
import { documentoVale } from '../saldos/documentosQueValem'
import { chaveDoDestino, contraparteDoDocumento } from '../saldos/textosDoDocumento'
import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'

/**
 * An empty field switches its filter off, because each test below first asks whether the value is
 * truthy.
 */
export const SEM_FILTRO = { busca: '', tipo: '', localId: '', visao: '', documento: '' }
export type FiltroDosDocumentos = typeof SEM_FILTRO

/** A entrega a uma pessoa de algo que ela tinha de assinar, e não assinou. */
export const faltaAssinatura = (documento: DocumentoDoAlmoxarifado): boolean =>
  documento.tipo === 'saida' &&
  documento.destino?.tipo === 'pessoa' &&
  documentoVale(documento) &&
  !documento.assinatura &&
  !documento.assinadoPeloRosto &&
  documento.linhas.some(
    ({ categoria, natureza }) => categoria === 'epi' || natureza === 'emprestimo' || natureza === 'pessoal',
  )

const VISOES: Readonly<Record<string, (documento: DocumentoDoAlmoxarifado) => boolean>> = {
  'sem-assinatura': faltaAssinatura,
  // Reuses documentoVale, so this view and the signature test agree on which documents still
  // count.
  estornados: documento => !documentoVale(documento),
}

export const filtrarDocumentos = (
  documentos: readonly DocumentoDoAlmoxarifado[],
  { busca, tipo, localId, visao }: Omit<FiltroDosDocumentos, 'documento'>,
): DocumentoDoAlmoxarifado[] =>
  documentos.filter(documento => {
    const { numero, linhas, notaFiscal, localDestinoId } = documento
    if (tipo && documento.tipo !== tipo) return false
    // Either end counts: with localId 'b', a document from 'a' to 'b' passes through
    // localDestinoId.
    if (localId && documento.localId !== localId && localDestinoId !== localId) return false
    // A name with no entry in VISOES gives undefined, which is negated to true, so an unknown view
    // empties the list.
    if (visao && !VISOES[visao]?.(documento)) return false
    if (!busca) return true
    const { nome, apoio } = contraparteDoDocumento(documento)
    return textoCasa(busca, numero, nome, apoio, notaFiscal, ...linhas.map(linha => linha.nome))
  })

/** Quem recebeu ou devolveu, para sugerir enquanto se digita; cada um uma vez. */
export const destinosDosDocumentos = (documentos: readonly DocumentoDoAlmoxarifado[]) =>
  Array.from(
    agruparPor(
      documentos.filter(({ destino }) => destino?.nome),
      ({ destino }) => chaveDoDestino(destino),
    ),
    ([id, [ultimo]]) => ({ id, nome: ultimo!.destino!.nome!, detalhe: contraparteDoDocumento(ultimo!).apoio }),
  )
