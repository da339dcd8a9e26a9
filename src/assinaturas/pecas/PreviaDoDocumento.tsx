import { semScripts } from '@/data/papel/html'
import { LARGURA_DE_RENDER } from '@/data/pdf/paginas'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'

interface Props {
  html: string
  /** Em pixels. */
  altura?: number
  titulo?: string
}

const COM_A_BARRA = LARGURA_DE_RENDER + 16

/** A folha inteira, encolhida até caber, num quadro que não alcança a página nem a sessão de quem o vê. */
export function PreviaDoDocumento({ html, altura = 620, titulo = 'Prévia do documento' }: Props) {
  const [caixa, largura] = useLarguraDoConteiner()
  const escala = largura ? Math.min(1, largura / COM_A_BARRA) : 1
  return (
    <div ref={caixa} className="overflow-hidden rounded-md border border-slate-200 bg-white" style={{ height: altura }}>
      <iframe
        title={titulo}
        sandbox=""
        srcDoc={semScripts(html)}
        className="origin-top-left"
        style={{
          width: escala < 1 ? COM_A_BARRA : '100%',
          height: altura / escala,
          transform: `scale(${escala})`,
        }}
      />
    </div>
  )
}
