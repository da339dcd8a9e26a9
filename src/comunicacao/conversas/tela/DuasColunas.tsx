import { isValidElement, type ReactNode, useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'

const FOLGA_EMBAIXO = 20
const MENOR_ALTURA = 360

function rolagemDe(caixa: HTMLElement): HTMLElement {
  for (let acima = caixa.parentElement; acima; acima = acima.parentElement)
    if (/auto|scroll/.test(getComputedStyle(acima).overflowY)) return acima
  return document.documentElement
}

/** Até o pé da tela, seja qual for a altura do que está em cima: só a lista e as mensagens rolam. */
function useAlturaAteOFim() {
  const caixa = useRef<HTMLDivElement>(null)
  const [altura, setAltura] = useState(MENOR_ALTURA)
  const medir = useCallback(() => {
    if (!caixa.current) return
    const rolagem = rolagemDe(caixa.current)
    const acima = caixa.current.getBoundingClientRect().top - rolagem.getBoundingClientRect().top + rolagem.scrollTop
    setAltura(Math.max(MENOR_ALTURA, rolagem.clientHeight - acima - FOLGA_EMBAIXO))
  }, [])
  // O que aparece acima da caixa a empurra: mede-se a cada desenho.
  useLayoutEffect(medir)
  useEffect(() => {
    addEventListener('resize', medir)
    return () => removeEventListener('resize', medir)
  }, [medir])
  return { caixa, altura }
}

/**
 * Quem escolhe uma conversa pelo teclado é levado ao nome dela: da lista, só chegaria à resposta depois de todas as outras. No
 * celular a lista desaparece, e com ela o foco.
 */
function useFocoNaConversa(conversa: ReactNode) {
  const coluna = useRef<HTMLDivElement>(null)
  const qual = isValidElement(conversa) ? conversa.key : null
  useLayoutEffect(() => {
    const linha = document.activeElement
    if (!qual || !linha?.matches('[aria-current="true"]')) return
    if (linha.getClientRects().length && !linha.matches(':focus-visible')) return
    const nome = coluna.current?.querySelector('h3')
    if (!nome) return
    nome.tabIndex = -1
    nome.focus({ preventScroll: true })
  }, [qual])
  return coluna
}

interface Props {
  /** Nula para quem só tem uma conversa. */
  lista: ReactNode
  /** No celular, toma o lugar da lista. Cada uma tem a sua `key`, e o nome dela num `h3`. */
  conversa: ReactNode
  aberta: boolean
}

/** A lista à esquerda e a conversa à direita, cada uma com a sua rolagem. */
export function DuasColunas({ lista, conversa, aberta }: Props) {
  const { caixa, altura } = useAlturaAteOFim()
  const coluna = useFocoNaConversa(conversa)
  return (
    <div
      ref={caixa}
      style={{ height: altura }}
      className="flex shrink-0 overflow-hidden rounded-lg border border-slate-200 bg-white"
    >
      {lista && (
        <div
          className={juntarClasses(
            'flex w-full min-w-0 flex-col border-slate-200 lg:w-96 lg:shrink-0 lg:border-r',
            aberta && 'max-lg:hidden',
          )}
        >
          {lista}
        </div>
      )}
      <div
        ref={coluna}
        className={juntarClasses('flex min-w-0 flex-1 flex-col [&_h3]:outline-none', !aberta && 'max-lg:hidden')}
      >
        {conversa}
      </div>
    </div>
  )
}
