import { camposDigitados } from '@/data/trabalho/trabalhoEmAndamento'
import { lerAtorAtual } from '@/sessao/atual'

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

const semOCampo = ({ rotulo, valor }: TextoNaTela): TextoResgatado => ({ rotulo, valor })

export const textosPerdidos = (fotografados: readonly TextoNaTela[]): TextoResgatado[] =>
  fotografados.filter(({ campo }) => !campo.isConnected).map(semOCampo)

interface Guardados {
  /** Outra pessoa que entre nesta aba não vê o texto desta. */
  dono: string
  em: number
  textos: TextoResgatado[]
}

const donoDeAgora = () => lerAtorAtual()?.uid ?? ''

/** Para a próxima tela que abrir nesta aba, depois de recarregar ou de ir para outro lugar. */
export function guardarTextos(textos: readonly TextoResgatado[]): void {
  if (textos.length === 0) return
  try {
    sessionStorage.setItem(CHAVE, JSON.stringify({ dono: donoDeAgora(), em: Date.now(), textos }))
  } catch {
    // Sem armazenamento, o texto fica só até a recarga.
  }
}

/** Uma recarga também leva o que ainda está na tela, à volta da parte que falhou. */
export const guardarAntesDeRecarregar = (perdidos: readonly TextoResgatado[]): void =>
  guardarTextos([...perdidos, ...fotografarTextos().map(semOCampo)])

export function tomarTextos(): TextoResgatado[] {
  try {
    const guardados: Guardados | null = JSON.parse(sessionStorage.getItem(CHAVE) ?? 'null')
    const dono = donoDeAgora()
    // Logo depois de recarregar ainda não se sabe quem é: o texto espera.
    if (!guardados || (!dono && guardados.dono)) return []
    sessionStorage.removeItem(CHAVE)
    return guardados.dono === dono && Date.now() - guardados.em < VALIDADE_MS ? guardados.textos : []
  } catch {
    return []
  }
}
