/*
 * Spreads movements over consecutive days and carries the balance from one day to the next.
 * projetarCaixa makes one point per day, even for days without movement, and draws the totals, the
 * lowest balance and the first negative day from those points. agruparPorPeriodo then folds the
 * same points into days, weeks or months, and needs them in date order.
 */
import { type Dia, diaDaSemana, diasEntre, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { MovimentoDeCaixa } from './movimentos'

interface Somas {
  entradasCentavos: number
  saidasCentavos: number
  resultadoCentavos: number
  /** Ao fim do último dia. */
  saldoCentavos: number
}

export interface DiaDaProjecao extends Somas {
  data: Dia
  /** Do maior para o menor. */
  movimentos: MovimentoDeCaixa[]
}

export interface ProjecaoDeCaixa {
  pontos: DiaDaProjecao[]
  saldoInicialCentavos: number
  saldoFinalCentavos: number
  totalEntradasCentavos: number
  totalSaidasCentavos: number
  menorSaldoCentavos: number
  menorSaldoEm: Dia
  diaDoAperto: Dia | null
  faltaNoApertoCentavos: number
  aReceberAtrasadoCentavos: number
  aPagarAtrasadoCentavos: number
}

interface Pedido {
  movimentos: readonly MovimentoDeCaixa[]
  de: Dia
  ate: Dia
  saldoInicialCentavos: number
  atrasadosEm?: 'no-primeiro-dia' | 'no-proprio-dia'
}

const somarMovimentos = (movimentos: readonly MovimentoDeCaixa[], entrada: boolean): number =>
  movimentos.reduce((soma, um) => soma + (um.entrada === entrada ? um.valorCentavos : 0), 0)

export function projetarCaixa(pedido: Pedido): ProjecaoDeCaixa {
  const { de, ate, saldoInicialCentavos, atrasadosEm = 'no-primeiro-dia' } = pedido
  const atrasado = ({ situacao }: MovimentoDeCaixa) => situacao === 'atrasado'
  // Without this move a late movement dated before de would have no point to fall on, and would be
  // missing from the balance. With 'no-proprio-dia' that is what happens, though the overdue
  // totals still include it.
  const noSeuDia = (um: MovimentoDeCaixa) =>
    atrasadosEm === 'no-primeiro-dia' && atrasado(um) && um.data < de ? { ...um, data: de } : um
  const porDia = agruparPor(pedido.movimentos.map(noSeuDia), ({ data }) => data)
  let saldoCentavos = saldoInicialCentavos
  // Both ends are included: 2026-12-01 to 2026-12-31 gives 30 + 1 points. Inverted or unreadable
  // dates still give one, so the reduce below has a first element to start from.
  const pontos = Array.from({ length: Math.max(0, diasEntre(de, ate) ?? 0) + 1 }, (_, i): DiaDaProjecao => {
    const data = somarDias(de, i)
    const movimentos = (porDia.get(data) ?? []).sort((a, b) => b.valorCentavos - a.valorCentavos)
    const entradasCentavos = somarMovimentos(movimentos, true)
    const saidasCentavos = somarMovimentos(movimentos, false)
    const resultadoCentavos = entradasCentavos - saidasCentavos
    saldoCentavos += resultadoCentavos
    return { data, entradasCentavos, saidasCentavos, resultadoCentavos, saldoCentavos, movimentos }
  })
  // The strict comparison keeps the earliest day when the lowest balance repeats.
  const menor = pontos.reduce((um, outro) => (outro.saldoCentavos < um.saldoCentavos ? outro : um))
  // This is the first day below zero, not the worst one; a balance of exactly 0 does not count.
  // From 100, exits of 150 and then 30 leave -50 and -80: the shortfall is 50, while the lowest
  // balance is -80.
  const aperto = pontos.find(ponto => ponto.saldoCentavos < 0)
  const naJanela = pontos.flatMap(({ movimentos }) => movimentos)
  const atrasados = pedido.movimentos.filter(atrasado)
  return {
    pontos,
    saldoInicialCentavos,
    saldoFinalCentavos: saldoCentavos,
    totalEntradasCentavos: somarMovimentos(naJanela, true),
    totalSaidasCentavos: somarMovimentos(naJanela, false),
    menorSaldoCentavos: menor.saldoCentavos,
    menorSaldoEm: menor.data,
    diaDoAperto: aperto?.data ?? null,
    faltaNoApertoCentavos: aperto ? -aperto.saldoCentavos : 0,
    aReceberAtrasadoCentavos: somarMovimentos(atrasados, true),
    aPagarAtrasadoCentavos: somarMovimentos(atrasados, false),
  }
}

export type PassoDoCaixa = 'dia' | 'semana' | 'mes'

/** A da semana é a segunda-feira dela. */
export const CHAVE_DO_PERIODO: Record<PassoDoCaixa, (dia: Dia) => string> = {
  dia: dia => dia,
  // A Wednesday goes back (3 + 6) % 7 = 2 days, so 2026-12-02 gives 2026-11-30.
  semana: dia => somarDias(dia, -((diaDaSemana(dia) + 6) % 7)),
  mes: dia => dia.slice(0, 7),
}

export interface PeriodoDaProjecao extends Somas {
  rotulo: string
  de: Dia
  ate: Dia
}

export function agruparPorPeriodo(pontos: readonly DiaDaProjecao[], passo: PassoDoCaixa): PeriodoDaProjecao[] {
  const periodos: PeriodoDaProjecao[] = []
  for (const { data, movimentos: _, ...somas } of pontos) {
    const rotulo = CHAVE_DO_PERIODO[passo](data)
    const aberto = periodos.at(-1)
    // Only the last period is compared, so days out of order would open the same period twice. A
    // week cut by the start of the window keeps its Monday as rotulo, while de is the first day
    // present.
    if (aberto?.rotulo !== rotulo) {
      periodos.push({ rotulo, de: data, ate: data, ...somas })
      continue
    }
    aberto.ate = data
    aberto.entradasCentavos += somas.entradasCentavos
    aberto.saidasCentavos += somas.saidasCentavos
    aberto.resultadoCentavos += somas.resultadoCentavos
    // The balance is replaced, not added: it already carries the earlier days.
    aberto.saldoCentavos = somas.saldoCentavos
  }
  return periodos
}
