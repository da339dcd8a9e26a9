import { type Dia, diasDoMes, ehDiaIso, ehMes, type Mes, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'

export interface AvosDoMes {
  /** Trigésimos do mês em que a pessoa tinha vínculo. */
  avos: number
  motivo: string | null
  parcial: boolean
}

export const AVOS_DO_MES = 30
export const TODOS_OS_AVOS: readonly number[] = Array.from({ length: AVOS_DO_MES }, (_, i) => i + 1)

/** Multiplica antes de dividir: em ponto flutuante, 11/30 de 11,25 daria 4,12. */
export const emAvos = (centavos: number, avos: number): number => Math.round((centavos * avos) / AVOS_DO_MES)

/** O dia 31 é o trigésimo avo. */
export const avoDoDia = (dia: Dia): number => Math.min(AVOS_DO_MES, Number(dia.slice(8)))

/** Quem sai no último dia de fevereiro fez o mês inteiro. */
export const avosQueFaltamAFevereiro = (saida: Dia): number =>
  saida === ultimoDiaDoMes(saida.slice(0, 7)) ? AVOS_DO_MES - avoDoDia(saida) : 0

/**
 * O dia que diz o que vale no avo: o que muda no dia 31 já é do trigésimo, e em fevereiro os que sobram seguem o último dia. O que
 * mudou depois da saída não conta.
 */
export function diaDoAvo(competencia: Mes, avo: number, saida: Dia | null): Dia {
  const dia = (avo < AVOS_DO_MES && diasDoMes(competencia)[avo - 1]) || ultimoDiaDoMes(competencia)
  return saida?.startsWith(competencia) && saida < dia ? saida : dia
}

/** Os avos do mês, encurtado pela admissão e pela saída que caem nele. */
export function avosDoVinculo(competencia: Mes, admissao?: Dia | null, desligamento?: Dia | null): number[] {
  const primeiro = ehDiaIso(admissao) && admissao.startsWith(competencia) ? avoDoDia(admissao) : 1
  const ultimo = ehDiaIso(desligamento) && desligamento.startsWith(competencia) ? avoDoDia(desligamento) : AVOS_DO_MES
  return TODOS_OS_AVOS.slice(primeiro - 1, ultimo)
}

/** Os avos do mês em que o período cai. */
export const avosNoPeriodo = (competencia: Mes, { de, ate }: Periodo): number[] =>
  TODOS_OS_AVOS.filter(avo => {
    const dia = diasDoMes(competencia)[avo - 1] ?? ultimoDiaDoMes(competencia)
    return de <= dia && dia <= ate
  })

export function avosDoMes(competencia: Mes, admissao?: Dia | null, desligamento?: Dia | null): AvosDoMes {
  if (!ehMes(competencia)) return { avos: 0, motivo: null, parcial: true }
  const entrou = ehDiaIso(admissao) ? admissao : null
  const saiu = ehDiaIso(desligamento) ? desligamento : null
  if (entrou && entrou.slice(0, 7) > competencia)
    return { avos: 0, motivo: 'ainda não estava contratado nesta competência', parcial: true }
  if (saiu && saiu.slice(0, 7) < competencia)
    return { avos: 0, motivo: 'já estava desligado nesta competência', parcial: true }
  const entrouNoMes = entrou?.startsWith(competencia) ? entrou : null
  const saiuNoMes = saiu?.startsWith(competencia) ? saiu : null
  const avos = avosDoVinculo(competencia, entrou, saiu).length
  const notas = [
    entrouNoMes && `admitido dia ${entrouNoMes.slice(8)}`,
    saiuNoMes && `desligado dia ${saiuNoMes.slice(8)}`,
  ].filter(Boolean)
  return {
    avos,
    motivo: notas.length ? `${notas.join(' e ')} — ${avos}/30 avos` : null,
    parcial: avos < AVOS_DO_MES,
  }
}
