/*
 * Compares the month's current entries with those already exported and packs just the differences
 * into numbered lots. `emVigor` replays earlier lots to find what still stands, `mudancas` turns
 * the comparison into additions, corrections and reversals, and `lotesDoMes` distributes them
 * within the size limits. Earlier lots are never edited: a correction is a reversal followed by a
 * replacement. The lots come back without a hash, which the caller adds.
 */
import type { Mes } from '@/data/calendario/dias'
import { deslocamentoDoFuso } from '@/data/calendario/fuso'
import { registrosDoLancamento } from './arquivoDoLote'
import type { LancamentoSemNumero } from './livroDoMes'
import type { ForaDoLote, LancamentoExportado, LoteDeExportacao } from './tipos'

type LoteGuardado = Pick<LoteDeExportacao, 'numero' | 'lancamentos'>

const MAXIMO_DE_LANCAMENTOS = 1_500
// Um registro guarda 1 MB, e uma conta rateada em muitas partes pesa por várias.
const MAXIMO_DE_BYTES = 900_000
const FORA_SEMPRE =
  'Só a competência entra no lote: os recebimentos e os pagamentos não estão nele, nem os juros, as multas e os descontos da baixa. As diárias dos eventos também ficam de fora.'
const COM_OUTRAS_CONTAS =
  'Este mês já tinha saído com as contas de outro escritório: confira os códigos antes de importar.'

/** O que o escritório tem lançado, por documento de origem, se importou todos os lotes. */
function emVigor(lotes: readonly LoteGuardado[]): Map<string, LancamentoExportado & { lote: number }> {
  // Replay must follow lot number and the order inside each lot. If lot 1 has an invoice and lot 2
  // its reversal and then its replacement, the version of lot 2 stands; read backwards, the
  // reversal would erase the replacement.
  const porBase = new Map<string, LancamentoExportado & { lote: number }>()
  for (const { numero, lancamentos = [] } of lotes.toSorted((a, b) => a.numero - b.numero))
    for (const lancamento of lancamentos)
      if (lancamento.estornoDe) porBase.delete(lancamento.base)
      else porBase.set(lancamento.base, { ...lancamento, lote: numero })
  return porBase
}

/**
 * Sums up the expenses still standing: reversed ones are gone, and a corrected one counts once,
 * under the lot of its correction. An amount that isn't a safe integer adds zero.
 */
export function despesasNosLotes(lotes: readonly LoteGuardado[]) {
  const despesas = [...emVigor(lotes).values()].filter(({ base, origem }) => base && origem.tipo === 'despesa')
  return {
    quantos: despesas.length,
    centavos: despesas.reduce((soma, { valor }) => soma + (Number.isSafeInteger(valor) ? valor : 0), 0),
    lotes: [...new Set(despesas.map(({ lote }) => lote))].sort((a, b) => a - b),
  }
}

/**
 * Keeps the original's key, day and amount and swaps debit with credit, so the two cancel out.
 * `estornoDe` points to the original's number, and its presence is what tells `emVigor` to remove
 * the entry.
 */
const estornoDe = ({ num, base, data, valor, ind, origem, partidas }: LancamentoExportado): LancamentoSemNumero => ({
  base,
  data,
  valor,
  ind,
  origem,
  estornoDe: num,
  partidas: partidas.map(uma => ({ ...uma, dc: uma.dc === 'D' ? 'C' : 'D', historico: `Estorno - ${uma.historico}` })),
})

/**
 * The number is blanked because the current entry has none yet; otherwise each exported entry
 * would look changed.
 */
const noArquivo = (lancamento: LancamentoSemNumero): string =>
  registrosDoLancamento({ ...lancamento, num: '' }).join('')

/**
 * The entries after the kind form a group that must not be separated.
 */
type Mudanca = [tipo: keyof LoteDeExportacao['resumo'], ...LancamentoSemNumero[]]

function mudancas(atuais: readonly LancamentoSemNumero[], anteriores: readonly LoteGuardado[]): Mudanca[] {
  // Used up as a checklist: each current entry removes its key, and whatever remains is no longer
  // in the book and gets reversed.
  const exportados = emVigor(anteriores)
  const novas = atuais.flatMap((atual): Mudanca[] => {
    const antigo = exportados.get(atual.base)
    exportados.delete(atual.base)
    if (!antigo) return [['novos', atual]]
    return noArquivo(antigo) === noArquivo(atual) ? [] : [['corrigidos', estornoDe(antigo), atual]]
  })
  return [...novas, ...[...exportados.values()].map((antigo): Mudanca => ['estornados', estornoDe(antigo)])]
}

function comOFuso(instante: Date): string {
  const minutos = deslocamentoDoFuso(instante)
  // Formats the offset by reading it as a time of day: 180 minutes becomes 03:00.
  const fuso = new Date(Math.abs(minutos) * 60_000).toISOString().slice(11, 16)
  // Shifts the instant and prints it as UTC, so 15:00Z at -180 minutes comes out as
  // 12:00:00-03:00.
  return `${new Date(+instante + minutos * 60_000).toISOString().slice(0, 19)}${minutos < 0 ? '-' : '+'}${fuso}`
}

interface Pedido {
  empresa: { id: string; nome: string; cnpj?: string }
  competencia: Mes
  lancamentos: readonly LancamentoSemNumero[]
  foraDoLote: ForaDoLote
  /** Os da mesma empresa e do mesmo mês. */
  anteriores: readonly LoteGuardado[]
  /**
   * Must follow the company's highest number in any month, since lot ids join company and number.
   */
  primeiroNumero: number
  agora: Date
  geradoPorNome: string
  contasDe: string[]
  deOutroEscritorio: boolean
}

/** Nenhum, quando nada mudou. O estorno e a sua correção saem sempre no mesmo lote. */
export function lotesDoMes(pedido: Pedido): Omit<Required<LoteDeExportacao>, 'hash'>[] {
  const { empresa, competencia, foraDoLote, agora, geradoPorNome, contasDe, deOutroEscritorio } = pedido
  const { id: empresaId, nome: empresaNome, cnpj = '' } = empresa
  const vazio = (numero: number): Omit<Required<LoteDeExportacao>, 'hash'> => ({
    id: `${empresaId}__${numero}`,
    numero,
    competencia,
    empresaId,
    geradoEm: agora.toISOString(),
    geradoPorNome,
    cabecalho: { cnpj, competencia, numero, empresaNome, planoDeContas: 'ESCRITORIO', geradoEm: comOFuso(agora) },
    lancamentos: [],
    resumo: { novos: 0, corrigidos: 0, estornados: 0 },
    foraDoLote,
    contasDe,
    foraSempre: deOutroEscritorio ? `${FORA_SEMPRE} ${COM_OUTRAS_CONTAS}` : FORA_SEMPRE,
  })
  const lotes: ReturnType<typeof vazio>[] = []
  const utf8 = new TextEncoder()
  // Weight of the open lot only, measured as UTF-8 JSON, where an accented letter takes two bytes.
  let bytes = 0
  for (const [tipo, ...lancamentos] of mudancas(pedido.lancamentos, pedido.anteriores)) {
    const peso = utf8.encode(JSON.stringify(lancamentos)).length
    let lote = lotes.at(-1)
    // A group goes in whole or opens another lot: with 1499 entries inside, a correction adds two,
    // makes 1501 and moves on entirely. A group over the byte limit by itself still gets a lot of
    // its own.
    if (
      !lote ||
      lote.lancamentos.length + lancamentos.length > MAXIMO_DE_LANCAMENTOS ||
      bytes + peso > MAXIMO_DE_BYTES
    ) {
      lote = vazio(pedido.primeiroNumero + lotes.length)
      lotes.push(lote)
      bytes = 0
    }
    bytes += peso
    // Counts changes, not entries: a correction adds one here and two entries below.
    lote.resumo[tipo]++
    // The length is read before the push, so lot 7 starts at 7-1 and each lot restarts its count.
    for (const um of lancamentos) lote.lancamentos.push({ ...um, num: `${lote.numero}-${lote.lancamentos.length + 1}` })
  }
  return lotes
}
