import { esquecerSemResposta } from '@nuvem/cliente/semResposta'
import type { Location, NavigationType } from 'react-router'

export interface Ida {
  de: Location
  para: Location
  gesto: `${NavigationType}`
}

/** O que se perde com uma janela ou uma tela que tem mudanças por salvar. */
export interface PorSalvar {
  /** Sem isto, há: está marcada. */
  haOQuePerder?: () => boolean
  perdeNaIda: (ida: Ida) => boolean
  /** Diz se a pessoa quer sair assim mesmo. */
  perguntar: () => Promise<boolean>
}

const alteradas = new Map<string, PorSalvar | undefined>()

const perde = (porSalvar?: PorSalvar) => porSalvar?.haOQuePerder?.() ?? true

const segurarAPagina = (evento: BeforeUnloadEvent) => {
  if (haJanelaAlterada()) evento.preventDefault()
}

export function marcarJanelaAlterada(id: string, porSalvar?: PorSalvar): void {
  alteradas.set(id, porSalvar)
  addEventListener('beforeunload', segurarAPagina)
}

export function esquecerJanela(id: string): void {
  alteradas.delete(id)
  if (!alteradas.size) removeEventListener('beforeunload', segurarAPagina)
}

export const haJanelaAlterada = (): boolean => [...alteradas.values()].some(perde)

/** Com mais de uma mudança em risco, pergunta a que está por cima. */
export const oQueSePerdeNaIda = (ida: Ida): PorSalvar | undefined =>
  [...alteradas.values()].findLast(porSalvar => porSalvar?.perdeNaIda(ida) && perde(porSalvar))

const CAMPOS = new Set(['INPUT', 'TEXTAREA', 'SELECT'])
const TIPOS_QUE_NAO_GUARDAM = new Set(['search', 'hidden', 'button', 'submit'])

/** Digitar num campo conta; buscar, filtrar ou um valor posto pelo próprio sistema não. */
export function ehEdicaoDoUsuario(evento: { isTrusted?: boolean; target: EventTarget | null }): boolean {
  const alvo = evento.target as HTMLElement | null
  if (evento.isTrusted === false || !alvo || !CAMPOS.has(alvo.tagName)) return false
  if (alvo.tagName === 'INPUT' && TIPOS_QUE_NAO_GUARDAM.has((alvo as HTMLInputElement).type)) return false
  return !alvo.closest('[data-sem-aviso]')
}

let gravacoes = 0

/** Algo que a pessoa mandou fazer deu certo. `useGravacao` e os avisos já o contam; quem não os usa, conta-o. */
export function contarGravacao(): void {
  gravacoes++
  esquecerSemResposta()
}

let largadas = 0

/** A pessoa fechou uma janela sem esperar a gravação que ela pediu. */
export const largarEspera = (): void => void largadas++
export const esperasLargadas = (): number => largadas

type Campo = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const guardaAlgo = (campo: Campo) =>
  campo.isConnected && ('checked' in campo && /^(checkbox|radio)$/.test(campo.type) ? campo.checked : !!campo.value)

/** O que se digitou numa janela. Depois de uma gravação, o campo que o formulário limpou ou levou embora já não conta. */
export class CamposDigitados {
  private readonly campos = new Map<Campo, number>()

  anotar(campo: EventTarget): void {
    this.campos.set(campo as Campo, gravacoes)
  }

  esquecer(): void {
    this.campos.clear()
  }

  restam(): boolean {
    return [...this.campos].some(([campo, aoDigitar]) => aoDigitar === gravacoes || guardaAlgo(campo))
  }
}
