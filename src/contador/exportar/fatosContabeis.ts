/*
 * Turns an invoice or an expense into accounting entries whose debit and credit legs still name
 * system categories instead of office accounts. An invoice yields its revenue plus an entry for
 * each active credit note, while an expense yields a single entry. Both builders return an empty
 * list for a title that has no month or has not reached the books, and drop entries worth nothing.
 * They don't apply the payroll test, so a caller that must keep payroll out has to ask
 * `ehContaDaFolha` itself. Amounts are integer cents.
 */
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import type { Despesa } from '@/data/lancamentos/despesa'
import { inteiroPositivo } from '@/data/texto/numeros'
import { brutoDaFatura, notasDeCreditoAtivas } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { normalizarCompetencia } from '@/faturamento/fatura/leitura'
import { rotuloDoMotivoDaNota } from '@/faturamento/fatura/notaDeCredito'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { despesaDaFolha } from '@/financeiro/custoDaFolha/despesaDaFolha'
import { categoriaDaLinha, categoriaDaReceita, mesDaData } from '@/financeiro/plano/classificacao'
import { type CategoriaFinanceira, SEM_CATEGORIA } from '@/financeiro/plano/planoDeContas'
import { abrirRateios } from '@/financeiro/rateio'
import { CATEGORIA_DA_FOLHA_SEM_POSTO } from '@/folha/contas/categoriasDaFolha'
import type { LancamentoExportado } from './tipos'

/** Um lançamento ainda nas categorias do sistema, antes do de-para. */
export interface FatoContabil extends Pick<LancamentoExportado, 'base' | 'data' | 'valor' | 'origem'> {
  /**
   * Month the entry is booked in, which for a credit note may differ from the month of its
   * invoice.
   */
  mes: Mes
  documento: string
  descricao: string
  /**
   * `categoria` holds a plan category id or one of the fixed names used below ('clientes',
   * 'tributos_retidos', 'fornecedores'), and all of them need an office account later.
   */
  partidas: { categoria: string; dc: 'D' | 'C'; valor: number; centroId?: string }[]
}

/**
 * Keyed by category id.
 */
export type Categorias = ReadonlyMap<string, CategoriaFinanceira>

/** Dizem quanto alguém ganha: o contador só as vê somadas. Na rateada basta uma parte, pois a descrição é de todas. */
export const ehContaDaFolha = (despesa: Despesa): boolean =>
  abrirRateios([despesa]).despesas.some(
    parte => despesaDaFolha(parte) || categoriaDaLinha(parte) === CATEGORIA_DA_FOLHA_SEM_POSTO,
  )

/** A nota de novembro emitida em dezembro é lançada no último dia de novembro. */
function diaDentroDoMes(quando: string | undefined, mes: Mes): Dia {
  const dia = diaNoFuso(quando)
  // Days are ISO strings, so a prefix test is enough. With month 2024-11, the day 2024-11-05
  // stays, while 2024-12-03 and 2024-10-28 both become 2024-11-30.
  return dia.startsWith(mes) ? dia : ultimoDiaDoMes(mes)
}

const vale = ({ mes, valor }: FatoContabil) => mes !== '' && valor > 0

/** A fatura no mês dela, e cada nota de crédito no seu. */
export function fatosContabeisDaFatura(fatura: Fatura, categorias: Categorias): FatoContabil[] {
  const mes = competenciaDaFatura(fatura)
  if (!mes || !faturaEmitidaOuPaga(fatura)) return []
  const { id, postoId, contratoId, centroCustoId: centroId } = fatura
  const categoria = categoriaDaReceita(categorias.get(fatura.categoriaId ?? ''))
  const origem = { id, categoria, ...(postoId && { posto: postoId }), ...(contratoId && { contrato: contratoId }) }
  const documento = fatura.numeroNotaFiscal || fatura.numero || ''
  const bruto = brutoDaFatura(fatura)
  // Capped at the gross so the customer's debit can't go negative. Gross 100000 with 6150 withheld
  // gives debits of 93850 and 6150 against a credit of 100000.
  const retido = Math.min(bruto, inteiroPositivo(retencoesDaFatura(fatura)?.totalRetidoCentavos))
  // `base` identifies the source document from one lot to the next, so changing its format would
  // make exported entries look like new ones.
  const receita: FatoContabil = {
    mes,
    documento,
    base: `fatura:${id}`,
    data: diaDentroDoMes(fatura.dataEmissao, mes),
    valor: bruto,
    origem: { tipo: 'fatura', ...origem },
    descricao: fatura.descricao ?? '',
    partidas: [
      { categoria: 'clientes', dc: 'D', valor: bruto - retido },
      { categoria: 'tributos_retidos', dc: 'D', valor: retido },
      { categoria, dc: 'C', valor: bruto, centroId },
    ],
  }
  // A note mirrors the revenue: it debits the income category and credits the customer, with no
  // leg for withheld tax.
  const creditos = notasDeCreditoAtivas(fatura).map((nota): FatoContabil => {
    // A note without a usable month of its own falls back to the invoice's month.
    const doCredito = normalizarCompetencia(nota.competencia) || mes
    const valor = inteiroPositivo(nota.valorCentavos)
    return {
      documento,
      valor,
      mes: doCredito,
      base: `nota_credito:${id}:${nota.id}`,
      data: diaDentroDoMes(nota.em, doCredito),
      origem: { tipo: 'nota_credito', ...origem },
      descricao: rotuloDoMotivoDaNota(nota.motivo),
      partidas: [
        { categoria, dc: 'D', valor, centroId },
        { categoria: 'clientes', dc: 'C', valor },
      ],
    }
  })
  return [receita, ...creditos].filter(vale)
}

export function fatosContabeisDaDespesa(despesa: Despesa, categorias: Categorias): FatoContabil[] {
  const mes = mesDaData(despesa.dataCompetencia)
  if (!mes || despesa.status === 'Cancelada') return []
  const { id, postoId } = despesa
  const valor = inteiroPositivo(despesa.valorCentavos)
  // A split expense gives one debit per part, each with its own category and cost centre. A
  // category not found in the plan becomes `SEM_CATEGORIA`.
  const debitos = abrirRateios([despesa]).despesas.map(linha => ({
    categoria: categorias.get(categoriaDaLinha(linha))?.id ?? SEM_CATEGORIA.id,
    dc: 'D' as const,
    valor: inteiroPositivo(linha.valorCentavos),
    centroId: linha.centroCustoId,
  }))
  // The single credit uses the expense's own total, so the entry balances as long as the parts add
  // up to it. `origem` keeps only the first part's category.
  const fato: FatoContabil = {
    mes,
    valor,
    base: `despesa:${id}`,
    data: diaDentroDoMes(despesa.dataCompetencia, mes),
    origem: { tipo: 'despesa', id, categoria: debitos[0]!.categoria, ...(postoId && { posto: postoId }) },
    documento: despesa.referencia ?? '',
    descricao: [despesa.fornecedorNome, despesa.descricao].filter(Boolean).join(' - '),
    partidas: [...debitos, { categoria: 'fornecedores', dc: 'C', valor }],
  }
  return [fato].filter(vale)
}
