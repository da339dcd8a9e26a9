/*
 * Warns about event money that may have been entered twice: once by the events and once by a title
 * created from a bank line. Titles are first narrowed to one company, then invoices are compared
 * with invoices and expenses with expenses. Both comparisons use pares, which demands equal value
 * plus a condition of its own, and the pairs found become sentences telling the user what to undo.
 * Nothing is changed here.
 */
import { diasEntre } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { recebidoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { nomeAparece } from '@/financeiro/conciliacao/linhas/memo'
import { podeSerDaNoite } from './diariasPorPagar'
import type { TitulosDosEventos } from './titulosDosEventos'

/**
 * Counted in either direction and inclusive: a Pix due on the 15th pairs with an expense paid from
 * the 5th to the 25th.
 */
const DIAS_EM_VOLTA = 10

/** O que já casou com a sua linha do extrato não é o dinheiro de outra. */
const semLinha = ({ origem, conciliacao }: Fatura | Despesa) => origem === ORIGEM_DOS_EVENTOS && !conciliacao

/** Do mesmo valor, cada título criado na conciliação faz par com um só dos eventos. */
function pares<T extends Fatura | Despesa>(
  criados: readonly T[],
  dosEventos: readonly T[],
  valorDe: (titulo: T) => number,
  casam: (criado: T, doEvento: T) => boolean,
) {
  // Grouped by value, so a created title is compared only with event titles of exactly the same
  // cents.
  const porValor = agruparPor(dosEventos, valorDe)
  // Holds the event titles already taken. Two created expenses of 150,00 and a single event title
  // of 150,00 give one pair, not two.
  const usados = new Set<T>()
  return criados.flatMap(criado => {
    const par = porValor.get(valorDe(criado))?.find(um => !usados.has(um) && casam(criado, um))
    if (!par || !passaNaEmpresa(criado.empresaId, par.empresaId)) return []
    // Marked only once the pair is accepted, so a candidate turned down because of the company
    // stays free for the next created title.
    usados.add(par)
    return [[criado, par] as const]
  })
}

/**
 * The event invoice may still be unpaid, so valorDe falls back to the full value when nothing was
 * received: an invoice of 500,00 with no receipt pairs with a created receipt of 500,00. The
 * payment must not be earlier than the invoice's issue.
 */
function recebimentosRepetidos(faturas: readonly Fatura[]): string[] {
  const valorDe = (fatura: Fatura) => recebidoDaFatura(fatura) || fatura.valorCentavos
  return pares(
    faturas.filter(fatura => fatura.criadoPelaLinha && !faturaCancelada(fatura)),
    faturas.filter(fatura => faturaEmitidaOuPaga(fatura) && semLinha(fatura)),
    valorDe,
    (criada, doEvento) => (criada.dataPagamento ?? '') >= doEvento.dataEmissao!,
  ).map(
    ([criada, { numero }]) =>
      `${formatarCentavos(valorDe(criada))} podem estar contados duas vezes: um recebimento criado na conciliação e a fatura ${numero}. Na conciliação, desfaça a linha e case-a com a fatura.`,
  )
}

/**
 * Sums the first title of each pair only, since the second has the same value: two pairs of 150,00
 * are announced as 300,00. With no pairs there is no sentence.
 */
function avisoDosRepetidos(
  repetidos: readonly (readonly [Despesa, Despesa])[],
  comQue: string,
  certo: string,
): string[] {
  if (!repetidos.length) return []
  const total = formatarCentavos(somaDe(repetidos, ([{ valorCentavos }]) => valorCentavos))
  const criadas = pluralizar(repetidos.length, 'despesa criada', 'despesas criadas')
  return [
    `${total} podem estar contados duas vezes: ${criadas} na conciliação e ${comQue}. Na conciliação, desfaça a linha e case-a com ${certo}.`,
  ]
}

/**
 * Looks first for diárias already sent to the bank, added up per referencia, due date and company:
 * two of 150,00 in one group are sought as a single 300,00. Created expenses left without a pair
 * are then tried against the unpaid queue, so one expense never appears in both warnings.
 */
function pagamentosRepetidos(despesas: readonly Despesa[]): string[] {
  // A pessoa de várias noites recebe um Pix só.
  const pix = [
    ...agruparPor(
      despesas.filter(um => semLinha(um) && um.referencia),
      ({ referencia, dataVencimento, empresaId }) => [referencia, dataVencimento, empresaId].join(),
    ).values(),
  ].map(diarias => ({ ...diarias[0]!, valorCentavos: somaDe(diarias, ({ valorCentavos }) => valorCentavos) }))
  const criadas = despesas.filter(({ criadoPelaLinha, status }) => criadoPelaLinha && status === 'Pago')
  // When either date can't be compared, the distance becomes infinite and the pair is refused.
  const repetidos = pares(
    criadas,
    pix,
    ({ valorCentavos }) => valorCentavos,
    (criada, um) =>
      Math.abs(diasEntre(criada.dataPagamento, um.dataVencimento) ?? Number.POSITIVE_INFINITY) <= DIAS_EM_VOLTA,
  )
  // Da fila, só com o nome da pessoa: o valor de uma diária é o de muitas outras despesas.
  const daFila = pares(
    criadas.filter(criada => !repetidos.some(([um]) => um === criada)),
    despesas.filter(um => semLinha(um) && !um.referencia && um.status === 'Pendente'),
    ({ valorCentavos }) => valorCentavos,
    ({ descricao, dataPagamento }, { fornecedorNome, dataCompetencia }) =>
      podeSerDaNoite(dataCompetencia!, dataPagamento!) && nomeAparece(fornecedorNome!, descricao ?? ''),
  )
  return [
    ...avisoDosRepetidos(repetidos, 'o Pix das diárias de eventos', 'o Pix'),
    ...avisoDosRepetidos(daFila, 'diárias de eventos por pagar', 'a diária'),
  ]
}

/** O que se lançou pela linha do extrato antes de a conciliação conhecer os eventos. */
export function contadosDuasVezes({ faturas, despesas }: TitulosDosEventos, empresaId?: string | null): string[] {
  // Filtering comes before pairing, so a title outside the selection can't use up a match.
  const daEmpresa = (titulo: Fatura | Despesa) => passaNaEmpresa(titulo.empresaId, empresaId)
  return [...recebimentosRepetidos(faturas.filter(daEmpresa)), ...pagamentosRepetidos(despesas.filter(daEmpresa))]
}
