import { camposDigitados } from '../sessao/trabalhoEmAndamento'

export interface TextoResgatado {
  rotulo: string
  valor: string
}

interface TextoNaTela extends TextoResgatado {
  campo: Element
}

const CHAVE = 'tarvo:erros:textos'
const VALIDADE_MS = 5 * 60_000
const SEM_TEXTO = new Set(['password', 'checkbox', 'radio', 'file', 'range', 'color'])

const rotuloDo = (campo: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement): string =>
  (campo.labels?.[0]?.textContent || campo.getAttribute('aria-label') || campo.getAttribute('placeholder') || '').trim()

/** O que está escrito agora, para achar depois o que sumiu com a tela. */
export const fotografarTextos = (): TextoNaTela[] =>
  camposDigitados()
    .filter(campo => !SEM_TEXTO.has(campo.type))
    .map(campo => ({
      campo,
      rotulo: rotuloDo(campo),
      valor: campo instanceof HTMLSelectElement ? (campo.selectedOptions[0]?.text ?? '') : campo.value,
    }))

export const textosPerdidos = (fotografados: readonly TextoNaTela[]): TextoResgatado[] =>
  fotografados.filter(({ campo }) => !campo.isConnected).map(({ rotulo, valor }) => ({ rotulo, valor }))

export function guardarParaDepoisDaRecarga(textos: readonly TextoResgatado[]): void {
  if (textos.length === 0) return
  try {
    sessionStorage.setItem(CHAVE, JSON.stringify({ em: Date.now(), textos }))
  } catch {
    // Sem armazenamento, o texto fica só até a recarga.
  }
}

export function tomarDaRecarga(): TextoResgatado[] {
  try {
    const guardado = sessionStorage.getItem(CHAVE)
    if (!guardado) return []
    sessionStorage.removeItem(CHAVE)
    const { em, textos } = JSON.parse(guardado) as { em: number; textos: TextoResgatado[] }
    return Date.now() - em < VALIDADE_MS ? textos : []
  } catch {
    return []
  }
}
