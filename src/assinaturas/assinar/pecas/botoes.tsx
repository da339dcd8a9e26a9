import type { ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import { corPadrao, naCor } from './cor'

interface Props {
  children?: ReactNode
  onClick?: () => unknown
  cor?: string
  desligado?: boolean
  /** O que ele pediu ainda corre. */
  ocupado?: boolean
  tipo?: 'button' | 'submit'
}

const GRANDE = 'min-h-13 w-full px-4 text-base! font-semibold whitespace-normal'

export const BotaoPrincipal = ({ children, onClick, cor = corPadrao, desligado, ocupado, tipo = 'button' }: Props) => (
  <Botao
    type={tipo}
    disabled={desligado || ocupado}
    aria-busy={ocupado || undefined}
    onClick={onClick && (() => void onClick())}
    className={juntarClasses(GRANDE, 'hover:brightness-90')}
    style={naCor(cor)}
    icone={ocupado && <Girando />}
  >
    {children}
  </Botao>
)

export const BotaoSecundario = ({ children, onClick, desligado, ocupado }: Omit<Props, 'cor' | 'tipo'>) => (
  <Botao
    variante="secundario"
    disabled={desligado || ocupado}
    aria-busy={ocupado || undefined}
    onClick={onClick && (() => void onClick())}
    className={GRANDE}
    icone={ocupado && <Girando />}
  >
    {children}
  </Botao>
)

const Girando = () => (
  <span aria-hidden className="size-4 animate-spin rounded-full border-2 border-current border-t-transparent" />
)

/** Uma espera com o que se espera. */
export const Carregando = ({ texto }: { texto: string }) => (
  <p role="status" className="flex animate-esperar items-center justify-center gap-2 py-10 text-slate-700">
    <Girando />
    {texto}
  </p>
)
