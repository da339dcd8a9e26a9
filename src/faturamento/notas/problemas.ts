/*
 * Builds the problems reported about a nota, at two levels, and drops the conditions that did not
 * hold (false or null). When no screen is given and the fix mentions "Configuração fiscal", tela
 * becomes configuracao-fiscal.
 */
import type { ProblemaDaNota } from './tipos'

const telaCitada = (texto: string) => (texto.includes('Configuração fiscal') ? 'configuracao-fiscal' : undefined)

const doNivel =
  (nivel: ProblemaDaNota['nivel']) =>
  (texto: string, comoCorrigir: string, tela: string | undefined = telaCitada(comoCorrigir)): ProblemaDaNota => ({
    nivel,
    texto,
    comoCorrigir,
    ...(tela && { tela }),
  })

export const bloqueio = doNivel('bloqueia')
export const aviso = doNivel('aviso')

export const osQueHa = (...problemas: (ProblemaDaNota | false | null)[]): ProblemaDaNota[] =>
  problemas.filter(problema => !!problema)

export const bloqueia = ({ nivel }: ProblemaDaNota): boolean => nivel === 'bloqueia'
