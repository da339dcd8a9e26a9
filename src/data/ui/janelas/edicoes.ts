import type { Location, NavigationType } from 'react-router'

export interface Ida {
  de: Location
  para: Location
  gesto: `${NavigationType}`
}

/** O que se perde com uma janela ou uma tela que tem mudanças por salvar. */
export interface PorSalvar {
  perdeNaIda: (ida: Ida) => boolean
  /** Diz se a pessoa quer sair assim mesmo. */
  perguntar: () => Promise<boolean>
}

const alteradas = new Map<string, PorSalvar | undefined>()
const segurarAPagina = (evento: BeforeUnloadEvent) => evento.preventDefault()

export function marcarJanelaAlterada(id: string, porSalvar?: PorSalvar): void {
  alteradas.set(id, porSalvar)
  addEventListener('beforeunload', segurarAPagina)
}

export function esquecerJanela(id: string): void {
  alteradas.delete(id)
  if (!alteradas.size) removeEventListener('beforeunload', segurarAPagina)
}

export const haJanelaAlterada = (): boolean => alteradas.size > 0

/** Com mais de uma mudança em risco, pergunta a que está por cima. */
export const oQueSePerdeNaIda = (ida: Ida): PorSalvar | undefined =>
  [...alteradas.values()].findLast(porSalvar => porSalvar?.perdeNaIda(ida))

const CAMPOS = new Set(['INPUT', 'TEXTAREA', 'SELECT'])
const TIPOS_QUE_NAO_GUARDAM = new Set(['search', 'hidden', 'button', 'submit'])

/** Digitar num campo conta; buscar, filtrar ou um valor posto pelo próprio sistema não. */
export function ehEdicaoDoUsuario(evento: { isTrusted?: boolean; target: EventTarget | null }): boolean {
  const alvo = evento.target as HTMLElement | null
  if (evento.isTrusted === false || !alvo || !CAMPOS.has(alvo.tagName)) return false
  if (alvo.tagName === 'INPUT' && TIPOS_QUE_NAO_GUARDAM.has((alvo as HTMLInputElement).type)) return false
  return !alvo.closest('[data-sem-aviso]')
}
