/*
 * Draws the frame around a card's content in one of two shapes, chosen by the panel's mode. On
 * screen the card grows with its content and may carry a shortcut and a title of its own; on
 * television it fills a cell of fixed height and cuts what overflows. The data attributes are a
 * contract with the paginator: from a mark inside the body it climbs to data-corpo to measure, and
 * to data-cartao to find the data-paginas slot for its buttons.
 */
import { ArrowRight } from 'lucide-react'
import { type ReactNode, useContext } from 'react'
import { Link } from 'react-router'
import { juntarClasses } from '@/data/texto/basico'
import { ehAlerta, type TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { ContextoDoSelo, SeloDaEmpresa } from '@/data/ui/graficos/SeloDaEmpresa'
import { comValoresInteiros } from '@/data/ui/textoDoNo'
import { usePainel } from '../chao/usePainel'
import { TituloProprioDoCartao } from './contextos'
import { RodapeDoCartao } from './RodapeDoCartao'

interface Props {
  titulo: string
  icone?: ReactNode
  /**
   * Left out, it counts as neutral. On screen it colours the border and the header; on television
   * it only shows as a bar along the top, and only for the tones that are alerts.
   */
  tom?: TomDoGrafico
  /**
   * The television keeps just the first sentence, so the essential goes first: 'Ontem. E antes.'
   * becomes 'Ontem.'. A text with no sentence end followed by a space is shown as it is, up to two
   * lines.
   */
  rodape?: string
  /** Só na tela: na televisão ninguém clica. */
  atalho?: { para: string; texto: string }
  /**
   * Elements placed directly in the body are its rows: its selectors pad them and draw a line
   * between neighbours. Rows wrapped in one extra element would lose both.
   */
  children: ReactNode
}

/** O corpo fica branco: um cartão de uma linha, esticado até o fim da fila, seria um campo de cor. */
const CAIXA_DO_TOM: Readonly<Record<TomDoGrafico, string>> = {
  neutro: 'border-slate-200',
  bom: 'border-emerald-200 *:[header]:bg-emerald-50',
  atencao: 'border-amber-200 *:[header]:bg-amber-50',
  ruim: 'border-red-200 *:[header]:bg-red-50',
}

/**
 * The negative margin and the extra bottom padding of the body use the same --folga and cancel
 * out, so the card stretches without changing the height its cell measures.
 */
function NaTela({ titulo, icone, tom = 'neutro', rodape, atalho, children }: Props) {
  // When there is one it takes the heading, and the card's usual title moves to a small line
  // below, so the reader still knows which card it is.
  const proprio = useContext(TituloProprioDoCartao)
  // Read only to decide whether the seal is drawn in the header.
  const empresa = useContext(ContextoDoSelo)
  return (
    <section
      data-cartao
      className={juntarClasses(
        '-mb-(--folga) flex min-w-0 grow flex-col rounded-lg border bg-white shadow-xs',
        CAIXA_DO_TOM[tom],
      )}
    >
      <header className="flex min-w-0 flex-wrap items-center gap-x-2 gap-y-1 rounded-t-[7px] px-4 py-2.5">
        {icone && (
          <span aria-hidden className="shrink-0 text-slate-500 [&_svg]:size-4">
            {icone}
          </span>
        )}
        <h3 className="min-w-0 flex-1 basis-[min(--spacing(40),100%-1.5rem)] text-sm font-semibold text-slate-900">
          <span className="block">{comValoresInteiros(proprio ?? titulo)}</span>
          {proprio && (
            <span className="block truncate text-xs font-normal text-slate-600" title={titulo}>
              {titulo}
            </span>
          )}
        </h3>
        {empresa && <SeloDaEmpresa className="text-slate-600" />}
        {atalho && (
          <Link
            to={atalho.para}
            className="inline-flex items-center gap-1 text-xs font-medium text-marca-700 hover:underline"
          >
            {atalho.texto}
            <ArrowRight aria-hidden size={13} />
          </Link>
        )}
      </header>
      <div
        data-corpo
        // A folga entra dentro da moldura e sai da altura dela: a da célula é sempre a do que o cartão diz.
        className="min-w-0 grow px-4 pb-[calc(--spacing(2)+var(--folga,0px))] text-sm *:py-2 [&>*+*]:border-t [&>*+*]:border-slate-200/70"
      >
        {children}
      </div>
      {rodape && <RodapeDoCartao texto={rodape} />}
    </section>
  )
}

/** De longe só se lê o essencial: a primeira frase. O ponto de "art. 59" não acaba nenhuma. */
const rodapeDaTv = (rodape: string): string => /^.+?[.!?](?=\s(?!\d))/.exec(rodape)?.[0] ?? rodape

/**
 * The body may shrink below its content but its rows may not, so too many rows overflow it and are
 * not squeezed; that overflow is what the paginator measures. The data-paginas slot is left empty
 * here, hidden until the paginator fills it. The title is the card's usual one, and the shortcut
 * is not drawn.
 */
const NaTv = ({ titulo, icone, tom = 'neutro', rodape, children }: Props) => (
  <section
    data-cartao
    className="relative flex h-full min-h-0 min-w-0 flex-col overflow-hidden rounded-xl border border-(--tv-borda) bg-(--tv-cartao) text-(--tv-texto)"
  >
    {ehAlerta(tom) && (
      <span
        aria-hidden
        data-alerta={tom}
        className="absolute inset-x-0 top-0 h-1"
        style={{ backgroundColor: `var(--tv-${tom})` }}
      />
    )}
    <header className="flex min-w-0 items-center gap-3 px-(--tv-px) pt-(--tv-py) text-xl">
      {icone && (
        <span aria-hidden className="shrink-0 text-(--tv-texto3) [&_svg]:size-6">
          {icone}
        </span>
      )}
      <h3 className="line-clamp-2 min-w-0 flex-auto leading-tight font-semibold">{comValoresInteiros(titulo)}</h3>
      <SeloDaEmpresa className="ml-auto text-(--tv-texto2)" />
      <span data-paginas className="flex shrink-0 items-center empty:hidden" />
    </header>
    <div
      data-corpo
      className="flex min-h-0 flex-1 flex-col overflow-hidden px-(--tv-px) py-(--tv-py) text-xl *:shrink-0 *:py-1.5 [&>*+*]:border-t [&>*+*]:border-(--tv-borda)"
    >
      {children}
    </div>
    {rodape && (
      <footer title={rodape} className="mx-(--tv-px) mb-(--tv-py) line-clamp-2 shrink-0 text-base text-(--tv-texto3)">
        {rodapeDaTv(rodape)}
      </footer>
    )}
  </section>
)

/** A mesma moldura para todo cartão. O que não tem o que dizer não a desenha: devolve nulo. */
export const MolduraDoCartao = (props: Props) =>
  usePainel().modo === 'tv' ? <NaTv {...props} /> : <NaTela {...props} />
