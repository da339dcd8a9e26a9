/*
 * Builds the statement of one customer or supplier: opening balance, movements with a running
 * balance, closing balance and the documents still open. The records are cut to the counterparty,
 * turned into documents, broken into movements inside the period and merged by date. Each
 * document's own saldo function is the authority, and what the recorded movements of a day fail to
 * explain becomes an adjustment line. The closing balance is the opening one plus those movements,
 * with interest and fines shown apart.
 */
import { type Dia, diasEntre, type Periodo, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { faturaCancelada } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { faturaNoDiaPrevisto } from '@/faturamento/cobrar/recebimento'
import { foiEmitida } from '@/faturamento/fatura/faturaNoTempo'
import type { Fatura } from '@/faturamento/tipos'
import { diasDoPeriodo } from '../periodo/buscasDoPeriodo'
import { type DocumentoDeTerceiro as Documento, documentoDaDespesa, documentoDaFatura } from './documentos'
import { type PedidoDosPrazos, recortarParaPrazos } from './recorteDosPrazos'

export type TipoDeTerceiro = 'cliente' | 'fornecedor'

export interface LinhaDoExtrato {
  data: Dia
  documento: string
  descricao: string
  aumentoCentavos: number
  reducaoCentavos: number
  encargosCentavos: number
  saldoCentavos: number
}

export interface DocumentoEmAberto {
  id: string
  documento: string
  descricao: string
  emissao: Dia
  vencimento: Dia
  regraDoVencimento?: string
  vencido: boolean
  diasDeAtraso: number
  saldoCentavos: number
}

export interface ExtratoDeTerceiro {
  tipo: TipoDeTerceiro
  /**
   * The period really covered, which may end earlier than the one asked for.
   */
  periodo: Periodo
  saldoAnteriorCentavos: number
  resumo: { lancadoCentavos: number; baixadoCentavos: number; encargosCentavos: number }
  saldoFinalCentavos: number
  vencidoCentavos: number
  linhas: LinhaDoExtrato[]
  emAberto: DocumentoEmAberto[]
  avisos: string[]
}

interface Movimento {
  /**
   * Adjustments, credit notes among them, move the balance but enter neither total of the summary.
   */
  ato: 'lancamento' | 'baixa' | 'ajuste'
  data: Dia
  documento: string
  descricao: string
  /** Positivo aumenta a dívida. */
  centavos: number
  encargos: number
}

const NOME_DA_BAIXA = { cliente: 'Recebimento', fornecedor: 'Pagamento' }

/** O que veio antes de o documento existir só abate o saldo no dia em que ele nasce. */
function movimentosRegistrados(doc: Documento, tipo: TipoDeTerceiro): Movimento[] {
  const { nascimento, documento } = doc
  // Takes a positive value and stores it as a reduction. A payment of 5 March on a document born
  // on 10 March is dated the 10th, with the real day written in the text. Days are compared as
  // text, which works because they are written year first.
  const abate = (ato: Movimento['ato'], em: Dia, texto: string, valor: number, encargos = 0): Movimento => ({
    ato,
    documento,
    encargos,
    centavos: -valor,
    ...(em < nascimento ? { data: nascimento, descricao: `${texto} em ${diaBr(em)}` } : { data: em, descricao: texto }),
  })
  return [
    { ato: 'lancamento', data: nascimento, documento, descricao: doc.descricao, centavos: doc.valor, encargos: 0 },
    ...doc.creditos.map(({ em, valor, motivo }) =>
      abate('ajuste', em, motivo ? `Nota de crédito (${motivo})` : 'Nota de crédito', valor),
    ),
    ...doc.baixas().map(({ em, principal, encargos }) => abate('baixa', em, NOME_DA_BAIXA[tipo], principal, encargos)),
  ]
}

/** Quem manda é o saldo do documento: o que os registros do dia não explicam ganha a sua própria linha. */
function movimentosNoPeriodo(doc: Documento, tipo: TipoDeTerceiro, { de, ate }: Periodo): Movimento[] {
  const registrados = movimentosRegistrados(doc, tipo)
  // Cancellation and settlement can change the balance with no record of their own, so their days
  // are examined too. The Set keeps a day from being reconciled twice, and an unknown day, being
  // empty, sorts before the period and is filtered out.
  const dias = new Set([...registrados.map(({ data }) => data), doc.cancelamento, doc.quitacao])
  return [...dias]
    .filter(dia => dia >= de && dia <= ate)
    .flatMap(data => {
      const doDia = registrados.filter(movimento => movimento.data === data)
      // What is left of the day's change after the recorded movements. A balance going from 100 to
      // 0 with 90 recorded as paid leaves -10, shown as a further reduction. Going from 50 to 0
      // with 70 paid leaves +20, the part paid beyond the debt, so that the line balance does not
      // go below what the document says.
      const centavos = doc.saldo(data) - doc.saldo(somarDias(data, -1)) - somaDe(doDia, um => um.centavos)
      if (!centavos) return doDia
      const abatimento = doc.cancelamento ? 'Cancelamento' : 'Quitação do saldo'
      const descricao = centavos > 0 ? 'Baixa além do valor devido' : abatimento
      return [...doDia, { ato: 'ajuste' as const, data, documento: doc.documento, descricao, centavos, encargos: 0 }]
    })
}

function abertosEm(documentos: readonly Documento[], dia: Dia, hoje: Dia): DocumentoEmAberto[] {
  return documentos
    .map(({ id, documento, descricao, nascimento, vencimento, regraDoVencimento, saldo }) => {
      // Sorting the two days picks the earlier one, so a period that ends in the future does not
      // add delay: due on the 10th, period to the 31st, today the 20th gives 10 days. A due date
      // that is still an estimate gives no delay.
      const passaram = regraDoVencimento ? 0 : diasEntre(vencimento, [dia, hoje].sort()[0])
      // Not yet due comes out negative and an unknown due date comes without a number; both become
      // zero, hence not overdue.
      const diasDeAtraso = Math.max(0, passaram ?? 0)
      const prazo = { emissao: nascimento, vencimento, regraDoVencimento, vencido: diasDeAtraso > 0, diasDeAtraso }
      return { id, documento, descricao, ...prazo, saldoCentavos: saldo(dia) }
    })
    .filter(({ saldoCentavos }) => saldoCentavos > 0)
    .sort((a, b) => a.vencimento.localeCompare(b.vencimento))
}

/** A lançada por engano também nunca foi dívida dele. */
const chegouAoCliente = (fatura: Fatura) => foiEmitida(fatura) && !(faturaCancelada(fatura) && fatura.exclusao)

function documentosDe(
  tipo: TipoDeTerceiro,
  chave: string,
  { filtros, ...titulos }: PedidoDosPrazos & { filtros: { hoje: Dia } },
): Documento[] {
  const { de, ate, empresaId, hoje } = filtros
  // The key fills both filters because each acts on its own list, and tipo decides below which
  // list is used. Payroll is included so that a supplier who is staff does not come out with an
  // empty statement. Other filters in the request are not carried over.
  const dele = { de, ate, empresaId, clienteId: chave, fornecedor: chave, incluirFolha: true }
  const { faturas, despesas } = recortarParaPrazos({ ...titulos, filtros: dele })
  return tipo === 'cliente'
    ? faturas.filter(chegouAoCliente).map(fatura => documentoDaFatura(faturaNoDiaPrevisto(fatura, hoje)))
    : despesas.map(documentoDaDespesa)
}

export function extratoDeTerceiro(
  tipo: TipoDeTerceiro,
  chave: string,
  pedido: PedidoDosPrazos & { filtros: { hoje: Dia } },
): ExtratoDeTerceiro {
  const { hoje } = pedido.filtros
  const { de, ate: fim } = diasDoPeriodo(pedido.filtros)
  // A period under way stops at today: 1 to 31 March seen on the 20th ends on the 20th. One that
  // is wholly past or wholly future keeps its own end.
  const periodo = { de, ate: de <= hoje && hoje < fim ? hoje : fim }
  const todos = documentosDe(tipo, chave, pedido)
  const documentos = todos
    .filter(({ nascimento }) => nascimento)
    .sort((a, b) => a.nascimento.localeCompare(b.nascimento))
  // The sort is stable, so within a day the documents keep their order of birth and a launch comes
  // before its own settlements.
  const movimentos = documentos
    .flatMap(documento => movimentosNoPeriodo(documento, tipo, periodo))
    .sort((a, b) => a.data.localeCompare(b.data))
  // Balance at the close of the day before the period, so movements of the first day are not
  // counted twice.
  const saldoAnteriorCentavos = somaDe(documentos, ({ saldo }) => saldo(somarDias(de, -1)))
  let saldo = saldoAnteriorCentavos
  const linhas = movimentos.map(({ data, documento, descricao, centavos, encargos }): LinhaDoExtrato => {
    // The running balance depends on the movements being already in date order; mapping them
    // before the sort would give wrong balances on each line.
    saldo += centavos
    const aumentoCentavos = Math.max(0, centavos)
    const reducaoCentavos = Math.max(0, -centavos)
    return {
      data,
      documento,
      descricao,
      aumentoCentavos,
      reducaoCentavos,
      encargosCentavos: encargos,
      saldoCentavos: saldo,
    }
  })
  // Settlements are negative inside the movements, and the summary shows them as positive amounts.
  const totalDe = (ato: Movimento['ato']) => somaDe(movimentos, um => (um.ato === ato ? Math.abs(um.centavos) : 0))
  // Open balances are those at the end of the covered period, not necessarily today's.
  const emAberto = abertosEm(documentos, periodo.ate, hoje)
  const semData = todos.length - documentos.length
  return {
    tipo,
    periodo,
    saldoAnteriorCentavos,
    saldoFinalCentavos: saldo,
    linhas,
    emAberto,
    resumo: {
      lancadoCentavos: totalDe('lancamento'),
      baixadoCentavos: totalDe('baixa'),
      encargosCentavos: somaDe(movimentos, ({ encargos }) => encargos),
    },
    vencidoCentavos: somaDe(emAberto, ({ vencido, saldoCentavos }) => (vencido ? saldoCentavos : 0)),
    avisos: [
      ...(semData
        ? [
            `${pluralizar(semData, 'documento sem nenhuma data ficou', 'documentos sem nenhuma data ficaram')} fora deste extrato.`,
          ]
        : []),
      `Os valores já estão sem ${tipo === 'cliente' ? 'as retenções e ' : ''}os descontos. Juros e multa aparecem à parte e não mudam o saldo.`,
    ],
  }
}
