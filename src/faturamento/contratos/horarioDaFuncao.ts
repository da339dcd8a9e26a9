import type { LinhaPrevista } from '@/escalas/tipos'

type Linha = Partial<Pick<LinhaPrevista, 'escala' | 'horaInicio' | 'horaFim' | 'horario'>>

function faixaDeHoras({ horaInicio = '', horaFim = '' }: Linha): string {
  const inicio = horaInicio.trim()
  const fim = horaFim.trim()
  if (inicio && fim) return `${inicio} às ${fim}`
  return inicio ? `a partir das ${inicio}` : fim && `até as ${fim}`
}

export const horarioComposto = (linha: Linha): string =>
  [linha.escala?.trim(), faixaDeHoras(linha)].filter(Boolean).join(', ')

/** O texto digitado à mão só vale enquanto escala e horas estão em branco. */
export const horarioDaFuncao = (linha: Linha): string => horarioComposto(linha) || (linha.horario?.trim() ?? '')

/** A proposta aceita escreve o mesmo com outras palavras. */
const comoNoContrato = (horario: string): string =>
  horario
    .replace(' · ', ', ')
    .replace('a partir de ', 'a partir das ')
    .replace(/até (?!as )/, 'até as ')

/** O guardado diz algo que a escala e as horas não dizem. */
export const temHorarioAntigo = (linha: Linha): boolean =>
  !['', horarioComposto(linha), faixaDeHoras(linha)].includes(comoNoContrato(linha.horario?.trim() ?? ''))
