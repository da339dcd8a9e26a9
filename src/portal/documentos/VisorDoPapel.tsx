import { useRef, useState } from 'react'
import { EVENTO_DE_ATIVIDADE_DO_PORTAL } from '../moldura/inatividade'

const MENOR = 160
const MAIOR = 6_000
const SEM_MEDIDA = 600
const FOLGA = 4
const GESTOS = ['pointerdown', 'touchmove', 'wheel', 'scroll']

const avisarAtividade = () => dispatchEvent(new Event(EVENTO_DE_ATIVIDADE_DO_PORTAL))

/** Nenhum código do papel corre; a mesma origem só serve para o medir. */
export function VisorDoPapel({ titulo, html }: { titulo: string; html: string }) {
  const [altura, setAltura] = useState(MENOR)
  const moldura = useRef<HTMLIFrameElement>(null)
  const medir = () => {
    const papel = moldura.current?.contentDocument
    if (!papel?.documentElement) return setAltura(SEM_MEDIDA)
    setAltura(Math.min(MAIOR, Math.max(MENOR, papel.documentElement.scrollHeight + FOLGA)))
    for (const gesto of GESTOS) papel.addEventListener(gesto, avisarAtividade, { passive: true, capture: true })
  }
  return (
    <iframe
      ref={moldura}
      title={titulo}
      sandbox="allow-same-origin"
      srcDoc={html}
      onLoad={medir}
      style={{ height: altura }}
      className="w-full rounded-xl border border-slate-200 bg-white"
    />
  )
}
