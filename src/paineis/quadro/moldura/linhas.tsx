import { CircleCheck } from 'lucide-react'
import type { ReactNode } from 'react'
import { Link } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { ehAlerta, type TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { corpoQueCabe } from '@/data/ui/graficos/medidas'
import { comValoresInteiros } from '@/data/ui/textoDoNo'
import { usePainel } from '../chao/usePainel'

const PONTO_DO_TOM: Readonly<Record<TomDoGrafico, string>> = {
  neutro: 'bg-slate-300',
  bom: 'bg-emerald-500',
  atencao: 'bg-amber-500',
  ruim: 'bg-red-500',
}

const useNaTv = () => usePainel().modo === 'tv'

interface PropsDaLinha {
  tom?: TomDoGrafico
  /** Onde se resolve o que a linha diz. Só na tela: na televisão ninguém clica. */
  para?: string
  children: ReactNode
}

export function LinhaDoCartao({ tom = 'neutro', para, children }: PropsDaLinha) {
  const naTv = useNaTv()
  const texto = comValoresInteiros(children)
  const cor = naTv ? { backgroundColor: `var(--tv-${tom === 'neutro' ? 'texto3' : tom})` } : undefined
  return (
    <div className={juntarClasses('flex min-w-0 items-baseline', naTv ? 'gap-3' : 'gap-2')}>
      <span
        aria-hidden
        className={juntarClasses('shrink-0 rounded-full', naTv ? 'size-2.5' : `size-2 ${PONTO_DO_TOM[tom]}`)}
        style={cor}
      />
      <div className="min-w-0 flex-1 wrap-break-word">
        {para && !naTv ? (
          <Link to={para} className="underline-offset-2 hover:underline [&>b:first-child]:text-marca-700">
            {texto}
          </Link>
        ) : (
          texto
        )}
      </div>
    </div>
  )
}

interface PropsDoNumero {
  valor: string | number
  tom?: TomDoGrafico
  /** O que se diz dele. */
  children?: ReactNode
}

/** A resposta que se veio buscar, à vista antes de tudo. Só na tela: na televisão é um `CartaoDeIndicador`. */
export const NumeroDoCartao = ({ valor, tom = 'neutro', children }: PropsDoNumero) => (
  <div className="@container relative flex min-w-0 items-baseline gap-2">
    <span aria-hidden className={`size-2 shrink-0 -translate-y-1 rounded-full ${PONTO_DO_TOM[tom]}`} />
    <div className="min-w-0 flex-1 wrap-break-word">
      <b
        className="block text-2xl leading-8 font-semibold whitespace-nowrap text-slate-900 tabular-nums"
        style={{ fontSize: corpoQueCabe(valor, '1.5rem') }}
      >
        {comValoresInteiros(valor)}
      </b>
      {comValoresInteiros(children)}
    </div>
  </div>
)

/** Separa o número do que se diz dele para quem ouve; para quem vê, basta a linha nova. */
export const PontoParaOuvir = () => <span className="sr-only"> · </span>

export const TextoApagado = ({ children }: { children: ReactNode }) => (
  <span className={useNaTv() ? 'text-(--tv-texto2)' : 'text-slate-600'}>{children}</span>
)

/** Um trecho que chama a atenção dentro de uma linha. */
export function TextoDoTom({ tom, children }: { tom: TomDoGrafico; children: ReactNode }) {
  const naTv = useNaTv()
  if (!ehAlerta(tom)) return children
  if (naTv) return <span style={{ color: `var(--tv-${tom})` }}>{children}</span>
  return <span className={tom === 'ruim' ? 'text-red-700' : 'text-amber-800'}>{children}</span>
}

/** O que explica, e que numa célula da parede tomaria o lugar dos números. */
export const SoDePerto = ({ children }: { children: ReactNode }) => !useNaTv() && children

/** Por que não há um número, no lugar dele. */
export const MotivoDoCartao = ({ children }: { children: ReactNode }) => (
  <p className={useNaTv() ? 'text-(--tv-texto2)' : 'text-slate-600'}>{children}</p>
)

export function LinhaDeTudoCerto({ children }: { children: ReactNode }) {
  const naTv = useNaTv()
  return (
    <p className="flex min-w-0 items-baseline gap-2">
      <CircleCheck
        aria-hidden
        className={juntarClasses('size-[1em] shrink-0 self-center', naTv ? 'text-(--tv-bom)' : 'text-emerald-600')}
      />
      <span className="min-w-0">{children}</span>
    </p>
  )
}
