/*
 * Turns settlements, transfers and cash box lines into the movements of one account, cuts them to
 * a period and lays them out as CSV rows with a running balance. The movement list covers all
 * dates, because both the cut and `levarOSaldoAte` work from it. `csvDoExtratoDaConta` takes the
 * balance as that of the period's last day and works backwards to the opening one. Amounts are in
 * cents, and the direction of a movement is in `tipo`, not in the sign.
 */
import { nomeSeguroDeArquivo } from '@/data/arquivos/nomes'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { centavosParaCsv, dataParaCsv } from '@/data/csv/csv'
import type { CarimboDaConciliacao } from '@/data/lancamentos/conciliacao'
import { compararTexto } from '@/data/texto/basico'
import { type EstadoDoCaixa, ROTULOS_DO_CAIXA } from '../caixa/tipos'
import { baixasDosTitulos, type Registros } from '../entreEmpresas/contaCorrente'
import type { SaldoDaConta } from './tipos'

const ROTULO_DA_ORIGEM = { fatura: 'Recebimento', despesa: 'Pagamento', transferencia: 'Transferência', caixa: 'Caixa' }

interface MovimentoDaConta {
  origem: keyof typeof ROTULO_DA_ORIGEM
  id: string
  data: Dia
  descricao: string
  tipo: 'entrada' | 'saida'
  valorCentavos: number
}

export interface ExtratoDaConta {
  entradasCentavos: number
  saidasCentavos: number
  /** As baixas do período que não dizem por que conta passaram. */
  semConta: number
  movimentos: MovimentoDaConta[]
}

export interface FichaDoTitulo {
  origem: 'fatura' | 'despesa'
  id: string
  documento?: string | null
  conciliacao?: Partial<CarimboDaConciliacao> | null
}

type Lancados = Omit<Registros, 'contas'>

/** A baixa que não diz a conta é da conta do título, como no fluxo de caixa. */
const contaDaBaixa = ({ contaBancariaId, contaDoTitulo }: ReturnType<typeof baixasDosTitulos>[number]) =>
  contaBancariaId || contaDoTitulo

/**
 * Lists an account's movements over all dates and in no particular order; sorting is left to the
 * CSV step. A settlement counts as money in when its title is an invoice and as money out
 * otherwise.
 */
export function movimentosDaConta(contaId: string, registros: Lancados): MovimentoDaConta[] {
  const baixas = baixasDosTitulos(registros)
    .filter(baixa => contaDaBaixa(baixa) === contaId)
    .map(
      ({ origem: { tipo, id, descricao }, data, valorCentavos }): MovimentoDaConta => ({
        origem: tipo,
        id,
        data,
        descricao,
        valorCentavos,
        tipo: tipo === 'fatura' ? 'entrada' : 'saida',
      }),
    )
  // The same transfer shows up in both accounts, as money out in `deContaId` and as money in at
  // the other end. A cancelled one moves nothing and is dropped.
  const transferencias = registros.transferencias
    .filter(({ canceladaEm, deContaId, paraContaId }) => !canceladaEm && [deContaId, paraContaId].includes(contaId))
    .map(
      ({ id, em, descricao, valorCentavos, deContaId }): MovimentoDaConta => ({
        origem: 'transferencia',
        id,
        data: em,
        descricao,
        valorCentavos,
        tipo: deContaId === contaId ? 'saida' : 'entrada',
      }),
    )
  return [...baixas, ...transferencias]
}

/** A gaveta conta a própria história, com abertura, acertos e contagens. */
export const movimentosDaGaveta = ({ linhas }: EstadoDoCaixa): MovimentoDaConta[] =>
  linhas
    .filter(({ efeitoCentavos }) => efeitoCentavos)
    .map(({ movimento: { id, dia, tipo, motivo }, efeitoCentavos }) => ({
      origem: 'caixa',
      id,
      data: dia,
      descricao: [ROTULOS_DO_CAIXA[tipo], motivo].filter(Boolean).join(': '),
      tipo: efeitoCentavos > 0 ? 'entrada' : 'saida',
      valorCentavos: Math.abs(efeitoCentavos),
    }))

const efeito = ({ tipo, valorCentavos }: MovimentoDaConta) => (tipo === 'entrada' ? valorCentavos : -valorCentavos)
const somar = (movimentos: readonly MovimentoDaConta[]) => movimentos.reduce((soma, um) => soma + efeito(um), 0)

export function extratoDoPeriodo(
  todos: readonly MovimentoDaConta[],
  registros: Lancados,
  { de, ate }: Periodo,
): ExtratoDaConta {
  const noPeriodo = ({ data }: { data: Dia }) => data >= de && data <= ate
  const movimentos = todos.filter(noPeriodo)
  const entradasCentavos = somar(movimentos.filter(({ tipo }) => tipo === 'entrada'))
  const semConta = baixasDosTitulos(registros).filter(baixa => !contaDaBaixa(baixa) && noPeriodo(baixa)).length
  // The money out is what separates the money in from the net result, and so comes out positive:
  // with 400.00 in and a net of 250.00, it is 400.00 - 250.00 = 150.00.
  return { entradasCentavos, saidasCentavos: entradasCentavos - somar(movimentos), semConta, movimentos }
}

/** O saldo guardado é do fim de um dia: soma-se o que veio depois dele, ou tira-se o que veio depois do período. */
export function levarOSaldoAte(saldo: SaldoDaConta, movimentos: readonly MovimentoDaConta[], ate: Dia): SaldoDaConta {
  // Movements on the day of the balance itself cancel out, as they are already in it. Forwards:
  // 1,000.00 on 1 March, with -150.00 on the 16th and +400.00 on the 20th, becomes 1,250.00 on the
  // 31st. Backwards: 1,250.00 on the 31st becomes 1,250.00 - 150.00 - 250.00 = 850.00 on the 17th.
  // This needs the movements of all dates, not a list already cut to the period.
  const ateODia = (dia: Dia) => somar(movimentos.filter(({ data }) => data <= dia))
  // `em` keeps the original day, and the warning about movements not yet checked against the bank
  // depends on it.
  return { ...saldo, valorCentavos: saldo.valorCentavos + ateODia(ate) - ateODia(saldo.em) }
}

interface Pedido extends Periodo {
  contaApelido: string
  extrato: ExtratoDaConta
  saldo: SaldoDaConta | null
  fichas: readonly FichaDoTitulo[]
  avisoDosEventos?: string | null | undefined
}

function avisosDoExtrato({ saldo, ate, extrato: { semConta }, avisoDosEventos }: Pedido, ancorado: boolean): string[] {
  const semAncora = saldo
    ? 'O saldo gravado desta conta não é um número (informe de novo em Contas & Saldos)'
    : 'Esta conta não tem saldo informado'
  // Conditions that don't apply leave false, zero, null or an empty value in the list, and the
  // `flatMap` at the end removes them. The first two warnings exclude each other through
  // `ancorado`.
  return [
    ancorado &&
      saldo &&
      saldo.em < ate &&
      `O saldo desta conta é de ${dataParaCsv(saldo.em)} e o extrato vai até ${dataParaCsv(ate)}: os movimentos depois dessa data ainda não foram conferidos contra o banco.`,
    !ancorado &&
      `${semAncora}: a coluna Saldo é o MOVIMENTO acumulado do período, começando do zero — não o saldo do banco.`,
    semConta &&
      `${semConta} baixa(s) do período foram dadas sem dizer a conta — enquanto existirem, este extrato não é o filme completo.`,
    avisoDosEventos,
  ].flatMap(aviso => aviso || [])
}

const EM_BRANCO = {
  Data: '',
  Historico: '',
  Documento: '',
  Tipo: '',
  Entrada: '',
  Saida: '',
  Saldo: '',
  Conciliacao: '',
  FITID: '',
}
/**
 * Starting from the blank row gives all rows the same columns in the same order, whichever cells
 * are passed.
 */
const linha = (celulas: Partial<typeof EM_BRANCO>) => ({ ...EM_BRANCO, ...celulas })

/**
 * Transfers and cash movements are answered before the stamp is looked at. For titles it is the
 * `fitid` that proves the match; the date just completes the text.
 */
function textoDaConciliacao({ origem }: MovimentoDaConta, carimbo: FichaDoTitulo['conciliacao']): string {
  if (origem === 'transferencia' || origem === 'caixa') return 'registro interno'
  if (!carimbo?.fitid) return 'não conciliada'
  return carimbo.em ? `conciliada em ${dataParaCsv(carimbo.em)}` : 'conciliada'
}

function linhasDosMovimentos({ extrato, fichas }: Pedido, saldoInicial: number) {
  // The origin is part of the key so that an invoice and an expense with the same id stay apart.
  // Transfers and cash lines find no record here and show their own id as the document.
  const fichaDe = new Map(fichas.map(ficha => [`${ficha.origem}/${ficha.id}`, ficha]))
  let saldo = saldoInicial
  // Sorting has to come before the `map`, which carries `saldo` from one row to the next: from
  // 1,000.00, a payment of 150.00 shows 850.00 and a receipt of 400.00 then shows 1,250.00.
  // `toSorted` leaves the list in the statement untouched.
  return extrato.movimentos
    .toSorted((a, b) => a.data.localeCompare(b.data) || compararTexto(a.descricao, b.descricao))
    .map(movimento => {
      const ficha = fichaDe.get(`${movimento.origem}/${movimento.id}`)
      saldo += efeito(movimento)
      return linha({
        Data: dataParaCsv(movimento.data),
        Historico: movimento.descricao,
        Documento: ficha?.documento || movimento.id,
        Tipo: ROTULO_DA_ORIGEM[movimento.origem],
        [movimento.tipo === 'entrada' ? 'Entrada' : 'Saida']: centavosParaCsv(movimento.valorCentavos),
        Saldo: centavosParaCsv(saldo),
        Conciliacao: textoDaConciliacao(movimento, ficha?.conciliacao),
        FITID: ficha?.conciliacao?.fitid ?? '',
      })
    })
}

/**
 * Expects `saldo` already carried to the end of the period. The opening balance is the closing one
 * less the net movement: 1,250.00 - 250.00 = 1,000.00. With no usable balance, the net movement
 * itself becomes the closing figure and the opening one is zero.
 */
export function csvDoExtratoDaConta(pedido: Pedido) {
  const { contaApelido, extrato, saldo } = pedido
  const doPeriodo = extrato.entradasCentavos - extrato.saidasCentavos
  // Also false for a missing balance and for a stored value that is not a number, two cases that
  // the warnings tell apart.
  const ancorado = Number.isFinite(saldo?.valorCentavos)
  const saldoFinalCentavos = saldo && ancorado ? saldo.valorCentavos : doPeriodo
  const saldoInicialCentavos = saldoFinalCentavos - doPeriodo
  const avisos = avisosDoExtrato(pedido, ancorado)
  const de = dataParaCsv(pedido.de)
  const ate = dataParaCsv(pedido.ate)
  const Saldo = centavosParaCsv(saldoFinalCentavos)
  // A period without movements gives a single row. The warnings become rows just when there are
  // movements, but they are returned in `avisos` either way.
  const linhas = extrato.movimentos.length
    ? [
        linha({
          Data: de,
          Historico: ancorado ? 'SALDO ANTERIOR' : 'INÍCIO DO PERÍODO (sem saldo informado)',
          Saldo: centavosParaCsv(saldoInicialCentavos),
        }),
        ...linhasDosMovimentos(pedido, saldoInicialCentavos),
        linha({
          Data: ate,
          Historico: 'TOTAL DO PERÍODO',
          Entrada: centavosParaCsv(extrato.entradasCentavos),
          Saida: centavosParaCsv(extrato.saidasCentavos),
          Saldo,
        }),
        linha({
          Historico: `Extrato do SISTEMA da conta ${contaApelido}, de ${de} a ${ate}. A prova contra o lado do banco é a Conciliação, com o arquivo OFX.`,
        }),
        ...avisos.map(aviso => linha({ Historico: `AVISO: ${aviso}` })),
      ]
    : [linha({ Data: de, Historico: `Nenhum movimento carimbado em ${contaApelido} entre ${de} e ${ate}.`, Saldo })]
  // The name uses the ISO days of the request, not `de` and `ate`, which are formatted for the
  // cells.
  const nomeArquivo = `extrato_${nomeSeguroDeArquivo(contaApelido)}_${pedido.de}_a_${pedido.ate}.csv`
  return { linhas, nomeArquivo, saldoInicialCentavos, saldoFinalCentavos, ancorado, avisos }
}
