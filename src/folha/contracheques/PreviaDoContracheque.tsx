/*
 * Shows a rendered payslip in an iframe laid out at the full width of its format and then scaled
 * down to the measured container. The format comes from the model, with portrait paper as the
 * fallback, and picks the layout width.
 */
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { EM_PAISAGEM, type ModeloDeContracheque, NO_CELULAR } from './papel/modelos'

/** Em pontos da tela, com a margem em volta da folha. */
const LARGURA_DO_FORMATO = { papel: 826, paisagem: 1156, celular: 390 }

type FormatoDaPrevia = keyof typeof LARGURA_DO_FORMATO

const FORMATOS: Record<string, FormatoDaPrevia> = { [EM_PAISAGEM]: 'paisagem', [NO_CELULAR]: 'celular' }

export const formatoDaPrevia = ({ formato }: ModeloDeContracheque): FormatoDaPrevia => FORMATOS[formato] ?? 'papel'

interface Props {
  html: string
  titulo: string
  formato: FormatoDaPrevia
  altura?: string
}

/** A página se arruma na largura do formato e encolhe inteira até caber. */
export function PreviaDoContracheque({ html, titulo, formato, altura = '62vh' }: Props) {
  const [caixa, disponivel] = useLarguraDoConteiner()
  const largura = LARGURA_DO_FORMATO[formato]
  // Never enlarges. A 413 px box with the 826 px paper gives 0.5, and the height 62vh / 0.5 =
  // 124vh shrinks back to 62vh. A width of 0 would give scale 0 and a division by zero in calc, so
  // it becomes 1.
  const escala = Math.min(1, disponivel / largura) || 1
  return (
    <div ref={caixa} className="relative overflow-hidden rounded-md bg-slate-100" style={{ height: altura }}>
      <iframe
        title={titulo}
        sandbox=""
        srcDoc={html}
        className="absolute top-0 max-w-none origin-top-left border-0"
        style={{
          left: Math.max(0, (disponivel - largura) / 2),
          width: largura,
          height: `calc(${altura} / ${escala})`,
          transform: `scale(${escala})`,
        }}
      />
    </div>
  )
}
