import type { Instante } from '@nuvem/comum/valores'
import { conteudoDoPapel } from '@/data/papel/documentoLayout'

export const COLECAO_DOCUMENTOS_PUBLICADOS = 'documentos_publicados'
/** As respostas dos documentos que foram publicados de novo com outro conteúdo. */
export const COLECAO_RESPOSTAS_ANTERIORES = 'portal_respostas_anteriores'

const MAXIMO_DO_HTML_PUBLICADO = 900_000

/** No lugar da logo no HTML guardado: ela é a mesma em milhares de documentos. */
export const MARCADOR_DO_LOGO = 'tarvo-logo-da-empresa:'
const TRANSPARENTE = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

export type TipoDePublicacao = 'espelho' | 'aviso_ferias' | 'recibo_ferias'

/** A resposta do colaborador a um documento. */
export interface CienciaDoDocumento {
  resposta?: 'concordo' | 'ressalva' | 'discordo'
  ressalva?: string
  em: string
  uid?: string
  /** O do papel que a pessoa leu. */
  hash?: string
}

export interface DocumentoAPublicar {
  id: string
  funcionarioId: string
  empresaId: string
  tipo: TipoDePublicacao
  referencia: string
  titulo: string
  html: string
  hash: string
  /** De um espelho, o que ele diz de cada dia: sabe-se depois que dias o ponto mudou. */
  retrato?: string
}

/** Coleção `documentos_publicados`: um papel que o colaborador abre e responde no portal. */
export interface DocumentoPublicado extends Omit<DocumentoAPublicar, 'id'> {
  publicadoEm: Instante | unknown
  publicadoPor: string
  ciencia: CienciaDoDocumento | null
  abertoEm: string | null
}

export const idDoDocumentoPublicado = (tipo: TipoDePublicacao, ...partes: [string, string, string]): string =>
  [tipo, ...partes.map(parte => parte.replace(/[^A-Za-z0-9-]/g, ''))].join('_')

export const marcarLogoDaEmpresa = (html: string, logo: string | null | undefined): string =>
  logo ? html.replaceAll(logo, MARCADOR_DO_LOGO) : html

export const devolverLogoDaEmpresa = (html: string, logo: string | null | undefined): string =>
  html.replaceAll(MARCADOR_DO_LOGO, () => logo || TRANSPARENTE)

type Guardado = Pick<DocumentoPublicado, 'hash' | 'html' | 'ciencia' | 'abertoEm'>

/** No espelho, de quem ele é e quem o assina. */
const IDENTIFICACAO_DO_ESPELHO = /<div class="quem">(?:<div>.*?<\/div>)*<\/div>|<div class="assin .*?<\/b>/gs

/**
 * Se a resposta dada a um papel vale para outro. Nem outro posto, um PIS corrigido ou um nome de casada mudam o espelho: o
 * que a pessoa confere é o ponto.
 */
export function respondeAoMesmo(tipo: string, respondido: string, agora: string): boolean {
  const oQueDiz = (html: string) =>
    conteudoDoPapel(tipo === 'espelho' ? html.replace(IDENTIFICACAO_DO_ESPELHO, '') : html)
  return oQueDiz(respondido) === oQueDiz(agora)
}

/** Um cabeçalho redesenhado, ou a hora que ele imprime, não publica nada de novo. */
const continuaAValer = (guardado: Guardado, { hash, html, tipo }: DocumentoAPublicar): boolean =>
  guardado.hash === hash ||
  conteudoDoPapel(guardado.html) === conteudoDoPapel(html) ||
  (!!(guardado.ciencia || guardado.abertoEm) && respondeAoMesmo(tipo, guardado.html, html))

export interface PlanoDaPublicacao {
  publicar: DocumentoAPublicar[]
  iguais: number
  mudaram: number
  comRespostaPerdida: number
  /** De quem é cada documento grande demais. */
  grandes: string[]
}

/** O que precisa mesmo ser gravado: o que não mudou continua com a resposta que tem. */
export function planejarPublicacao(
  documentos: readonly DocumentoAPublicar[],
  guardados: ReadonlyMap<string, Guardado>,
): PlanoDaPublicacao {
  const plano: PlanoDaPublicacao = { publicar: [], iguais: 0, mudaram: 0, comRespostaPerdida: 0, grandes: [] }
  for (const documento of documentos) {
    const guardado = guardados.get(documento.id)
    if (new Blob([documento.html]).size > MAXIMO_DO_HTML_PUBLICADO) plano.grandes.push(documento.funcionarioId)
    else if (guardado && continuaAValer(guardado, documento)) plano.iguais++
    else {
      if (guardado) plano.mudaram++
      if (guardado?.ciencia) plano.comRespostaPerdida++
      plano.publicar.push(documento)
    }
  }
  return plano
}

export const montarDocumentoPublicado = (
  { id: _, ...documento }: DocumentoAPublicar,
  publicadoPor: string,
  publicadoEm: unknown,
) => ({ ...documento, publicadoEm, publicadoPor, ciencia: null, abertoEm: null }) satisfies DocumentoPublicado
