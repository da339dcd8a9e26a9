import { useLayoutEffect, useRef, useState } from 'react'
import { comValoresInteiros } from '@/data/ui/textoDoNo'

const LINHAS_INTEIRAS = 3

/** Até três linhas, inteiro. Mais comprido do que isso, duas delas e como ler o resto: o miúdo não cresce mais do que o que explica. */
export function RodapeDoCartao({ texto }: { texto: string }) {
  const frase = useRef<HTMLParagraphElement>(null)
  const [comprido, setComprido] = useState(false)
  const [aberto, setAberto] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: outro texto, cortado nas mesmas duas linhas, não muda o tamanho da caixa.
  useLayoutEffect(() => {
    const caixa = frase.current!
    const medir = () =>
      setComprido(caixa.scrollHeight > (LINHAS_INTEIRAS + 0.5) * Number.parseFloat(getComputedStyle(caixa).lineHeight))
    medir()
    const vigia = new ResizeObserver(medir)
    vigia.observe(caixa)
    return () => vigia.disconnect()
  }, [texto])
  return (
    <footer className="border-t border-slate-200/70 px-4 py-2 text-xs text-slate-600">
      <p ref={frase} className={comprido && !aberto ? 'line-clamp-2' : undefined}>
        {comValoresInteiros(texto)}
      </p>
      {comprido && (
        <button
          type="button"
          aria-expanded={aberto}
          onClick={() => setAberto(!aberto)}
          // Aperta-se como qualquer outro, e ocupa só a terceira linha.
          className="alvo-baixo relative -my-2 flex items-center font-medium text-marca-700 hover:underline max-sm:-my-3.5 pointer-coarse:-my-3.5"
        >
          {aberto ? 'mostrar menos' : 'ver mais'}
        </button>
      )}
    </footer>
  )
}
