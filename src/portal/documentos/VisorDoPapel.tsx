import { useRef, useState } from 'react'

const MENOR = 160
const MAIOR = 6_000
const SEM_MEDIDA = 600
const FOLGA = 4

/**
 * Nenhum código do papel corre; a mesma origem só serve para o medir. Ele aparece inteiro, e os gestos o atravessam: quem
 * o rola está usando o portal, e de dentro de uma moldura sem código o navegador não deixaria saber.
 */
export function VisorDoPapel({ titulo, html }: { titulo: string; html: string }) {
  const [altura, setAltura] = useState(MENOR)
  const moldura = useRef<HTMLIFrameElement>(null)
  const medir = () => {
    const papel = moldura.current?.contentDocument
    if (!papel?.documentElement) return setAltura(SEM_MEDIDA)
    setAltura(Math.min(MAIOR, Math.max(MENOR, papel.documentElement.scrollHeight + FOLGA)))
  }
  return (
    <iframe
      ref={moldura}
      title={titulo}
      sandbox="allow-same-origin"
      srcDoc={html}
      onLoad={medir}
      style={{ height: altura }}
      className="pointer-events-none w-full rounded-xl border border-slate-200 bg-white"
    />
  )
}
