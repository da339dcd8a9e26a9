/*
 * Picks out of a mixed set of titles what belongs to one company and one month, then rewrites it
 * with the office's account codes. `fatosDoMes` builds and sorts the entries and tallies what
 * stays out by reason; `lancamentosDoMes` adds accounts, history text and cost centres. Nothing is
 * read or written here. A missing account doesn't stop the work: it leaves a blank code and is
 * reported in `semConta`, which the caller must check before exporting.
 */
import type { Mes } from '@/data/calendario/dias'
import { type ContratoDaEmpresa, empresaDaFatura, faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { competenciaDaDespesa, type Despesa } from '@/data/lancamentos/despesa'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Fatura } from '@/faturamento/tipos'
import { mesDaData } from '@/financeiro/plano/classificacao'
import {
  type Categorias,
  ehContaDaFolha,
  type FatoContabil,
  fatosContabeisDaDespesa,
  fatosContabeisDaFatura,
} from './fatosContabeis'
import { type ForaDoLote, type LancamentoExportado, type MotivoDeFicarFora, ORIGENS_DO_LANCAMENTO } from './tipos'

/** Os títulos podem ser de qualquer empresa e de qualquer mês. */
export interface LivroDoMes {
  empresaId: string
  competencia: Mes
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  contratos: ReadonlyMap<string, ContratoDaEmpresa>
  categorias: Categorias
  clientes: ReadonlyMap<string, { nome?: string }>
  centros: ReadonlyMap<string, { codigo?: string | null }>
}

/**
 * The number depends on the lot the entry lands in, so it is given only when lots are packed.
 */
export type LancamentoSemNumero = Omit<LancamentoExportado, 'num'>

const MAIOR_HISTORICO = 200

/**
 * A null reason only means there is nothing to tally. The empty string stands for an invoice whose
 * company could not be found.
 */
function motivoDaFatura(fatura: Fatura, empresa: string): MotivoDeFicarFora | null {
  if (faturaCancelada(fatura)) return empresa ? 'canceladas' : null
  if (!empresa) return 'semEmpresa'
  return faturaPrevista(fatura) ? 'previstas' : null
}

/**
 * The order decides the tally: a payroll expense with no company counts as 'semEmpresa', not as
 * 'folha'.
 */
function motivoDaDespesa(despesa: Despesa): MotivoDeFicarFora | null {
  if (despesa.status === 'Cancelada') return despesa.empresaId ? 'canceladas' : null
  if (!despesa.empresaId) return 'semEmpresa'
  if (ehContaDaFolha(despesa)) return 'folha'
  // Selection uses `competenciaDaDespesa`, but an entry needs `dataCompetencia` itself, so an
  // expense can be chosen for the month and still stop here.
  return mesDaData(despesa.dataCompetencia) ? null : 'semCompetencia'
}

function fatosDoMes({ empresaId, competencia, faturas, despesas, contratos, categorias, clientes }: LivroDoMes) {
  const fatos: FatoContabil[] = []
  const foraDoLote: ForaDoLote = {}
  const contar = (motivo: MotivoDeFicarFora | null) => {
    if (motivo) foraDoLote[motivo] = (foraDoLote[motivo] ?? 0) + 1
  }
  for (const fatura of faturas) {
    const empresa = empresaDaFatura(fatura, contratos)
    // An invoice without a company goes on, so that it can be counted as left out.
    if (empresa && empresa !== empresaId) continue
    // Only the tally looks at the invoice's month. Entries are built regardless, because an
    // October invoice may carry a credit note that belongs to November; the month filter at the
    // end keeps the right ones.
    if (competenciaDaFatura(fatura) === competencia) contar(motivoDaFatura(fatura, empresa))
    const cliente = clientes.get(fatura.clienteId)?.nome
    for (const fato of empresa ? fatosContabeisDaFatura(fatura, categorias) : [])
      fatos.push({ ...fato, descricao: [cliente, fato.descricao].filter(Boolean).join(' - ') })
  }
  for (const despesa of despesas) {
    if ((despesa.empresaId || empresaId) !== empresaId) continue
    if (mesDaData(competenciaDaDespesa(despesa)) !== competencia) continue
    const motivo = motivoDaDespesa(despesa)
    contar(motivo)
    if (!motivo) fatos.push(...fatosContabeisDaDespesa(despesa, categorias))
  }
  // ISO day first, then document key, which gives a stable order and therefore repeatable
  // numbering.
  const ordem = ({ data, base }: FatoContabil) => data + base
  return {
    foraDoLote,
    fatos: fatos.filter(({ mes }) => mes === competencia).sort((a, b) => (ordem(a) < ordem(b) ? -1 : 1)),
  }
}

/** O mês como está agora, nas contas do escritório. `semConta` são as categorias a que falta o de-para. */
export function lancamentosDoMes(livro: LivroDoMes, contaDe: (categoria: string) => string | undefined) {
  const { fatos, foraDoLote } = fatosDoMes(livro)
  const semConta = new Set<string>()
  const lancamentos = fatos.map(
    ({ base, data, valor, origem, documento, descricao, partidas }): LancamentoSemNumero => {
      const texto = [ORIGENS_DO_LANCAMENTO[origem.tipo], descricao].filter(Boolean).join(': ')
      // Spreading cuts by code point, so a character made of two UTF-16 units is never split in
      // half.
      const historico = [...texto].slice(0, MAIOR_HISTORICO).join('')
      return {
        base,
        data,
        valor,
        origem,
        ind: 'N',
        partidas: partidas
          .filter(({ valor }) => valor > 0)
          .map(({ categoria, dc, valor, centroId = '' }) => {
            // Zero legs are already filtered out, so an invoice with nothing withheld doesn't
            // demand an account for withheld taxes.
            const conta = contaDe(categoria) ?? ''
            if (!conta) semConta.add(categoria)
            return { conta, dc, valor, documento, historico, ccus: livro.centros.get(centroId)?.codigo ?? '' }
          }),
      }
    },
  )
  return { lancamentos, foraDoLote, semConta: [...semConta] }
}
