import { ArrowLeft } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { usePortal } from '../contexto'

interface PropsDoCabecalho {
  titulo: ReactNode
  /** A tela de cima; "" é o início. Sem isto, não há botão de voltar. */
  voltarPara?: string
  apoio?: ReactNode
  /** Onde a lista fica à vista, não há para onde voltar. */
  aoLadoDaLista?: boolean
  semFoco?: boolean
}

export function CabecalhoDaTela({ titulo, voltarPara, apoio, aoLadoDaLista, semFoco }: PropsDoCabecalho) {
  const { navegou, subir } = usePortal()
  const alvo = useRef<HTMLHeadingElement>(null)
  // Quem abriu a tela por dentro do portal ouve o nome dela; quem chegou por um link já está no alto da página.
  const anunciar = useEffectEvent(() => {
    if (navegou > 0 && !semFoco) alvo.current?.focus({ preventScroll: true })
  })
  useEffect(() => anunciar(), [])
  return (
    <header
      className={juntarClasses(
        'flex items-start gap-1',
        voltarPara !== undefined &&
          'max-lg:camada-menu max-lg:sticky max-lg:top-0 max-lg:-mx-4 max-lg:-mt-4 max-lg:border-b max-lg:border-slate-200 max-lg:bg-slate-50 max-lg:px-2 max-lg:py-1.5',
      )}
    >
      {voltarPara !== undefined && (
        <BotaoIcone
          title="Voltar"
          onClick={() => subir(voltarPara)}
          className={juntarClasses('size-11', aoLadoDaLista && 'lg:hidden')}
        >
          <ArrowLeft aria-hidden size={22} />
        </BotaoIcone>
      )}
      <div className="min-w-0 flex-1 self-center">
        <h1
          ref={alvo}
          data-titulo-da-tela
          tabIndex={-1}
          className="text-xl leading-7 font-semibold text-pretty break-words text-slate-900 outline-none"
        >
          {titulo}
        </h1>
        {apoio && <p className="text-sm text-slate-600">{apoio}</p>}
      </div>
    </header>
  )
}

interface PropsDoTitulo {
  children?: ReactNode
  contagem?: number
  id?: string
}

export const TituloDaSecao = ({ children, contagem = 0, id }: PropsDoTitulo) => (
  <h2 id={id} className="flex items-center gap-2 text-base font-semibold text-slate-900">
    {children}
    {contagem !== 0 && (
      <span className="inline-flex h-6 min-w-6 items-center justify-center rounded-full bg-marca-100 px-1.5 text-xs font-semibold text-marca-800 tabular-nums">
        {contagem}
      </span>
    )}
  </h2>
)
