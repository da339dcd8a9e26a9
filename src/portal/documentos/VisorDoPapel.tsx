import { useCallback, useEffect, useRef, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'

const MENOR = 160
const MAIOR = 6_000
const SEM_MEDIDA = 600
const FOLGA = 4

/**
 * Nenhum código do papel corre; a mesma origem só serve para o medir. Ele aparece inteiro, e os gestos o atravessam: quem
 * o rola está usando o portal, e de dentro de uma moldura sem código o navegador não deixaria saber. Só um papel comprido
 * demais rola por dentro.
 */
export function VisorDoPapel({ titulo, html }: { titulo: string; html: string }) {
  const [altura, setAltura] = useState(MENOR)
  const moldura = useRef<HTMLIFrameElement>(null)
  const medir = useCallback(() => {
    const quadro = moldura.current
    const papel = quadro?.contentDocument
    if (!papel?.documentElement) return setAltura(SEM_MEDIDA)
    // Um papel nunca se diz menor do que a moldura: mede-se com ela fechada.
    quadro!.style.height = '0'
    const nova = Math.min(MAIOR, Math.max(MENOR, papel.documentElement.scrollHeight + FOLGA))
    quadro!.style.height = `${nova}px`
    setAltura(nova)
  }, [])
  // Num celular virado o texto quebra noutro ponto, e o papel fica mais comprido. A barra do navegador, que vai e vem,
  // não lhe muda a largura.
  useEffect(() => {
    let largura = innerWidth
    const aoVirar = () => {
      if (innerWidth === largura) return
      largura = innerWidth
      medir()
    }
    addEventListener('resize', aoVirar)
    return () => removeEventListener('resize', aoVirar)
  }, [medir])
  return (
    <iframe
      ref={moldura}
      title={titulo}
      sandbox="allow-same-origin"
      srcDoc={html}
      onLoad={medir}
      style={{ height: altura }}
      className={juntarClasses(
        'w-full rounded-xl border border-slate-200 bg-white',
        altura < MAIOR && 'pointer-events-none',
      )}
    />
  )
}
