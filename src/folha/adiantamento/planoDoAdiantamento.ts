/*
 * Decides who receives the advance and how much, then turns that plan into the record to store. A
 * person with a positive percentage ends up either in the lines to pay or among those left out
 * with a reason; the others do not appear. Between the helpers a string means a reason and an
 * object means an amount, and the first answer settles the case. An invalid date travels inside
 * the plan as `erro`, and the closing refuses it.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { dataDaSaida, desligadaAte, SITUACAO_AFASTADO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso, ehMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { ultimoDiaDePagarAte } from '@/data/calendario/diasUteis'
import { diaBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import { type Montagem, montado, recusado } from '../montagem'
import { diaDePagamentoDoAdiantamento } from '../parametros/diasDePagamento'
import { salarioDaCompetencia } from '../salario/salarioDaCompetencia'
import { adiantamentoQuinzenalDoMes } from './adiantamentoQuinzenal'
import type { AdiantamentoFechado, ForaDoAdiantamento, LinhaDoAdiantamento, PlanoDoAdiantamento } from './tipos'

export interface PedidoDoPlano {
  competencia: Mes
  dataPagamento: Dia
  /** Quem entra depois deste dia do mês recebe tudo no salário. */
  regra: { corteAdmissao: number }
  pessoas: readonly Funcionario[]
  feriasNaData: (funcionarioId: string) => boolean
  afastadaNaData?: (pessoa: Funcionario) => boolean
  jaRecebeu?: (funcionarioId: string) => boolean
  /** De quem saiu, o que o termo já descontou: não se perde ao fechar de novo. */
  noTermo?: (funcionarioId: string) => LinhaDoAdiantamento | undefined
}

/**
 * The configured day wins; without one, the date is worked out from the 20th of the month.
 */
export const diaPropostoDoAdiantamento = (config: ParametrosDoDp, empresaId: string, competencia: Mes): Dia =>
  diaDePagamentoDoAdiantamento(config, empresaId, competencia) ?? ultimoDiaDePagarAte(`${competencia}-20`)

/**
 * The cut day itself still receives: admission on 2026-03-15 gets an advance, on 2026-03-16 it
 * does not.
 */
export const CORTE_DE_ADMISSAO_PADRAO = 15

/** Quem entrou depois do dia do corte não tem adiantamento nesse mês. */
export const recebeTudoNoSalario = (
  { admissao = '' }: Pick<Funcionario, 'admissao'>,
  competencia: Mes,
  corteAdmissao = CORTE_DE_ADMISSAO_PADRAO,
): boolean => admissao > `${competencia}-${String(corteAdmissao).padStart(2, '0')}`

/**
 * The first reason found is the one shown, so the order counts: admitted on the 16th with payment
 * on the 10th reports the cut day, not the payment date. Null lets the caller go on to calculate
 * the amount.
 */
function motivoDeFicarFora(pessoa: Funcionario, pedido: PedidoDoPlano): string | null {
  const { admissao = '' } = pessoa
  const { competencia, dataPagamento } = pedido
  const { corteAdmissao } = pedido.regra
  // Without a reader of dated leaves, the status in the record is used, which may not be that of
  // the payment date.
  const { afastadaNaData = ({ status }) => status === SITUACAO_AFASTADO } = pedido
  if (pedido.jaRecebeu?.(pessoa.id)) return 'já recebeu o adiantamento deste mês por outra empresa'
  if (desligadaAte(pessoa, dataPagamento)) return `desligado até ${diaBr(dataPagamento)}`
  if (recebeTudoNoSalario(pessoa, competencia, corteAdmissao))
    return `admitido em ${diaBr(admissao)}, depois do dia ${corteAdmissao} — recebe tudo no salário`
  if (admissao > dataPagamento) return `admitido depois do dia do pagamento (${diaBr(admissao)})`
  if (afastadaNaData(pessoa)) return 'afastado na data do pagamento'
  return pedido.feriasNaData(pessoa.id) ? 'de férias na data do pagamento (as férias se pagam à parte)' : null
}

/**
 * Only day numbers are subtracted, so both ends must fall inside the month. `motivoDeFicarFora`
 * runs earlier and drops whoever left by the payment date or joined after it.
 */
function diasDeVinculo(pessoa: Funcionario, competencia: Mes): number {
  const admissao = pessoa.admissao
  const saida = dataDaSaida(pessoa)
  const primeiro = `${competencia}-01`
  const ultimo = ultimoDiaDoMes(competencia)
  const de = admissao && admissao > primeiro ? admissao : primeiro
  const ate = saida && saida < ultimo ? saida : ultimo
  // A full month is worth 30 whatever its length; without this, a whole February would count 28
  // and shrink the base.
  if (de === primeiro && ate === ultimo) return 30
  return Math.min(30, Math.max(0, Number(ate.slice(8, 10)) - Number(de.slice(8, 10)) + 1))
}

type Parcela = Pick<LinhaDoAdiantamento, 'pct' | 'baseCentavos' | 'centavos'>

function parcelaDe(pessoa: Funcionario, pct: number, competencia: Mes): Parcela | string {
  const salario = salarioDaCompetencia(pessoa, competencia, { desligamento: dataDaSaida(pessoa) }).centavos
  if (!salario || salario <= 0) return 'sem salário na ficha'
  const baseCentavos = Math.round((salario * diasDeVinculo(pessoa, competencia)) / 30)
  // No payslip remainder is passed, so only the percentage ceiling can cut the amount, and its
  // warnings do not reach the plan. The line keeps the applied percentage: 90 in the record is
  // stored as 50.
  const { centavos, pctAplicado } = adiantamentoQuinzenalDoMes({ pct, baseProporcionalCentavos: baseCentavos })
  return centavos > 0 ? { pct: pctAplicado, baseCentavos, centavos } : 'nada a adiantar (base zero)'
}

export const porNome = (a: ForaDoAdiantamento | LinhaDoAdiantamento, b: typeof a): number =>
  compararTexto(a.funcionarioNome, b.funcionarioNome)

export function planoDoAdiantamento(pedido: PedidoDoPlano): PlanoDoAdiantamento {
  const { competencia, dataPagamento } = pedido
  const plano: PlanoDoAdiantamento = { linhas: [], fora: [], totalCentavos: 0, erro: null }
  if (!ehMes(competencia) || !ehDiaIso(dataPagamento) || !dataPagamento.startsWith(competencia))
    return { ...plano, erro: 'A data do pagamento tem de ser um dia da competência.' }

  for (const pessoa of pedido.pessoas) {
    // Reads the percentage in force on the payment date, so a later change to the record does not
    // alter this plan.
    const pct = Number(naData(pessoa, dataPagamento).adiantamentoQuinzenalPct)
    // Written as a negation so that NaN is skipped too; `pct <= 0` would let it through.
    if (!(pct > 0)) continue
    const quem = { funcionarioId: pessoa.id, funcionarioNome: pessoa.nome || 'Colaborador' }
    const parcela =
      pedido.noTermo?.(pessoa.id) ?? motivoDeFicarFora(pessoa, pedido) ?? parcelaDe(pessoa, pct, competencia)
    // `noTermo` is asked before the reasons because someone who left would otherwise land in
    // `fora` as dismissed, losing the line already deducted.
    if (typeof parcela === 'string') plano.fora.push({ ...quem, motivo: parcela })
    else {
      // A line from `noTermo` is complete, and being spread last, its stored name prevails over
      // the current one.
      plano.linhas.push({ ...quem, ...parcela })
      plano.totalCentavos += parcela.centavos
    }
  }
  for (const lista of [plano.linhas, plano.fora]) lista.sort(porNome)
  return plano
}

interface PedidoDeFechamento extends Pick<AdiantamentoFechado, 'competencia' | 'empresaId' | 'dataPagamento'> {
  plano: PlanoDoAdiantamento
  quem: string
  agoraISO: string
}

export function montarAdiantamentoFechado(pedido: PedidoDeFechamento): Montagem<AdiantamentoFechado> {
  const { competencia, empresaId, dataPagamento, quem, agoraISO } = pedido
  // Takes `erro` out so that it does not get into the stored record; `pago` keeps the lines, those
  // left out and the total.
  const { erro, ...pago } = pedido.plano
  if (erro) return recusado(erro)
  if (!pago.linhas.length)
    return recusado('Ninguém recebe adiantamento nesta empresa neste mês (confira o percentual nas fichas).')
  if (!quem.trim()) return recusado('Sem o nome de quem fecha, o adiantamento não fica com dono.')
  const fechado = { fechadoPor: quem.trim().slice(0, 120), fechadoEm: agoraISO }
  // A new closing carries no reopening marks, and `adiantamentosPagos` counts it as paid precisely
  // because `reabertoEm` is empty.
  const naoReaberto = { reabertoEm: null, reabertoPor: null, motivoReabertura: null }
  return montado({ competencia, empresaId, dataPagamento, ...pago, ...fechado, ...naoReaberto })
}
