/*
 * Checks the settings before they are used and returns messages keyed by the field they belong to.
 */
import { type ConfigDoAtendimentoWa, minutosDoHorario } from './atendimento'

export const MAXIMO_DE_OPCOES = 10

export function errosDoAtendimento({ opcoes, expediente }: ConfigDoAtendimentoWa) {
  const semTitulo = opcoes.map(({ id, titulo }) => [`titulo:${id}`, !titulo.trim() && 'Dê um título à opção.'] as const)
  const horas = expediente.map(({ de, ate }, i) => {
    const falta = minutosDoHorario(de) === null || minutosDoHorario(ate) === null
    return [`faixa:${i}`, falta && 'Diga a que horas abre e a que horas fecha.'] as const
  })
  // Keys look like 'titulo:rh' and 'faixa:0', the band by its position. `false` means no error, so
  // the object has keys even when everything is right.
  return {
    ...Object.fromEntries([...semTitulo, ...horas]),
    opcoes: opcoes.length > MAXIMO_DE_OPCOES && `O menu tem no máximo ${MAXIMO_DE_OPCOES} opções.`,
  } as Record<string, string | false>
}
