import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { estiloDaAba } from '@/data/ui/pagina/estiloDasAbas'

export type TomDaCentral = 'bom' | 'ruim' | 'atencao' | 'neutro'

const COR_DO_VALOR: Record<TomDaCentral, string> = {
  bom: 'text-emerald-700',
  ruim: 'text-red-700',
  atencao: 'text-amber-700',
  neutro: 'text-slate-900',
}

interface PropsDoCartao {
  rotulo: ReactNode
  valor: ReactNode
  tom?: TomDaCentral
  apoio?: ReactNode
  aoClicar?: () => void
}

export function CartaoDaCentral({ rotulo, valor, tom = 'neutro', apoio, aoClicar }: PropsDoCartao) {
  const classes = 'cartao flex min-w-0 flex-col gap-0.5 text-left'
  const miolo = (
    <>
      <span className="text-xs font-medium text-slate-600">{rotulo}</span>
      <span className={juntarClasses('max-w-full truncate text-xl font-semibold tabular-nums', COR_DO_VALOR[tom])}>
        {valor}
      </span>
      {apoio && <span className="text-xs text-slate-600">{apoio}</span>}
    </>
  )
  return aoClicar ? (
    <button type="button" onClick={aoClicar} className={juntarClasses(classes, 'transition-colors hover:bg-slate-50')}>
      {miolo}
    </button>
  ) : (
    <div className={classes}>{miolo}</div>
  )
}

const COR_DA_CONTAGEM: Partial<Record<TomDaCentral, string>> = {
  ruim: 'bg-red-100 text-red-800',
  atencao: 'bg-amber-100 text-amber-900',
}

/** As setas andam entre as abas, e o Tab segue para o que a escolhida mostra. */
function andarEntreAbas({ key, currentTarget }: KeyboardEvent<HTMLButtonElement>): void {
  const passo = { ArrowRight: 1, ArrowLeft: -1 }[key]
  const abas = [...(currentTarget.parentElement?.querySelectorAll<HTMLElement>('[role="tab"]') ?? [])]
  if (passo) abas.at((abas.indexOf(currentTarget) + passo) % abas.length)?.focus()
}

interface PropsDaAba {
  ativa: boolean
  onClick: () => void
  children: ReactNode
  contagem?: number
  tom?: TomDaCentral
}

export function AbaDaCentral({ ativa, onClick, children, contagem, tom = 'neutro' }: PropsDaAba) {
  const botao = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (ativa) botao.current?.scrollIntoView?.({ block: 'nearest', inline: 'nearest' })
  }, [ativa])
  return (
    <button
      ref={botao}
      type="button"
      role="tab"
      aria-selected={ativa}
      tabIndex={ativa ? 0 : -1}
      onClick={onClick}
      onKeyDown={andarEntreAbas}
      className={estiloDaAba(ativa)}
    >
      {children}
      {!!contagem && (
        <span
          className={juntarClasses(
            'rounded-full px-1.5 text-xs tabular-nums',
            COR_DA_CONTAGEM[tom] ?? 'bg-slate-200 text-slate-700',
          )}
        >
          {contagem}
        </span>
      )}
    </button>
  )
}
