/*
 * Draws the tabs of the parameters screen: the heading of the open subject, the navigation between
 * subjects, and a numbered index of the blocks inside one. Heading and navigation both read ABAS,
 * so an entry there feeds the two. None of these components holds the chosen tab: it comes in as a
 * prop, and clicks are only reported through aoEscolher.
 */
import { useEffect, useRef } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { ABAS, type IdDaAba } from './abas'

export function CabecalhoDaAba({ aba }: { aba: string }) {
  // aba is a plain string here, so an id absent from ABAS is possible and renders no heading at
  // all.
  const assunto = ABAS.find(({ id }) => id === aba)
  if (!assunto) return null
  return (
    <div className="flex items-start gap-3">
      <span className="rounded-lg bg-marca-50 p-2 text-marca-700">
        <assunto.Icone aria-hidden size={20} />
      </span>
      <div className="min-w-0">
        <h3 className="font-semibold text-slate-900">{assunto.rotulo}</h3>
        <p className="text-sm text-slate-600">{assunto.descricao}</p>
      </div>
    </div>
  )
}

interface PropsDaNavegacao {
  aba: IdDaAba
  forma: 'faixa' | 'lista'
  aoEscolher: (aba: IdDaAba) => void
}

const FOLGA_PX = 16

export function NavegacaoDasAbas({ aba, forma, aoEscolher }: PropsDaNavegacao) {
  const caixa = useRef<HTMLElement>(null)
  const emFaixa = forma === 'faixa'
  useEffect(() => {
    const faixa = caixa.current
    const atual = faixa?.querySelector<HTMLElement>(`[data-aba="${aba}"]`)
    if (!faixa || !atual) return
    // Smallest scroll that shows the tab's right edge plus the gap. offsetLeft counts from the nav
    // because its class makes it relative. With a tab at 300, 100 wide, in a strip of 320: 300 +
    // 100 + 16 - 320 = 96.
    const ateOFim = atual.offsetLeft + atual.offsetWidth + FOLGA_PX - faixa.clientWidth
    // Moves only as far as needed. In that example a scroll of 0 becomes 96, 150 stays because the
    // tab already shows, and 400 drops to 284. The outer min lets the left edge win when the tab
    // is wider than the strip.
    faixa.scrollLeft = Math.min(atual.offsetLeft - FOLGA_PX, Math.max(faixa.scrollLeft, ateOFim))
  }, [aba])
  return (
    <nav
      ref={caixa}
      aria-label="Assuntos dos parâmetros"
      className={juntarClasses('relative flex gap-1', emFaixa ? 'overflow-x-auto' : 'flex-col')}
    >
      {ABAS.map(({ id, rotulo, conteudo, Icone }) => (
        <button
          key={id}
          type="button"
          data-aba={id}
          aria-current={id === aba ? 'page' : undefined}
          onClick={() => aoEscolher(id)}
          className={juntarClasses(
            'alvo shrink-0 rounded-md text-left text-sm font-medium transition-colors',
            emFaixa ? 'flex items-center gap-1.5 px-2 whitespace-nowrap' : 'px-3 py-2',
            id === aba ? 'bg-marca-100 text-marca-900' : 'text-slate-700 hover:bg-slate-200/60',
          )}
        >
          {emFaixa && <Icone aria-hidden size={15} />}
          {rotulo}
          {!emFaixa && <span className="block text-xs font-normal text-slate-600">{conteudo}</span>}
        </button>
      ))}
    </nav>
  )
}

export interface PassoDaAba {
  /** O id do bloco. */
  alvo: string
  titulo: string
  frase: string
  resumo?: string
}

/**
 * Looks the block up on the next frame, so one that the same click makes React render can already
 * be in the page. An id with no element does nothing.
 */
export const rolarAteOBloco = (id: string): number =>
  requestAnimationFrame(() => document.getElementById(id)?.scrollIntoView({ behavior: 'smooth', block: 'start' }))

export const IndiceDaAba = ({ passos, aoEscolher }: { passos: PassoDaAba[]; aoEscolher?: (alvo: string) => void }) => (
  <ol className={juntarClasses('grid gap-2', passos.length === 4 ? 'grid-cols-2 xl:grid-cols-4' : 'sm:grid-cols-3')}>
    {passos.map(({ alvo, titulo, frase, resumo }, i) => (
      <li key={alvo} className="min-w-0">
        <button
          type="button"
          onClick={() => {
            // Runs before the scroll is scheduled, so the owner can change what is shown first.
            aoEscolher?.(alvo)
            rolarAteOBloco(alvo)
          }}
          className="cartao flex size-full flex-col gap-0.5 p-3 text-left text-xs text-slate-600 transition-colors hover:border-marca-400"
        >
          <span className="text-sm font-medium text-slate-900">
            <span className="text-marca-700 tabular-nums">{i + 1}.</span> {titulo}
          </span>
          {frase}
          {resumo && <span className="mt-auto pt-1 font-medium text-slate-800">{resumo}</span>}
        </button>
      </li>
    ))}
  </ol>
)
