import { useLayoutEffect, useRef, useState } from 'react'
import { prepararPapel } from '@/data/papel/ajuste'
import { semScripts } from '@/data/papel/html'
import { juntarClasses } from '@/data/texto/basico'

/** Uma folha A4, em pontos da tela. */
const LARGURA = 794
const ALTURA_INICIAL = 1120
const ALTURA = { minima: 600, maxima: 12_000 }

interface Props {
  html: string
  titulo: string
  className?: string
}

/** O papel inteiro, na largura do painel: encolhe, nunca cresce, e não tem rolagem por dentro. */
export function PreviaDoPapel({ html, titulo, className }: Props) {
  const painel = useRef<HTMLDivElement>(null)
  const [escala, setEscala] = useState(1)
  const [altura, setAltura] = useState(ALTURA_INICIAL)

  useLayoutEffect(() => {
    const medir = () => setEscala(Math.min(1, (painel.current?.clientWidth || LARGURA) / LARGURA))
    const vigia = new ResizeObserver(medir)
    vigia.observe(painel.current!)
    medir()
    return () => vigia.disconnect()
  }, [])

  async function aoCarregar(quadro: HTMLIFrameElement) {
    const documento = quadro.contentDocument
    if (!documento?.body) return
    await prepararPapel(documento)
    if (quadro.contentDocument !== documento) return
    // O corpo, e não a página: esta nunca é mais baixa que o quadro.
    const conteudo = documento.body.scrollHeight
    setAltura(Math.min(ALTURA.maxima, Math.max(ALTURA.minima, conteudo)))
  }

  return (
    <div
      ref={painel}
      className={juntarClasses('relative overflow-hidden rounded-lg border border-slate-200 bg-slate-100', className)}
      style={{ height: altura * escala }}
    >
      <iframe
        title={titulo}
        tabIndex={-1}
        // Sem `allow-scripts`: o papel se mostra, e não corre nada.
        sandbox="allow-same-origin"
        srcDoc={semScripts(html)}
        onLoad={({ currentTarget }) => void aoCarregar(currentTarget)}
        className="absolute top-0 left-0 origin-top-left border-0"
        style={{ width: LARGURA, height: altura, transform: `scale(${escala})` }}
      />
    </div>
  )
}
