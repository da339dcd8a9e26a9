/*
 * Works out what is left of a person's hour balance once closed payrolls and hours already taken
 * are discounted. One function treats a single month, removing day by day what payroll has
 * settled; the other receives the months' balances, oldest first, and spends the credits in that
 * order. Both look up the closed payroll by the company the person had in that month.
 */
import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import { type Dia, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { PessoaDaFrequencia } from '@/escalas/jornada/jornadaParaFrequencia'
import { extrasDosDias } from '@/folha/adicionais/horaExtra'
import { jornadaDoTrabalho, turnosDaFolha } from '@/folha/calculo/trabalhoDoMes'
import { folhaFechadaVigente } from '@/folha/folhaFechada'
import { naTolerancia } from './diasTrabalhados'
import type { FolhasPagas, MesPago } from './folhasPagas'
import type { FrequenciaDaPessoa } from './frequenciaDaPessoa'
import type { SaldoDoMes } from './saldosMensais'

const fechamentoDe = ({ meses }: FolhasPagas, pessoa: FichaComEmpresas, mes: Mes): MesPago | null =>
  folhaFechadaVigente(meses, mes, empresaNoMes(pessoa, mes))

/**
 * With a cutoff on the 25th, the 28th only counts as settled once the following month has a closed
 * payroll too. A payroll without a cutoff settles the whole month.
 */
function jaSePagou(folhas: FolhasPagas, pessoa: FichaComEmpresas, mes: Mes): (dia: Dia) => boolean {
  const fechamento = fechamentoDe(folhas, pessoa, mes)
  const seguinte = fechamentoDe(folhas, pessoa, proximaCompetencia(mes))
  return dia => !!fechamento && (!fechamento.apuradoAte || dia <= fechamento.apuradoAte || !!seguinte)
}

type MesApurado = Pick<
  FrequenciaDaPessoa,
  'freq' | 'escalaInfo' | 'turnosBatidos' | 'meusAjustes' | 'calendario' | 'opcoes'
>

/** O saldo do mês sem o que a folha já pagou ou descontou, nem os poucos minutos por dia que ela, pela lei, não conta. */
export function saldoSemOPago(
  folhas: FolhasPagas,
  pessoa: PessoaDaFrequencia & FichaComEmpresas,
  mes: Mes,
  apurado: MesApurado,
): number {
  const { freq, opcoes } = apurado
  const paga = jaSePagou(folhas, pessoa, mes)
  const dias = freq.dias.filter(({ data }) => paga(data))
  if (!dias.length) return freq.saldoMin
  const { jornada, ...trabalho } = jornadaDoTrabalho(mes, apurado)
  const extras = extrasDosDias(turnosDaFolha(pessoa, mes, apurado, opcoes.diarias), jornada, trabalho)
  const extraDe = new Map(extras.map(({ dia, minutosExtras }) => [dia, minutosExtras]))
  return (
    freq.saldoMin -
    somaDe(dias, ({ data, status, saldoMin, deDiariaMin = 0 }) => {
      // The part that comes from daily rates is set aside first, so it stays in the balance
      // whatever payroll settled.
      const saldo = saldoMin - deDiariaMin
      // An absence's debit, or a difference within tolerance, leaves whole. Otherwise only credit
      // leaves, up to the overtime computed for the day: +90 with 60 of overtime keeps 30, and a
      // debit of 40 on a day that is not an absence stays.
      const sai = (status === 'falta' && saldo < 0) || naTolerancia(saldo)
      return sai ? saldo : Math.min(extraDe.get(data) ?? 0, Math.max(0, saldo))
    })
  )
}

export interface SaldoComFolgas extends SaldoDoMes {
  /** As horas da escala que se deram de folga no mês. */
  folgadasMin: number
}

/**
 * As horas dadas de folga, e as lançadas à mão numa folha fechada, gastam os créditos mais antigos que então restavam, e nunca criam um
 * débito.
 */
export function semAsHorasGastas(
  saldos: readonly SaldoComFolgas[],
  folhas: FolhasPagas,
  pessoa: FichaComEmpresas,
): SaldoDoMes[] {
  // Two counters per month: `resta` is the credit still available to spend, `saldoMin` the balance
  // that is returned.
  const lotes = saldos.map(({ competencia, saldoMin }) => ({ competencia, saldoMin, resta: Math.max(0, saldoMin) }))
  for (const [i, { competencia, saldoMin, folgadasMin }] of saldos.entries()) {
    // The slice holds the same lot objects, so changes persist between rounds, and a month can't
    // spend credits earned after it.
    const ateAqui = lotes.slice(0, i + 1)
    const tirar = (minutos: number, gastas: boolean) => {
      let devido = minutos
      for (const lote of ateAqui) {
        const tirado = Math.min(lote.resta, devido)
        lote.resta -= tirado
        devido -= tirado
        if (gastas) lote.saldoMin -= tirado
      }
    }
    // The month's own debit uses up earlier credit without lowering its balance, because the debit
    // already appears as a negative month and would count twice. With +100, then -30 and 80 taken
    // off, 70 remains to spend: the first month ends at 30, the second at -30, and the 10 left
    // over is dropped.
    tirar(Math.max(0, -saldoMin), false)
    tirar(folgadasMin, true)
    const lancadas = folhas.extras.filter(doMes => doMes.competencia === competencia).flatMap(({ horas }) => horas)
    if (fechamentoDe(folhas, pessoa, competencia))
      tirar(
        somaDe(lancadas, ({ quantidadeMinutos = 0 }) => quantidadeMinutos),
        true,
      )
  }
  return lotes.map(({ resta, ...saldo }) => saldo)
}
