/*
 * Turns invoices, expenses, transfers and loans between companies into dated facts, the single
 * shape the statement adds up. Each converter builds a mould with what the facts of one document
 * share, then stamps it with a day, an amount and a month. In competence, a document counts by its
 * month, with interest and discounts on rows of their own; in cash, by what was paid plus the open
 * balance expected. Amounts carry no direction: the row and the group tell it.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type ContratoDaEmpresa, empresaDaFatura, faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { ehDaEquipeDosEventos, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { paraCentavos } from '@/faturamento/fatura/leitura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import type { ContaFinanceira, Transferencia } from '../../contas/tipos'
import { movimentosEntreEmpresas, type Registros } from '../../entreEmpresas/contaCorrente'
import { categoriaDaReceita, classificador, ehUsoDaProvisao } from '../../plano/classificacao'
import { type CategoriaFinanceira, planoOuPadrao, SEM_CATEGORIA } from '../../plano/planoDeContas'
import { idDaContaDaLinha, type LinhaDaDespesa } from '../../rateio'
import { saldoPorSair } from '../../saldoDaDespesa'
import {
  type Baixa,
  creditosDaFatura,
  descontoConcedido,
  descontoObtido,
  diaDaData,
  encargosDoTitulo,
  entradasDaFatura,
  saidasDaDespesa,
} from '../dinheiroDosTitulos'
import type { FatoDoDemonstrativo as Fato, ModoDoCaixa, Regime } from './tipos'

export function catalogoDeCategorias(categorias?: readonly CategoriaFinanceira[]) {
  const lista = planoOuPadrao(categorias)
  return { lista, porId: mapaPorId(lista), classificar: classificador(lista) }
}

export type Catalogo = ReturnType<typeof catalogoDeCategorias>

/**
 * What the converters need to know besides the document. Regime and `hoje` decide the dates, and
 * `modo` matters only in cash.
 */
export interface ContextoDosFatos {
  regime: Regime
  modo: ModoDoCaixa
  hoje: Dia
  catalogo: Catalogo
  contratosPorId?: ReadonlyMap<string, ContratoDaEmpresa>
  /**
   * Read only in competence: unless it is set, forecast invoices produce no facts there.
   */
  previstas?: boolean
  /**
   * Usual payment delay of each client, keyed by client id, used to date what is still to be
   * received.
   */
  atrasos?: ReadonlyMap<string, { diasTipicos: number }>
}

export const DESCONTO_CONCEDIDO = 'fin:desconto-concedido'
export const DESCONTO_OBTIDO = 'fin:desconto-obtido'

/**
 * The part shared by the facts of a document; `fato` adds the date, month and amount.
 */
type Molde = Omit<Fato, 'data' | 'competencia' | 'valorCentavos'>

/**
 * Without an explicit month the fact belongs to the month of its day, which is what payments,
 * interest and discounts rely on.
 */
const fato = (molde: Molde, data: Dia, valorCentavos: number, competencia: Mes = data.slice(0, 7)): Fato => ({
  ...molde,
  data,
  competencia,
  valorCentavos,
})

/**
 * Points a mould at another row while keeping its document, client and company, so interest can
 * still be traced to its invoice.
 */
const naLinha = (molde: Molde, linhaId: string, grupo: Fato['grupo'], categoriaId: string, prefixo = ''): Molde => ({
  ...molde,
  linhaId,
  grupo,
  categoriaId,
  descricao: prefixo + molde.descricao,
})

/**
 * One fact per settlement. Its bank account replaces the one in the mould, since a title may be
 * paid through another account or in parts through several.
 */
const realizados = (molde: Molde, baixas: Baixa[]): Fato[] =>
  baixas.map(({ dia, centavos, contaBancariaId }) => fato({ ...molde, contaBancariaId }, dia, centavos))

/**
 * Marks the fact as forecast and puts the reasons for its date in the description, such as having
 * fallen due earlier.
 */
function aVencer(molde: Molde, prefixo: string, notas: string[], dia: Dia, centavos: number): Fato {
  const descricao = `${prefixo} · ${molde.descricao}${notas.length ? ` (${notas.join('; ')})` : ''}`
  return fato({ ...molde, descricao, previsto: true }, dia, centavos)
}

/**
 * Turns blank ids into undefined, so a blank and a missing id read the same.
 */
const destino = ({ postoId, centroCustoId, contaBancariaId }: Fatura | LinhaDaDespesa) => ({
  postoId: postoId || undefined,
  centroCustoId: centroCustoId || undefined,
  contaBancariaId: contaBancariaId || undefined,
})

function receitasDaFatura(fatura: Fatura, molde: Molde): Fato[] {
  const previsto = faturaPrevista(fatura)
  const mes = competenciaDaFatura(fatura)
  // Issue date, then due date, then the first of the month: a fact needs a day even in competence,
  // where `mes` decides the column.
  const dia = diaDaData(fatura.dataEmissao) || diaDaData(fatura.dataVencimento) || `${mes}-01`
  const retido = paraCentavos(retencoesDaFatura(fatura)?.totalRetidoCentavos)
  const fatos = mes ? [fato({ ...molde, previsto }, dia, brutoDaFatura(fatura), mes)] : []
  // The withheld amount goes to an informative row, next to the gross revenue and not subtracted
  // from it here.
  if (mes && retido > 0)
    fatos.push(fato(naLinha({ ...molde, previsto }, 'info:retido', 'informativo', 'retido'), dia, retido, mes))
  // A forecast invoice stops at gross and withheld; credit notes, interest and discounts are read
  // only for one that is no longer a forecast.
  if (previsto) return fatos
  // A credit note weighs on its own month, not the invoice's: one with month 2024-05 is dated
  // 2024-05-01 even if the invoice is from March. Notes without a month are skipped.
  for (const nota of creditosDaFatura(fatura).filter(uma => uma.mes)) {
    const deducao = naLinha(molde, 'ded:nota-credito', 'deducao', 'nota-credito', 'Nota de crédito · ')
    fatos.push(fato(deducao, `${nota.mes}-01`, nota.centavos))
  }
  const encargos = encargosDoTitulo(fatura)
  const juros = naLinha(molde, 'fin:recebida', 'financeira', 'juros-recebidos', 'Juros e multa recebidos · ')
  if (encargos) fatos.push(fato(juros, encargos.dia, encargos.centavos))
  const desconto = descontoConcedido(fatura)
  const concedido = naLinha(molde, DESCONTO_CONCEDIDO, 'financeira', 'descontos-concedidos', 'Desconto concedido · ')
  if (desconto) fatos.push(fato(concedido, desconto.dia, desconto.centavos))
  return fatos
}

/**
 * Dates the open balance by the due date plus the client's usual delay, and never before today.
 * Due on 10 March with 5 usual days, it is expected on the 15th; if today is the 12th it stays
 * there, and if today is the 20th it moves to the 20th with a note that it fell due.
 */
function aReceber(fatura: Fatura, molde: Molde, { hoje, atrasos }: ContextoDosFatos): Fato[] {
  const vencimento = diaDaData(fatura.dataVencimento)
  if (!vencimento) return []
  // A negative delay counts as zero, so a client who tends to pay early does not bring the
  // forecast forward.
  const dias = Math.max(0, atrasos?.get(fatura.clienteId)?.diasTipicos ?? 0)
  const esperado = somarDias(vencimento, dias)
  const dia = esperado < hoje ? hoje : esperado
  // The balance is asked for the expected day, so the day has to be settled first.
  const saldo = saldoEmAbertoDaFatura(fatura, dia)
  if (saldo <= 0) return []
  const notas = dias ? [`cliente costuma pagar ${dias} dia(s) depois do vencimento`] : []
  if (esperado < hoje) notas.push(`venceu em ${diaBr(vencimento)}`)
  return [aVencer(molde, 'A receber', notas, dia, saldo)]
}

/**
 * Cancelled invoices give nothing. The others share one mould, and the regime decides which facts
 * are stamped from it.
 */
export function fatosDaFatura(fatura: Fatura, contexto: ContextoDosFatos): Fato[] {
  if (faturaCancelada(fatura)) return []
  const { regime, modo, catalogo, contratosPorId = new Map() } = contexto
  const categoriaId = categoriaDaReceita(catalogo.porId.get(fatura.categoriaId ?? ''))
  const { numero } = fatura
  const ehDeEvento = fatura.origem === ORIGEM_DOS_EVENTOS
  const molde: Molde = {
    origem: ehDeEvento ? 'evento' : 'fatura',
    docId: fatura.id,
    descricao: [numero ? `${ehDeEvento ? 'Fatura' : 'NF'} ${numero}` : 'Fatura', fatura.descricao]
      .filter(Boolean)
      .join(' · '),
    linhaId: `rec:${categoriaId}`,
    grupo: 'receita-operacional',
    categoriaId,
    previsto: false,
    clienteId: fatura.clienteId || undefined,
    empresaId: empresaDaFatura(fatura, contratosPorId) || undefined,
    ...destino(fatura),
  }
  if (regime === 'competencia')
    return faturaPrevista(fatura) && !contexto.previstas ? [] : receitasDaFatura(fatura, molde)
  // With 'ambos' both lists are built: an invoice paid in part gives a realized fact for what came
  // in and a forecast for the rest.
  return [
    ...(modo === 'previsto' ? [] : realizados(molde, entradasDaFatura(fatura))),
    ...(modo === 'realizado' ? [] : aReceber(fatura, molde, contexto)),
  ]
}

/**
 * Interest comes before the group test on purpose: an expense of another group still shows the
 * interest paid on it, though its own amount is left out.
 */
function gastosDaDespesa(despesa: LinhaDaDespesa, molde: Molde, mes: Mes, centavos: number): Fato[] {
  const fatos: Fato[] = []
  const encargos = encargosDoTitulo(despesa)
  if (encargos) {
    // A provisão cobre as férias, não os juros de pagá-las com atraso.
    const { usoDaProvisao: _, ...semProvisao } = molde
    const juros = naLinha(semProvisao, 'fin:paga', 'financeira', 'juros-pagos', 'Juros e multa pagos · ')
    fatos.push(fato(juros, encargos.dia, encargos.centavos))
  }
  if (molde.grupo !== 'custo-operacional' && molde.grupo !== 'despesa-operacional') return fatos
  // Without a month there is no main fact, but interest and discount are still produced, as they
  // have dates of their own.
  if (mes) fatos.push(fato(molde, diaDaData(despesa.dataCompetencia) || `${mes}-01`, centavos, mes))
  const desconto = descontoObtido(despesa)
  const obtido = naLinha(molde, DESCONTO_OBTIDO, 'financeira', 'descontos-obtidos', 'Desconto obtido · ')
  if (desconto) fatos.push(fato(obtido, desconto.dia, desconto.centavos))
  return fatos
}

/**
 * `previstoPara` wins over the due date. An overdue bill moves to today, since money cannot leave
 * in the past, and the note keeps the original day. With no balance or no date there is nothing to
 * forecast.
 */
function aPagar(despesa: LinhaDaDespesa, molde: Molde, hoje: Dia): Fato[] {
  const saldo = saldoPorSair(despesa)
  const dia = saldo > 0 && diaDaData(despesa.previstoPara || despesa.dataVencimento)
  if (!dia) return []
  return [aVencer(molde, 'A pagar', dia < hoje ? [`venceu em ${diaBr(dia)}`] : [], dia < hoje ? hoje : dia, saldo)]
}

/**
 * Besides the facts, tells the caller whether the expense lacks a category and whether it was left
 * out for having no place in cash.
 */
export function fatosDaDespesa(
  despesa: LinhaDaDespesa,
  { regime, modo, hoje, catalogo }: ContextoDosFatos,
): { fatos: Fato[]; semCategoria: boolean; foraDoCaixa: boolean } {
  if (despesa.status === 'Cancelada') return { fatos: [], semCategoria: false, foraDoCaixa: false }
  // A payroll provision moves no money, so in cash it yields no facts and is flagged; in
  // competence it goes on as an expense.
  if (regime === 'caixa' && ehProvisaoDaFolha(despesa)) return { fatos: [], semCategoria: false, foraDoCaixa: true }
  const { categoria, grupo, mes, centavos } = catalogo.classificar(despesa)
  // An expense without a recognized category still gets a row, under the id of SEM_CATEGORIA, so
  // its amount is not lost from the statement.
  const categoriaId = categoria?.id ?? SEM_CATEGORIA.id
  const molde: Molde = {
    origem: despesa.origem === ORIGEM_DOS_EVENTOS ? 'evento' : 'despesa',
    docId: idDaContaDaLinha(despesa.id),
    descricao: [despesa.fornecedorNome, despesa.descricao].filter(Boolean).join(' · ') || 'Despesa',
    linhaId: `cat:${categoriaId}`,
    grupo,
    categoriaId,
    previsto: false,
    mesDoGasto: mes || undefined,
    empresaId: despesa.empresaId || undefined,
    fornecedorId: despesa.fornecedorId,
    fornecedorNome: despesa.fornecedorNome,
    usoDaProvisao: ehUsoDaProvisao(despesa) || undefined,
    daEquipeDosEventos: ehDaEquipeDosEventos(despesa) || undefined,
    ...destino(despesa),
  }
  // The missing category is reported even when the list of facts is empty.
  const com = (fatos: Fato[]) => ({ fatos, semCategoria: !categoria, foraDoCaixa: false })
  if (regime === 'competencia') return com(gastosDaDespesa(despesa, molde, mes, centavos))
  // An expense classified as operating revenue yields nothing in cash; in competence the group
  // test in gastosDaDespesa leaves out its amount as well.
  if (grupo === 'receita-operacional') return com([])
  return com([
    ...(modo === 'previsto' ? [] : realizados(molde, saidasDaDespesa(despesa))),
    ...(modo === 'realizado' ? [] : aPagar(despesa, molde, hoje)),
  ])
}

const MOLDE_DA_TRANSFERENCIA = {
  origem: 'transferencia',
  grupo: 'transferencia',
  categoriaId: 'transferencia',
  previsto: false,
} as const

/**
 * A transfer becomes two facts with the same day and amount, one for each account; the row says
 * which side sends and which receives.
 */
export function fatosDaTransferencia(
  transferencia: Transferencia,
  contasPorId: ReadonlyMap<string, ContaFinanceira>,
): Fato[] {
  const { id, deContaId, paraContaId, entreEmpresas } = transferencia
  const dia = diaDaData(transferencia.em)
  const centavos = paraCentavos(transferencia.valorCentavos)
  if (transferencia.canceladaEm || centavos <= 0 || !dia) return []
  // Both accounts must exist and differ, otherwise the two sides would not describe a movement.
  if (!deContaId || !paraContaId || deContaId === paraContaId) return []
  // Without a description, the account nicknames are used, with 'conta' for one the reader cannot
  // see: Sede → conta.
  const descricao =
    transferencia.descricao ||
    [deContaId, paraContaId].map(contaId => contasPorId.get(contaId)?.apelido ?? 'conta').join(' → ')
  // Quem só alcança uma empresa não recebe a conta da outra: a transferência diz de quem ela é.
  const ponta = (contaBancariaId: string, empresaGravada: string | undefined, linhaId: string) =>
    fato(
      {
        ...MOLDE_DA_TRANSFERENCIA,
        docId: id,
        descricao,
        linhaId,
        contaBancariaId,
        empresaId: contasPorId.get(contaBancariaId)?.empresaId || empresaGravada,
      },
      dia,
      centavos,
    )
  // Between companies the two sides go to the loan rows rather than the plain transfer rows.
  return [
    ponta(deContaId, transferencia.empresaDeId, entreEmpresas ? 'emp:concedido' : 'trf:enviada'),
    ponta(paraContaId, transferencia.empresaParaId, entreEmpresas ? 'emp:recebido' : 'trf:recebida'),
  ]
}

/**
 * O título de uma empresa pago, ou recebido, pela conta de outra é um empréstimo entre as duas. As duas pontas ficam na conta
 * usada, cujo saldo o pagamento já moveu.
 */
export const fatosDosEmprestimos = (titulos: Omit<Registros, 'transferencias'>): Fato[] =>
  movimentosEntreEmpresas({ ...titulos, transferencias: [] }).movimentos.flatMap(
    ({ data, valorCentavos, credoraId, devedoraId, contaId, origem: { id, descricao } }) => {
      // Both sides use the same account and differ in company and row. One enters and the other
      // leaves, so together they do not change its balance. Transfers are passed as an empty list
      // above because fatosDaTransferencia already puts them on these rows, and they would count
      // twice.
      const ponta = (empresaId: string, linhaId: string) =>
        fato(
          { ...MOLDE_DA_TRANSFERENCIA, docId: id, descricao, linhaId, contaBancariaId: contaId, empresaId },
          data,
          valorCentavos,
        )
      return [ponta(credoraId, 'emp:concedido'), ponta(devedoraId, 'emp:recebido')]
    },
  )

/**
 * Gives the direction that the unsigned amounts lack: true adds to the account, false takes from
 * it. It fits the rows of the cash regime; interest received, made only in competence, would read
 * as false.
 */
export const entraNaConta = ({ grupo, linhaId }: Fato): boolean =>
  grupo === 'receita-operacional' || linhaId === 'trf:recebida' || linhaId === 'emp:recebido'
