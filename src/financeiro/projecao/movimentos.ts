/*
 * Turns invoices and expenses into dated cash movements. A settled record gives one realised
 * movement; an open one gives its partial payments as realised, plus the remainder when there is a
 * day and an amount for it. An invoice is expected on the promised day, else after the customer's
 * usual delay, else on the due date. Those delays come from atrasoTipicoPorCliente, which has to
 * run first so that fluxoDasFaturas can receive them. The state of the remainder follows the due
 * date, so a late invoice can carry a future day.
 */
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada, faturaPrevista } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { Promessas } from '@/faturamento/cobrar/pausaDaCobranca'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { faturaContestada } from '@/faturamento/fatura/faturaContestada'
import { comoLista } from '@/faturamento/fatura/leitura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import { diaDePagamentoPrevisto } from '@/faturamento/fatura/vencimento'
import { semPisCofins } from '@/faturamento/retencoes/parametrosLegais'
import { sePagaEm } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import { naturezaDaDespesa } from '../custoDaFolha/naturezaDaDespesa'
import { diaDaData } from '../demonstrativos/dinheiroDosTitulos'
import { saldoPorSair } from '../saldoDaDespesa'

export interface MovimentoDeCaixa {
  /** Sai do registro de origem: a mesma origem dá sempre o mesmo id. */
  id: string
  data: Dia
  /** Só quando se programou pagar noutro dia. */
  vencimento?: Dia
  descricao: string
  origem: 'fatura' | 'despesa' | 'folha' | 'tributo'
  entrada: boolean
  /** Nunca negativo. */
  valorCentavos: number
  situacao: 'realizado' | 'previsto' | 'atrasado'
  clienteId?: string
  categoriaId?: string
  postoId?: string
  referenciaId?: string
  /** O registro está no Financeiro dos Eventos. */
  deEvento?: true
  nota?: string
}

export interface AtrasoTipico {
  clienteId: string
  diasTipicos: number
  amostras: number
}

/**
 * A customer with fewer samples than this gets no entry in the map, and the due date is then used
 * as it is.
 */
const MINIMO_DE_AMOSTRAS = 3
/**
 * Exactly 180 days still counts; a longer delay is dropped as a sample, not capped. Early payments
 * give negative days and do count.
 */
const MAIOR_ATRASO_QUE_CONTA = 180

function mediana(numeros: readonly number[]): number {
  const ordenados = numeros.toSorted((a, b) => a - b)
  // For four values meio is 1.5, so positions 1 and 2 are averaged: 2, 5, 9 and 20 give 7. For
  // three values both positions are 1.
  const meio = (numeros.length - 1) / 2
  // An empty list makes the sum NaN, which the last step turns into 0.
  return Math.round((ordenados[Math.floor(meio)]! + ordenados[Math.ceil(meio)]!) / 2) || 0
}

/** O dia em que já tinha entrado a maior parte: o resto de uma glosa, meses depois, não faz do cliente um mau pagador. */
function diaDaMaiorParte({ dataPagamento, recebimentos }: Fatura): Dia {
  const pagaEm = diaDaData(dataPagamento)
  const entradas = comoLista(recebimentos)
    .map(({ em, valorCentavos }) => ({ dia: diaDaData(em), centavos: inteiroPositivo(valorCentavos) }))
    .sort((a, b) => a.dia.localeCompare(b.dia))
  const ate = (limite: Dia) => somaDe(entradas, ({ dia, centavos }) => (dia <= limite ? centavos : 0))
  // Finds the first day on which more than half of the receipts had come in; exactly half is not
  // enough. With 900 on 10 March and 100 on 5 July, 900 passes 500 and the answer is 10 March.
  // With no receipts the test is not called, so at(-1)! is not read from an empty list.
  const entrouAMaior = entradas.find(({ dia }) => ate(dia) > ate(entradas.at(-1)!.dia) / 2)
  // Without a payment day the invoice gives no day, however much has come in through partial
  // receipts.
  return (pagaEm && entrouAMaior?.dia) || pagaEm
}

export function atrasoTipicoPorCliente(faturas: readonly Fatura[]): Map<string, AtrasoTipico> {
  const amostras = faturas.flatMap(fatura => {
    const { clienteId, dataVencimento } = fatura
    const dias = diasEntre(diaDaData(dataVencimento), diaDaMaiorParte(fatura))
    return clienteId && dias !== null && dias <= MAIOR_ATRASO_QUE_CONTA ? { clienteId, dias } : []
  })
  return new Map(
    [...agruparPor(amostras, ({ clienteId }) => clienteId)]
      .filter(([, dele]) => dele.length >= MINIMO_DE_AMOSTRAS)
      .map(([clienteId, dele]) => [
        clienteId,
        { clienteId, diasTipicos: mediana(dele.map(({ dias }) => dias)), amostras: dele.length },
      ]),
  )
}

type Titulo = Omit<MovimentoDeCaixa, 'data' | 'valorCentavos' | 'situacao'>

const deOnde = ({ origem }: Fatura | Despesa): Pick<Titulo, 'deEvento'> =>
  origem === ORIGEM_DOS_EVENTOS ? { deEvento: true } : {}

const realizado = (titulo: Titulo, data: Dia, centavos: unknown): MovimentoDeCaixa => ({
  ...titulo,
  data,
  valorCentavos: inteiroPositivo(centavos),
  situacao: 'realizado',
})

/**
 * Undated payments are dropped before numbering, so n is the position among the dated ones. The
 * suffix keeps each id apart from that of the remainder: fat-7-r0 and fat-7-r1 beside fat-7.
 */
const parciais = (titulo: Titulo, sufixo: string, baixas: readonly { em: string; valorCentavos: number }[]) =>
  baixas
    .filter(({ em }) => diaDaData(em))
    .map(({ em, valorCentavos }, n) =>
      realizado(
        { ...titulo, id: `${titulo.id}-${sufixo}${n}`, descricao: `${titulo.descricao} (parcial)` },
        diaDaData(em),
        valorCentavos,
      ),
    )

/**
 * fatura is the invoice as recorded and noDia the same one as sePagaEm returns it for the expected
 * day. A difference between their balances is what brings in the note about the law.
 */
function notaDaFatura(fatura: Fatura, noDia: Fatura, dia: Dia, atraso?: AtrasoTipico, promessa?: Dia): string {
  const retido = retencoesDaFatura(noDia)?.totalRetidoCentavos ?? 0
  const oQueRetem = semPisCofins(dia) ? 'desde 01/01/2027, só CSLL 1%' : 'até 31/12/2026, 4,65%'
  return [
    faturaPrevista(fatura) && 'a emitir — a fatura ainda é prevista (não foi mandada ao cliente)',
    saldoDaFatura(noDia) !== saldoDaFatura(fatura) && `retenção pela lei do dia do pagamento (${oQueRetem})`,
    retido > 0 && `valor LÍQUIDO — ${formatarCentavos(retido)} retidos na fonte`,
    atraso && `este cliente paga em média ${atraso.diasTipicos} dia(s) após o vencimento (${atraso.amostras} faturas)`,
    promessa && `prometeu pagar em ${diaBr(promessa)}`,
    faturaContestada(fatura) && 'o cliente contestou-a, e pode não a pagar',
  ]
    .filter(Boolean)
    .join(' · ')
}

function movimentosDaFatura(fatura: Fatura, hoje: Dia, tipico?: AtrasoTipico, prometida?: Dia): MovimentoDeCaixa[] {
  const { id, numero, clienteId } = fatura
  const descricao = [numero ? `Fatura ${numero}` : 'Fatura', fatura.descricao].filter(Boolean).join(' — ')
  const titulo: Titulo = {
    id: `fat-${id}`,
    descricao,
    origem: 'fatura',
    entrada: true,
    clienteId,
    referenciaId: id,
    ...deOnde(fatura),
  }
  const pagaEm = diaDaData(fatura.dataPagamento)
  const vencimento = diaDaData(fatura.dataVencimento)
  // A settled invoice is one movement for its whole amount, so its partial receipts are not listed
  // too: together they would count money twice. Without a paid amount the net is used, and then
  // the gross.
  if (pagaEm)
    return [
      realizado(titulo, pagaEm, fatura.valorPagoCentavos ?? fatura.retencoes?.liquidoCentavos ?? fatura.valorCentavos),
    ]
  const recebidos = parciais(titulo, 'r', comoLista(fatura.recebimentos))
  if (!vencimento) return recebidos
  // A promise for today still holds; one whose day has gone by is ignored, and the usual delay
  // applies again.
  const promessa = prometida && prometida >= hoje ? prometida : undefined
  // Only a positive delay shifts the day, so a customer who tends to pay early does not bring the
  // money forward. Due on 2026-12-10 with 7 typical days, the invoice is expected on 2026-12-17.
  const atraso = !promessa && tipico && tipico.diasTipicos > 0 ? tipico : undefined
  const data = promessa ?? somarDias(vencimento, atraso?.diasTipicos ?? 0)
  // O que se retém é pela lei do dia em que se espera o dinheiro, que pode já ser de outro ano.
  const dia = diaDePagamentoPrevisto({ dataVencimento: data }, hoje)
  const noDia = sePagaEm(fatura, dia)
  const valorCentavos = inteiroPositivo(saldoDaFatura(noDia))
  if (!valorCentavos) return recebidos
  const nota = notaDaFatura(fatura, noDia, dia, atraso, promessa)
  return [
    ...recebidos,
    { ...titulo, data, valorCentavos, situacao: vencimento < hoje ? 'atrasado' : 'previsto', ...(nota && { nota }) },
  ]
}

export const fluxoDasFaturas = (
  faturas: readonly Fatura[],
  hoje: Dia,
  atrasos?: ReadonlyMap<string, AtrasoTipico>,
  promessas?: Promessas,
): MovimentoDeCaixa[] =>
  faturas.flatMap(fatura =>
    faturaCancelada(fatura)
      ? []
      : movimentosDaFatura(fatura, hoje, atrasos?.get(fatura.clienteId), promessas?.get(fatura.id)),
  )

export const descricaoComFornecedor = ({
  fornecedorNome,
  descricao,
}: Pick<Despesa, 'fornecedorNome' | 'descricao'>): string =>
  [fornecedorNome, descricao].filter(Boolean).join(' — ') || 'Despesa'

function movimentosDaDespesa(despesa: Despesa, hoje: Dia): MovimentoDeCaixa[] {
  const { id, categoriaId, postoId, jurosCentavos, multaCentavos, descontoCentavos } = despesa
  const descricao = descricaoComFornecedor(despesa)
  const titulo: Titulo = {
    id: `des-${id}`,
    descricao,
    origem: 'despesa',
    entrada: false,
    categoriaId,
    postoId,
    referenciaId: id,
    ...deOnde(despesa),
  }
  const pagaEm = diaDaData(despesa.dataPagamento)
  if (pagaEm) {
    // Used only when no paid amount was recorded: 1000 with 20 of interest, 10 of fine and 5 of
    // discount gives 1025.
    const comEncargos = despesa.valorCentavos + (jurosCentavos ?? 0) + (multaCentavos ?? 0) - (descontoCentavos ?? 0)
    return [realizado(titulo, pagaEm, despesa.valorPagoCentavos ?? comEncargos)]
  }
  const pagos = parciais(titulo, 'p', comoLista(despesa.pagamentos))
  const programado = diaDaData(despesa.previstoPara)
  // The scheduled day comes before the due date, and the competência is the last resort. With none
  // of the three, just the payments already made are returned.
  const data = programado || diaDaData(despesa.dataVencimento) || diaDaData(despesa.dataCompetencia)
  const valorCentavos = saldoPorSair(despesa)
  if (!data || !valorCentavos) return pagos
  // The state is measured from this day and not from the scheduled one: scheduled for yesterday
  // but due tomorrow, the expense is 'previsto' with a past day, which montarProjecao then moves
  // to today.
  const vencimento = diaDaData(despesa.dataVencimento) || data
  return [
    ...pagos,
    {
      ...titulo,
      data,
      valorCentavos,
      situacao: vencimento < hoje ? 'atrasado' : 'previsto',
      ...(programado &&
        programado !== vencimento && {
          vencimento,
          nota: `programado para ${diaBr(data)} — vencia em ${diaBr(vencimento)}`,
        }),
    },
  ]
}

/** Tudo o que está lançado no Contas a Pagar, também a folha. */
export const fluxoDasContasAPagar = (despesas: readonly Despesa[], hoje: Dia): MovimentoDeCaixa[] =>
  despesas
    .filter(despesa => despesa.status !== 'Cancelada' && naturezaDaDespesa(despesa).dinheiro)
    .flatMap(despesa => movimentosDaDespesa(despesa, hoje))

/** Sem as que outra projeção já conta: a folha tem a dela, lançada ou não. */
export const fluxoDasDespesas = (despesas: readonly Despesa[], hoje: Dia): MovimentoDeCaixa[] =>
  fluxoDasContasAPagar(
    despesas.filter(despesa => !naturezaDaDespesa(despesa).projetadaPor),
    hoje,
  )
