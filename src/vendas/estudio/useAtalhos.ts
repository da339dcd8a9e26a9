import { type RefObject, useEffect, useEffectEvent } from 'react'
import { SETAS } from '@/data/ui/setas'

const DE_ESCREVER = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])'
export const seEscreveEm = (alvo: Element | null): boolean => !!alvo?.closest(DE_ESCREVER)

const PASSAM: Readonly<Record<string, 1 | -1>> = { PageDown: 1, PageUp: -1 }
const PASSAM_SEM_SELECAO: Readonly<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowUp: -1 }

export interface AcoesDoTeclado {
  temSelecao: boolean
  temCopiados: boolean
  /** Só se passa de slide. */
  soLe: boolean
  desfazer: () => void
  refazer: () => void
  salvar: () => void
  duplicar: () => void
  copiar: () => void
  colar: () => void
  apagar: () => void
  largar: () => void
  /** Quantos slides adiante, ou atrás. */
  passar: (quantos: 1 | -1) => void
  andar: (dx: number, dy: number) => void
  porTexto: () => void
}

/** O que a tecla faz; nada, se não é do estúdio. */
function acaoDaTecla(evento: KeyboardEvent, acoes: AcoesDoTeclado): (() => void) | undefined {
  const { temSelecao, temCopiados, soLe } = acoes
  const tecla = evento.key.length === 1 ? evento.key.toLowerCase() : evento.key
  const comCtrl = evento.ctrlKey || evento.metaKey
  const passa = !comCtrl && (PASSAM[tecla] ?? (temSelecao ? undefined : PASSAM_SEM_SELECAO[tecla]))
  if (passa) return () => acoes.passar(passa)
  if (soLe) return undefined
  if (comCtrl) {
    if (tecla === 'z') return evento.shiftKey ? acoes.refazer : acoes.desfazer
    if (tecla === 'y') return acoes.refazer
    if (tecla === 's') return acoes.salvar
    if (tecla === 'd') return acoes.duplicar
    if (tecla === 'c' && temSelecao) return acoes.copiar
    return tecla === 'v' && temCopiados ? acoes.colar : undefined
  }
  if (tecla === 'Escape') return acoes.largar
  if (tecla === 't' && !evento.altKey) return acoes.porTexto
  if (!temSelecao) return undefined
  if (tecla === 'Delete' || tecla === 'Backspace') return acoes.apagar
  const [dx, dy] = SETAS[tecla] ?? []
  const passo = evento.shiftKey ? 10 : 1
  return dx === undefined ? undefined : () => acoes.andar(dx * passo, dy! * passo)
}

/** O teclado do estúdio, enquanto não se escreve num campo nem há uma pergunta por cima dele. */
export function useAtalhos(estudio: RefObject<HTMLElement | null>, acoes: AcoesDoTeclado): void {
  const aoTeclar = useEffectEvent((evento: KeyboardEvent) => {
    const alvo = evento.target
    // Uma fila de opções já andou com a seta.
    if (evento.defaultPrevented || !(alvo instanceof Element) || seEscreveEm(alvo)) return
    if (alvo !== document.body && !estudio.current?.contains(alvo)) return
    const agir = acaoDaTecla(evento, acoes)
    if (!agir) return
    // Copiar também copia no navegador, e Esc é de quem mais o ouvir.
    if (agir !== acoes.copiar && agir !== acoes.largar) evento.preventDefault()
    agir()
  })
  useEffect(() => {
    const ouvir = (evento: KeyboardEvent) => aoTeclar(evento)
    window.addEventListener('keydown', ouvir)
    return () => window.removeEventListener('keydown', ouvir)
  }, [])
}
