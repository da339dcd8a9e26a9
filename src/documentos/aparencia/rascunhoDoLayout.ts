import { normalizarLayout } from '@/data/papel/desenho'
import { guardarNoAparelho, lerDoAparelho } from '@/shell/aparelho/guardados'
import { ehModo } from './copiaDeTrabalho'
import type { CopiaDeTrabalho } from './tipos'

/** O trabalho de um papel que ficou por salvar, guardado neste navegador. */
export interface RascunhoDoLayout {
  /** A chave da versão guardada de que ele partiu. */
  base: string
  em: string
  rascunho: CopiaDeTrabalho
}

const chave = (contexto: string, papel: string) => `tarvo.layout.${contexto}.${papel}`

/** `contexto` é de quem está aqui, e em que ambiente: outra pessoa no mesmo navegador não o vê. */
export function lerRascunhoDoLayout(contexto: string, papel: string): RascunhoDoLayout | null {
  try {
    const { base, em, rascunho } = JSON.parse(lerDoAparelho(chave(contexto, papel)) ?? 'null')
    if (typeof base !== 'string' || typeof em !== 'string' || !ehModo(rascunho.modo)) return null
    return { base, em, rascunho: { modo: rascunho.modo, layout: normalizarLayout(rascunho.layout) } }
  } catch {
    return null
  }
}

export const guardarRascunhoDoLayout = (contexto: string, papel: string, rascunho: RascunhoDoLayout | null): void =>
  guardarNoAparelho(chave(contexto, papel), rascunho && JSON.stringify(rascunho))
