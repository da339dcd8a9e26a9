const alteradas = new Set<string>()

export const marcarJanelaAlterada = (id: string): void => void alteradas.add(id)
export const esquecerJanela = (id: string): void => void alteradas.delete(id)
export const haJanelaAlterada = (): boolean => alteradas.size > 0

const CAMPOS = new Set(['INPUT', 'TEXTAREA', 'SELECT'])
const TIPOS_QUE_NAO_GUARDAM = new Set(['search', 'hidden', 'button', 'submit'])

/** Digitar num campo conta; buscar, filtrar ou um valor posto pelo próprio sistema não. */
export function ehEdicaoDoUsuario(evento: { isTrusted?: boolean; target: EventTarget | null }): boolean {
  const alvo = evento.target as HTMLElement | null
  if (evento.isTrusted === false || !alvo || !CAMPOS.has(alvo.tagName)) return false
  if (alvo.tagName === 'INPUT' && TIPOS_QUE_NAO_GUARDAM.has((alvo as HTMLInputElement).type)) return false
  return !alvo.closest('[data-sem-aviso]')
}
