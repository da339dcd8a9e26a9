import { useEffect, useRef } from 'react'
import { juntarClasses } from '../texto/basico'
import { useLarguraDoConteiner } from '../ui/graficos/useLarguraDoConteiner'
import { prepararPapel } from './ajuste'
import { semScripts } from './html'
import { caberNaLargura } from './previa'

interface Props {
  html: string
  titulo: string
  /** Da caixa, que tem a sua altura. */
  className: string
  /** Com o papel montado, ainda por ajustar. */
  aoCarregar?: (janela: Window) => void
}

/** O papel à vista numa tela, que o ajusta: a política do site não deixa rodar o que ele traz escrito. */
export function QuadroDoPapel({ html, titulo, className, aoCarregar }: Props) {
  const quadro = useRef<HTMLIFrameElement>(null)
  const [caixa, largura] = useLarguraDoConteiner()
  useEffect(() => {
    if (largura && quadro.current) caberNaLargura(quadro.current)
  }, [largura])

  async function ajustar(carregado: HTMLIFrameElement) {
    const janela = carregado.contentWindow
    if (!janela) return
    aoCarregar?.(janela)
    await prepararPapel(janela.document)
    caberNaLargura(carregado)
  }

  return (
    <div ref={caixa} className={juntarClasses('overflow-hidden', className)}>
      <iframe
        ref={quadro}
        title={titulo}
        sandbox="allow-same-origin"
        srcDoc={semScripts(html)}
        onLoad={({ currentTarget }) => void ajustar(currentTarget)}
        className="block size-full border-0"
      />
    </div>
  )
}
