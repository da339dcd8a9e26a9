/*
 * Renders two kinds of number card, each building its content once and then choosing the outer
 * element by what the card can do. One becomes a route link when it has a destination, the other a
 * toggle button when it has a click handler; without those, both are plain blocks. Optional parts
 * such as the icon, the supporting text and the comparison take no space when absent.
 */
import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { juntarClasses } from '../../texto/basico'
import { corDoPonto } from '../avisos/Selo'
import { LinkDeRota } from '../pagina/LinkDeRota'
import { comValoresInteiros } from '../textoDoNo'
import { NumeroDoIndicador } from './Indicadores'
import { corpoQueCabe } from './medidas'
import { type Comparacao, variacaoDoKpi } from './variacaoDoKpi'

interface PropsDoNumero {
  title: ReactNode
  value: ReactNode
  icon?: ReactNode
  /**
   * A text colour class, not a CSS colour: it is joined to the other classes of the number.
   */
  valueColor?: string
  apoio?: ReactNode
  /** A tela que mostra o que o número conta. */
  para?: string
}

export function CartaoDeNumero({ title, value, icon, valueColor = 'text-slate-900', apoio, para }: PropsDoNumero) {
  const conteudo = (
    <>
      {icon && (
        <span
          aria-hidden
          className="flex size-10 shrink-0 items-center justify-center rounded-lg bg-slate-100 text-slate-600 [&_svg]:size-5"
        >
          {icon}
        </span>
      )}
      <div className="@container min-w-0 flex-1">
        <p className="text-xs font-medium text-slate-600">{title}</p>
        <p
          style={{ fontSize: corpoQueCabe(value, '1.5rem') }}
          className={juntarClasses('text-2xl leading-8 font-semibold break-words tabular-nums', valueColor)}
        >
          {comValoresInteiros(value)}
        </p>
        {apoio && <p className="text-xs text-slate-600">{comValoresInteiros(apoio)}</p>}
      </div>
      {para && <ChevronRight aria-hidden size={16} className="shrink-0 self-center text-slate-500" />}
    </>
  )
  const estilo = 'cartao flex items-start gap-3'
  return para ? (
    <LinkDeRota to={para} className={`${estilo} hover:bg-slate-50`}>
      {conteudo}
    </LinkDeRota>
  ) : (
    <div className={estilo}>{conteudo}</div>
  )
}

type TomDoKpi = 'neutro' | 'bom' | 'ruim' | 'atencao'

/**
 * There is no entry for neutro because a neutral card draws no dot; the check on tom before the
 * lookup also narrows its type to these keys.
 */
const TOM_DO_PONTO = { bom: 'ok', ruim: 'grave', atencao: 'atencao' } as const
const COR_DA_VARIACAO = { bom: 'text-emerald-700', ruim: 'text-red-700', neutro: 'text-slate-600' }

interface PropsDoKpi {
  rotulo: ReactNode
  valor: ReactNode
  apoio?: ReactNode
  tom?: TomDoKpi
  aoClicar?: () => void
  delta?: Comparacao
  /**
   * Without it aria-pressed is undefined and React leaves the attribute out, so a button that
   * merely acts isn't announced as a toggle. Pass false, not undefined, for a filter that is
   * switched off.
   */
  ativo?: boolean
}

export function CartaoKpi({ rotulo, valor, apoio, tom = 'neutro', aoClicar, delta, ativo }: PropsDoKpi) {
  // Stays empty without delta, and also when variacaoDoKpi returns null for lack of an earlier
  // value; either way the comparison line is left out.
  const variacao = delta && variacaoDoKpi(delta)
  const estilo = juntarClasses(
    'cartao @container flex flex-col px-3 py-2 text-left',
    ativo && 'border-marca-600 ring-1 ring-marca-600',
  )
  const conteudo = (
    <>
      <span className="text-xs font-medium text-slate-600">
        {tom !== 'neutro' && (
          <span
            aria-hidden
            className={juntarClasses('mr-1.5 inline-block size-2 rounded-full', corDoPonto[TOM_DO_PONTO[tom]])}
          />
        )}
        {rotulo}
      </span>
      <NumeroDoIndicador>{valor}</NumeroDoIndicador>
      {apoio && <span className="text-xs text-slate-600">{comValoresInteiros(apoio)}</span>}
      {variacao && (
        <span className={juntarClasses('mt-1 text-xs font-medium tabular-nums', COR_DA_VARIACAO[variacao.tom])}>
          {variacao.texto}
        </span>
      )}
    </>
  )
  // The hover style is added only while the card isn't active, so it can't override the border
  // that marks the active one.
  return aoClicar ? (
    <button
      type="button"
      aria-pressed={ativo}
      onClick={aoClicar}
      className={juntarClasses(estilo, 'transition-colors', !ativo && 'hover:border-slate-300 hover:bg-slate-50')}
    >
      {conteudo}
    </button>
  ) : (
    <div className={estilo}>{conteudo}</div>
  )
}
