/*
 * Builds the six cards of the panel and says where each one leads. The month is read once and
 * handed, together with the raw panel, to one small function per card. The first four cards look
 * at the chosen month of service; the received card looks at payment dates within that month, and
 * the overdue card ignores the month and looks at today. The links follow the same split, so a
 * card's calculation and its destination need to change together.
 */
import type { Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { somaDoCampo } from '../../emitir/totais'
import { recebimentosNoPeriodo } from '../../fatura/faturaNoTempo'
import { faturaVencida } from '../../fatura/vencimento'
import { saldoEmAbertoDaFatura } from '../../retencoes/retencoesNaBaixa'
import type { DestinoNaCentral } from '../enderecos'
import { periodoDosMeses } from '../periodoDaCentral'
import { lerMesDoPainel, type Painel } from './mesDoPainel'

/**
 * The id is both the card's key on screen and what selects its destination, so a new card needs an
 * entry in the destination table too.
 */
export interface CartaoDaCompetencia {
  id: 'previsto' | 'a_faturar' | 'faturado' | 'retido' | 'recebido' | 'vencido'
  rotulo: string
  centavos: number
  quantidade: number
  textoQuantidade: string
  definicao: string
  apoio: string | null
  tom: 'neutro' | 'atencao' | 'bom' | 'ruim'
}

type MesLido = ReturnType<typeof lerMesDoPainel>
/**
 * Each card receives the month already read and the raw panel, and takes only what it needs from
 * them.
 */
type Cartao = (mes: MesLido, painel: Painel) => CartaoDaCompetencia

const contados = (quantidade: number, singular: string, plural: string) => ({
  quantidade,
  textoQuantidade: pluralizar(quantidade, singular, plural),
})

/**
 * Credit notes reduce the amount and event billing is added to it. Gross 100000, credits 5000 and
 * events 20000 give 115000 cents. Shared by the billed card and the forecast's fulfilment rate, so
 * both speak of the same amount.
 */
const faturadoNoMes = (mes: MesLido) => mes.brutoCentavos - mes.creditosCentavos + mes.previsto.faturadoEventosCentavos

const previsto: Cartao = mes => {
  const { previstoCentavos: centavos, fontes } = mes.previsto
  // Rounds to one decimal: 8765 billed out of 10000 gives 876.5, rounded to 877, shown as 87.7%.
  // With no forecast there is nothing to divide by, and the note stays empty. It is shown only
  // once the month has ended, as a partial month would look like a shortfall.
  const realizacao =
    centavos > 0 ? `realização ${quantidadeEmTexto(Math.round((faturadoNoMes(mes) * 1000) / centavos) / 10)}%` : null
  return {
    id: 'previsto',
    rotulo: 'Previsto',
    centavos,
    ...contados(fontes, 'fonte', 'fontes'),
    definicao:
      'Quanto os contratos, as medições e os eventos desta competência valem — o valor que valia naquele mês (com o reajuste já aplicado e o pró-rata de quem entrou ou saiu no meio), faturado ou não. Fonte: o motor "a faturar", o mesmo da rotina do dia 1º.',
    apoio: mes.acabou ? realizacao : 'mês ainda aberto — projeção',
    tom: 'neutro',
  }
}

const aFaturar: Cartao = (mes, { resultado, competencia }) => {
  // Months are "YYYY-MM" text, so comparing them as strings follows the calendar. These older
  // items appear only in the note and never enter the card's amount.
  const antigos = resultado.itens.filter(item => item.competencia < competencia)
  const deAntes = antigos.length
    ? `+ ${formatarCentavos(somaDoCampo(antigos, 'brutoCentavos'))} de meses anteriores (${antigos.length})`
    : null
  return {
    id: 'a_faturar',
    rotulo: 'A faturar',
    centavos: somaDoCampo(mes.aFaturar, 'brutoCentavos'),
    ...contados(mes.aFaturar.length, 'item', 'itens'),
    definicao:
      'O que desta competência ainda não tem fatura emitida: contrato sem fatura, fatura prevista a emitir, medição fechada sem fatura e evento encerrado sem fatura. Os bloqueados entram na soma, com o motivo na lista. Um mês só vira "a faturar" depois que acaba (o serviço é cobrado no mês seguinte).',
    apoio: mes.acabou ? deAntes : 'o mês ainda não acabou',
    tom: mes.aFaturar.some(({ situacao }) => situacao !== 'no_prazo') ? 'atencao' : 'neutro',
  }
}

/**
 * The quantity counts the invoices of the month, while the amount may also include event billing,
 * so the amount can be above zero with no invoices counted.
 */
const faturado: Cartao = mes => {
  const eventos = mes.previsto.faturadoEventosCentavos
  const dasCasas = eventos > 0 && `${formatarCentavos(eventos)} das casas de show`
  // False when there are no credits, which selects the simpler note below. With credits the note
  // spells out the subtraction and appends the events if there are any; without them it mentions
  // the events alone, or is null.
  const semOsCreditos =
    !!mes.creditosCentavos &&
    `bruto ${formatarCentavos(mes.brutoCentavos)} − créditos ${formatarCentavos(mes.creditosCentavos)}`
  return {
    id: 'faturado',
    rotulo: 'Faturado',
    centavos: faturadoNoMes(mes),
    ...contados(mes.faturadas.length, 'fatura', 'faturas'),
    definicao:
      'Valor bruto das faturas EMITIDAS ou PAGAS desta competência, menos as notas de crédito lançadas nesta competência — a mesma conta da DRE, que soma também o que o cliente pagou antes de emitido (aqui, em "A faturar"). Prevista (rascunho) e cancelada não contam. Quando os eventos estão carregados, inclui as faturas das casas de show.',
    apoio: semOsCreditos
      ? [semOsCreditos, dasCasas].filter(Boolean).join(' + ')
      : dasCasas
        ? `inclui ${dasCasas}`
        : null,
    tom: 'neutro',
  }
}

const retido: Cartao = ({ comRetencao }) => ({
  id: 'retido',
  rotulo: 'Retido na fonte',
  centavos: somaDoCampo(comRetencao, 'retidoCentavos'),
  ...contados(comRetencao.length, 'fatura com retenção', 'faturas com retenção'),
  definicao:
    'Impostos que o cliente reteve e recolhe por nós (INSS, PIS/COFINS/CSLL, IRRF, ISS) nas faturas emitidas ou pagas desta competência. Não é perda: é crédito a compensar ou imposto já pago pelo tomador — por isso o cliente deposita o líquido.',
  apoio: null,
  tom: 'neutro',
})

/**
 * Goes through all the invoices and keeps the payments that fall within the month, so an invoice
 * from March paid in May counts in May. One invoice with two payments in the period counts as two
 * receipts.
 */
const recebido: Cartao = (_, { faturas, competencia }) => {
  const { de, ate } = periodoDosMeses(competencia)
  const recebimentos = faturas.flatMap(fatura => recebimentosNoPeriodo(fatura, de, ate))
  const encargos = somaDoCampo(recebimentos, 'encargosCentavos')
  return {
    id: 'recebido',
    rotulo: 'Recebido',
    centavos: somaDoCampo(recebimentos, 'totalCentavos'),
    ...contados(recebimentos.length, 'recebimento', 'recebimentos'),
    definicao: `Tudo o que entrou no caixa com DATA DE PAGAMENTO entre ${diaBr(de)} e ${diaBr(ate)}, de faturas de qualquer competência (é dinheiro, não receita). Inclui juros e multa recebidos.`,
    apoio: encargos > 0 ? `dos quais ${formatarCentavos(encargos)} de juros e multa` : null,
    tom: 'bom',
  }
}

const vencido: Cartao = (_, { faturas, hoje }) => {
  const vencidas = faturas.filter(fatura => faturaVencida(fatura, hoje))
  // Counts distinct clients, not invoices: three overdue invoices from two clients give 2.
  // Invoices with no client at all share one entry.
  const clientes = new Set(vencidas.map(({ clienteId }) => clienteId)).size
  return {
    id: 'vencido',
    rotulo: 'Vencido',
    centavos: vencidas.reduce((soma, fatura) => soma + saldoEmAbertoDaFatura(fatura, hoje), 0),
    ...contados(vencidas.length, 'fatura', 'faturas'),
    definicao:
      'O que falta receber (o saldo) das faturas emitidas cujo vencimento já passou, HOJE — de qualquer competência. Fatura prevista não vence, e a paga em parte entra só pelo que falta.',
    apoio: clientes ? pluralizar(clientes, 'cliente', 'clientes') : null,
    tom: vencidas.length ? 'ruim' : 'bom',
  }
}

/**
 * The array's order is the order of the cards on screen.
 */
export function cartoesDaCompetencia(painel: Painel): CartaoDaCompetencia[] {
  const mes = lerMesDoPainel(painel)
  return [previsto, aFaturar, faturado, retido, recebido, vencido].map(cartao => cartao(mes, painel))
}

export function destinoDoCartao(id: CartaoDaCompetencia['id'], competencia: Mes): DestinoNaCentral {
  const periodo = periodoDosMeses(competencia)
  // Overdue and partly paid invoices have been issued too, so they must be listed for the
  // destination to cover what the card counts. The retention card reuses this filter and narrows
  // it.
  const faturadas: DestinoNaCentral['filtros'] = {
    data: 'competencia',
    ...periodo,
    situacoes: ['emitida', 'vencida', 'parcial', 'paga'],
  }
  // Typed as a record over the ids, so leaving a card without a destination fails to compile. The
  // overdue entry carries no period because its card covers any month.
  const destinos: Record<typeof id, DestinoNaCentral> = {
    previsto: { aba: 'a-faturar' },
    a_faturar: { aba: 'a-faturar' },
    faturado: { aba: 'faturas', filtros: faturadas },
    retido: { aba: 'faturas', filtros: { ...faturadas, retencao: 'sim' } },
    recebido: { aba: 'faturas', filtros: { data: 'pagamento', ...periodo } },
    vencido: { aba: 'faturas', filtros: { situacoes: ['vencida'] } },
  }
  // Reached only if an id outside the type turns up at run time; the user then stays on the panel.
  return destinos[id] ?? { aba: 'painel' }
}
