/*
 * Works out which fields of a stored ficha are still open and turns what a person typed into a
 * partial update. Nothing here touches storage: the functions return a value or a `problema` text
 * and leave their inputs as they were. fichaCompletada does not check whether a field was already
 * filled, so a caller that may only fill blanks has to pass the answers through soOQueFalta first.
 */
import type { Prestador, RespostaExtra } from '@/cadastro/prestador'
import { ehDiaIso } from '@/data/calendario/dias'
import { emailValido } from '@/data/texto/email'
import { camposEmFalta, camposExtrasPara, problemaDosExtras, semResposta } from '../ajustes/cadastroExigido'
import type { EventosConfig } from '../tipos'

/** Os campos que a pessoa completa sozinha numa página aberta por link. */
export const CAMPOS_DIGITADOS = [
  'dataNascimento',
  'endereco',
  'email',
  'cnvNumero',
  'cnvValidade',
  'reciclagemValidade',
] as ('dataNascimento' | 'endereco' | 'email' | 'cnvNumero' | 'cnvValidade' | 'reciclagemValidade')[]
export type CampoDigitado = (typeof CAMPOS_DIGITADOS)[number]
export type Digitados = Partial<Record<CampoDigitado, string>>

const DATAS: readonly CampoDigitado[] = ['dataNascimento', 'cnvValidade', 'reciclagemValidade']

interface Respostas {
  digitados: Digitados
  extras: Record<string, RespostaExtra>
}

/** Da ficha, só o que ainda está por preencher: o convite completa um cadastro, e não o corrige. */
export const soOQueFalta = (ficha: Prestador, { digitados, extras }: Respostas): Respostas => ({
  digitados: Object.fromEntries(
    Object.entries(digitados).filter(([campo]) => {
      const guardado = ficha[campo as CampoDigitado]
      // A stored date counts as missing unless ehDiaIso accepts it, so an unusable one can be
      // filled in again. The other fields are missing when absent or only spaces: a stored '  '
      // stays open, while a stored 'Rua A, 1' makes the new endereco drop out.
      return DATAS.includes(campo as CampoDigitado) ? !ehDiaIso(guardado) : !guardado?.trim()
    }),
  ),
  extras: Object.fromEntries(Object.entries(extras).filter(([id]) => semResposta(ficha.camposExtras?.[id]))),
})

/** O que muda na ficha com o que a pessoa preencheu; um campo em branco não apaga o que já estava guardado. */
export function fichaCompletada(
  ficha: Prestador,
  { digitados, extras }: Respostas,
  config: EventosConfig,
): { mudanca: Partial<Prestador> } | { problema: string } {
  // An id that camposExtrasPara does not return for these funcoes is dropped without an error, so
  // it is neither checked nor written.
  const campos = camposExtrasPara(config, ficha.funcoes).filter(({ id }) => extras[id] !== undefined)
  const problema = problemaDosExtras(
    campos.map(campo => ({ ...campo, obrigatorio: false })),
    extras,
  )
  if (problema) return { problema }
  const preenchidos = CAMPOS_DIGITADOS.flatMap(campo => {
    const valor = digitados[campo]?.trim() ?? ''
    // An empty or unchanged value yields no pair, so it is neither validated nor written: with
    // 'Rua A, 1' stored, ' Rua A, 1 ' trims to the same text and disappears.
    return valor && valor !== ficha[campo] ? [[campo, valor] as const] : []
  })
  if (preenchidos.some(([campo, valor]) => DATAS.includes(campo) && !ehDiaIso(valor)))
    return { problema: 'Uma das datas não existe. Confira.' }
  if (preenchidos.some(([campo, valor]) => campo === 'email' && !emailValido(valor)))
    return { problema: 'Confira o seu e-mail.' }
  const respondidos = Object.fromEntries(campos.map(({ id }) => [id, extras[id]!]))
  // camposExtras goes out as the whole map, with the old answers first so that the new ones win.
  // When no extra was answered, campos.length is 0, and spreading 0 adds no key.
  return {
    mudanca: {
      ...Object.fromEntries(preenchidos),
      ...(campos.length && { camposExtras: { ...ficha.camposExtras, ...respondidos } }),
    },
  }
}

export interface ItemQueFalta {
  id: string
  porLei: boolean
}

export const itensQueFaltam = (ficha: Prestador, config: EventosConfig): ItemQueFalta[] =>
  camposEmFalta(ficha, config).map(({ id, porLei }) => ({ id, porLei }))
