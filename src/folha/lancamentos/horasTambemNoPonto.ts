import { somaDe } from '@/data/empresa/somaDe'
import { naTolerancia } from '../adicionais/diasTrabalhados'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { horasDosLancamentos } from './lancamentosDoMes'

export interface HorasTambemNoPonto {
  deQue: 'hora extra' | 'adicional noturno'
  lancadas: number
  noPonto: number
}

/** `soLancadas` são as que a conta manda lançar, porque o ponto não as paga. */
function comparar(
  deQue: HorasTambemNoPonto['deQue'],
  lancamentos: readonly number[],
  total: number,
  soLancadas: number,
): HorasTambemNoPonto[] {
  const cada = lancamentos.filter(minutos => minutos > 0)
  const lancadas = somaDe(cada, minutos => minutos)
  const noPonto = total - lancadas
  const porExplicar = Math.max(0, lancadas - soLancadas)
  // Doze minutos de um dia não são as duas horas de outro.
  const podemSerAsMesmas = !naTolerancia(porExplicar) && noPonto * 2 >= Math.min(...cada)
  return podemSerAsMesmas ? [{ deQue, lancadas, noPonto }] : []
}

/**
 * As horas lançadas à mão que podem ser as que o ponto também paga: quem as lança por faltar uma batida, e depois a digita, pagaria as
 * duas.
 */
export function horasTambemNoPonto({
  apuracao: { folgasTrabalhadas, noitesSemBatidas },
  extra,
  noturno,
  r,
}: Pick<PessoaDaPrevia, 'apuracao' | 'extra' | 'noturno' | 'r'>): HorasTambemNoPonto[] {
  const lancadas = r.lancamentos.map(lancado => horasDosLancamentos([lancado]))
  const semHoras = folgasTrabalhadas.some(({ minutos }) => !minutos)
  return [
    ...comparar(
      'hora extra',
      lancadas.map(({ extraComum, extraDomFer }) => extraComum + extraDomFer),
      extra.minutosComuns + extra.minutosDomingoFeriado,
      semHoras ? Number.POSITIVE_INFINITY : somaDe(folgasTrabalhadas, ({ minutos }) => minutos),
    ),
    ...comparar(
      'adicional noturno',
      lancadas.map(um => um.noturno),
      noturno.minutosRelogio,
      noitesSemBatidas.length ? Number.POSITIVE_INFINITY : 0,
    ),
  ]
}
