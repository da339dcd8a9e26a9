import { semImpressaoAutomatica } from '@/data/papel/html'

interface Props {
  html: string
  /** Em pixels. */
  altura?: number
  titulo?: string
}

/** O papel corre sozinho no quadro, sem alcançar a página nem a sessão de quem o vê. */
export const PreviaDoDocumento = ({ html, altura = 620, titulo = 'Prévia do documento' }: Props) => (
  <iframe
    title={titulo}
    sandbox="allow-scripts"
    srcDoc={semImpressaoAutomatica(html)}
    className="w-full rounded-md border border-slate-200 bg-white"
    style={{ height: altura }}
  />
)
