/**
 * Decides whether a super admin sees the full menu or the one a client sees. The choice lives in
 * sessionStorage, and the current place in a module variable that has to be informed before the
 * view is asked for.
 */
export type EscolhaDoMenuDoSuporte = 'tudo' | 'cliente'

const CHAVE = 'tarvo.menuDoSuporte'

export function lerEscolhaDoMenuDoSuporte(): EscolhaDoMenuDoSuporte {
  try {
    return sessionStorage.getItem(CHAVE) === 'tudo' ? 'tudo' : 'cliente'
  } catch {
    // Storage access can throw, and the narrower view is the fallback.
    return 'cliente'
  }
}

export function guardarEscolhaDoMenuDoSuporte(escolha: EscolhaDoMenuDoSuporte): void {
  try {
    // 'cliente' is the default, so it is stored as the absence of the key.
    if (escolha === 'tudo') sessionStorage.setItem(CHAVE, escolha)
    else sessionStorage.removeItem(CHAVE)
  } catch (erro) {
    console.warn('[suporte] não consegui guardar a escolha do menu', erro)
  }
}

const vendoComoCliente = (
  isSuperAdmin: boolean,
  ambienteDoSuporte: string | null | undefined,
  ambienteAtual: string,
  escolha: EscolhaDoMenuDoSuporte,
): boolean => isSuperAdmin && !!ambienteDoSuporte && ambienteDoSuporte === ambienteAtual && escolha === 'cliente'

let lugar = { suporte: null as string | null, atual: '' }

/** Quem liga o ambiente atual conta aqui onde a equipe da plataforma está. No servidor ninguém conta: vê tudo. */
export function informarLugarDoSuporte(suporte: string | null, atual: string): void {
  lugar = { suporte, atual }
}

/**
 * Without a support environment the stored choice isn't even read.
 */
export const vistaCompletaDoSuporte = (isSuperAdmin: boolean): boolean =>
  isSuperAdmin &&
  !(lugar.suporte && vendoComoCliente(isSuperAdmin, lugar.suporte, lugar.atual, lerEscolhaDoMenuDoSuporte()))
