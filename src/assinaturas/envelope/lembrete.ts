import { quantidadeComNome } from '@/data/calendario/textos'
import type { LembreteAutomatico } from '../tipos'
import { DIAS_ENTRE_LEMBRETES, HORAS_DO_LEMBRETE, MAXIMO_DE_VEZES_POR_DIA } from './constantes'

const inteiroEntre = (valor: unknown, minimo: number, maximo: number): valor is number =>
  Number.isInteger(valor) && (valor as number) >= minimo && (valor as number) <= maximo

/** "Sem lembrete" é { 0, 0 }; o que não for um lembrete inteiro não é nenhum. */
export function lembreteNormalizado(valor: unknown): LembreteAutomatico | undefined {
  const { vezesPorDia, porDias } = (valor ?? {}) as Partial<LembreteAutomatico>
  if (vezesPorDia === 0) return { vezesPorDia: 0, porDias: 0 }
  const serve =
    inteiroEntre(vezesPorDia, 1, MAXIMO_DE_VEZES_POR_DIA) && inteiroEntre(porDias, 1, DIAS_ENTRE_LEMBRETES.maximo)
  return serve ? { vezesPorDia, porDias } : undefined
}

export const problemasDoLembrete = (lembrete: unknown, quem = 'Lembrete'): string[] =>
  lembreteNormalizado(lembrete)
    ? []
    : [`${quem}: de 0 a ${MAXIMO_DE_VEZES_POR_DIA} vezes por dia, por 1 a ${DIAS_ENTRE_LEMBRETES.maximo} dias.`]

export const descreverLembrete = ({ vezesPorDia, porDias }: LembreteAutomatico): string =>
  vezesPorDia
    ? `${quantidadeComNome(vezesPorDia, 'vez', 'vezes')} por dia, por ${quantidadeComNome(porDias, 'dia', 'dias')}`
    : 'Sem lembrete'

/** As horas em que saem os lembretes de um dia, espalhadas entre a primeira e a última hora permitidas. */
export function horasDosLembretes(vezesPorDia: number): number[] {
  const { de, ate } = HORAS_DO_LEMBRETE
  return Array.from({ length: vezesPorDia }, (_, i) => de + 1 + Math.floor((i * (ate - de)) / vezesPorDia))
}
