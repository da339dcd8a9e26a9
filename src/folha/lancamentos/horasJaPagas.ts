import { diaEMes, duracaoEmHoras } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista } from '@/data/texto/basico'
import { naTolerancia } from '@/ponto/frequencia/diasTrabalhados'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import { horasDosLancamentos } from './lancamentosDoMes'

export interface HorasJaPagas {
  deQue: 'hora extra' | 'adicional noturno'
  lancadas: number
  /** "2h05 no ponto, diária em 14/11 e folga trocada em 21/11". */
  tambem: string
}

interface Horas {
  deQue: HorasJaPagas['deQue']
  /** Os minutos de cada lançamento. */
  lancamentos: readonly number[]
  total: number
  /** As que a conta manda lançar, porque mais nada as paga. */
  soLancadas: number
  diarias?: string
  folgasTrocadas?: PessoaDaPrevia['apuracao']['folgasTrocadas']
}

function comparar({ deQue, lancamentos, total, soLancadas, diarias, folgasTrocadas = [] }: Horas): HorasJaPagas[] {
  const cada = lancamentos.filter(minutos => minutos > 0)
  const lancadas = somaDe(cada, minutos => minutos)
  if (naTolerancia(Math.max(0, lancadas - soLancadas))) return []
  const noPonto = total - lancadas
  // Doze minutos de um dia não são as duas horas de outro.
  const podeSerOPonto = noPonto * 2 >= Math.min(...cada)
  // As de um dia inteiro, e não as de quem ficou uma hora a mais noutro.
  const trocadas = folgasTrocadas.filter(({ minutos }) => Math.max(...cada) * 2 >= minutos)
  const tambem = emLista([
    ...(podeSerOPonto ? [`${duracaoEmHoras(noPonto)} no ponto`] : []),
    ...(diarias ? [`diária em ${diarias}`] : []),
    ...(trocadas.length ? [`folga trocada em ${emLista(trocadas.map(({ data }) => diaEMes(data)))}`] : []),
  ])
  return tambem ? [{ deQue, lancadas, tambem }] : []
}

/** As que a conta não paga sozinha, e manda lançar à mão. */
export const minutosPorLancar = ({
  folgasTrabalhadas,
  descansosEmFalta,
}: Pick<PessoaDaPrevia['apuracao'], 'folgasTrabalhadas' | 'descansosEmFalta'>): number =>
  somaDe([...folgasTrabalhadas, ...descansosEmFalta], ({ minutos }) => minutos)

/**
 * As horas lançadas à mão que podem ser as que o ponto, uma diária, ou o salário de uma folga que se trocou também paga: quem as
 * lança por faltar uma batida, e depois a digita, pagaria as duas.
 */
export function horasJaPagas({
  apuracao,
  extra,
  noturno,
  r,
}: Pick<PessoaDaPrevia, 'apuracao' | 'extra' | 'noturno' | 'r'>): HorasJaPagas[] {
  // De quase ninguém: a lista de milhares pergunta-o de cada um.
  if (!r.lancamentos.length) return []
  const lancadas = r.lancamentos.map(lancado => horasDosLancamentos([lancado]))
  const { folgasTrabalhadas, noitesSemBatidas, diasDeDiaria, folgasTrocadas } = apuracao
  const semHoras = folgasTrabalhadas.some(({ minutos }) => !minutos)
  return [
    ...comparar({
      deQue: 'hora extra',
      lancamentos: lancadas.map(({ extraComum, extraDomFer }) => extraComum + extraDomFer),
      total: extra.minutosComuns + extra.minutosDomingoFeriado,
      soLancadas: semHoras ? Number.POSITIVE_INFINITY : minutosPorLancar(apuracao),
      diarias: emLista(diasDeDiaria.map(diaEMes)),
      folgasTrocadas,
    }),
    ...comparar({
      deQue: 'adicional noturno',
      lancamentos: lancadas.map(um => um.noturno),
      total: noturno.minutosRelogio,
      soLancadas: noitesSemBatidas.length ? Number.POSITIVE_INFINITY : 0,
    }),
  ]
}
