/*
 * Turns payslips and published documents into one row shape, so that both collections can share a
 * list. Each converter works out type, month and title in its own way, then spreads what
 * oQueFoiFeito derives from the dates and the acknowledgement found on either source. doMaisNovo
 * orders the rows afterwards, whichever collection they came from.
 */
import type { CienciaDoDocumento, TipoDePublicacao } from '@/comunicacao/publicados/publicado'
import type { RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import type { Contracheque } from '@/folha/contracheques/contracheque'
import { TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO, type TipoDeDocumentoDePagamento } from '@/folha/contracheques/documento'

type TipoDoContracheque = 'contracheque' | 'adiantamento' | 'complementar' | 'decimo' | 'recibo_ferias'

/** Um contracheque ou um papel publicado, como a lista do portal o mostra. */
export interface ItemPublicado {
  id: string
  colecao: 'contracheques' | 'documentos_publicados'
  tipo: TipoDoContracheque | TipoDePublicacao
  competencia: Mes | null
  titulo: string
  publicadoEm: string | null
  respondidoEm: string | null
  situacao: 'novo' | 'lido' | 'respondido'
  resposta: NonNullable<CienciaDoDocumento['resposta']> | null
  pedeResposta: boolean
}

/**
 * Both decimo1 and decimo2 become 'decimo'. A type with no entry here is shown as 'contracheque'
 * through the fallback in itemDoContracheque.
 */
const TIPO_DO_CONTRACHEQUE_NO_PORTAL: Readonly<Partial<Record<TipoDeDocumentoDePagamento, TipoDoContracheque>>> = {
  mensal: 'contracheque',
  adiantamento: 'adiantamento',
  complementar: 'complementar',
  decimo1: 'decimo',
  decimo2: 'decimo',
  ferias: 'recibo_ferias',
}

interface Respondivel {
  abertoEm?: unknown
  publicadoEm?: unknown
  ciencia?: { em: unknown } | null
}

/**
 * The acknowledgement outranks the opening: with ciencia present the row is 'respondido' even when
 * abertoEm is empty. A date that paraISO turns into an empty value becomes null.
 */
const oQueFoiFeito = ({ abertoEm, publicadoEm, ciencia }: Respondivel) => ({
  publicadoEm: paraISO(publicadoEm) || null,
  respondidoEm: paraISO(ciencia?.em) || null,
  situacao: ciencia ? ('respondido' as const) : abertoEm ? ('lido' as const) : ('novo' as const),
  pedeResposta: !ciencia,
})

export function itemDoContracheque(contracheque: Omit<Contracheque, 'documento'>): ItemPublicado {
  const { id, tipo, competencia } = contracheque
  const nome = tipo === 'mensal' ? 'Contracheque' : (TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO[tipo] ?? 'Recibo')
  return {
    id,
    colecao: 'contracheques',
    tipo: TIPO_DO_CONTRACHEQUE_NO_PORTAL[tipo] ?? 'contracheque',
    competencia,
    titulo: `${nome} de ${competenciaPorExtenso(competencia)}`,
    resposta: null,
    ...oQueFoiFeito(contracheque),
  }
}

export function itemDoDocumento(documento: RespostaDoPublicado): ItemPublicado {
  const { id, tipo, referencia, titulo, ciencia } = documento
  // Uma folha manual também se publica como espelho, com uma referência que não é um mês: fica com o título dela.
  const mes = tipo === 'espelho' && ehMes(referencia) ? referencia : null
  return {
    id,
    colecao: 'documentos_publicados',
    tipo,
    competencia: mes,
    titulo: mes ? `Espelho de ponto de ${competenciaPorExtenso(mes)}` : (titulo ?? 'Documento'),
    resposta: (tipo === 'espelho' && ciencia?.resposta) || null,
    ...oQueFoiFeito(documento),
  }
}

/**
 * Dates are compared as text, so a bare month such as '2026-03' counts as older than '2026-03-05'.
 * A row with neither date nor month yields '' and goes last.
 */
const quando = ({ publicadoEm, competencia }: ItemPublicado): string => publicadoEm ?? competencia ?? ''

/**
 * toSorted leaves the caller's array untouched, and rows with equal dates keep their relative
 * order.
 */
export const doMaisNovo = (itens: readonly ItemPublicado[]): ItemPublicado[] =>
  itens.toSorted((a, b) => (quando(a) < quando(b) ? 1 : quando(a) > quando(b) ? -1 : 0))
