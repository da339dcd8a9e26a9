/*
 * Puts a long form in a window and, when it has more than two sections, adds a side index that
 * follows the scroll. The index and the content meet only through the DOM: the window's body
 * carries `data-corpo-da-janela`, each section carries `data-secao` with its id, and a section's
 * title carries `data-titulo-da-secao`. Scrolling measures the sections and marks the current one;
 * clicking an entry scrolls to its section and moves the focus there.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import type { BotoesDaJanela } from '../janelas/DoisBotoes'
import { Janela } from '../janelas/Janela'
import type { Edicao } from '../janelas/saidaDaJanela'

/**
 * `id` must match the `data-secao` of the section in the content; without a match the entry is
 * listed, but clicking it does nothing.
 */
export interface EntradaDaSecao {
  id: string
  titulo: ReactNode
  alerta?: boolean
}

interface PropsDoFormulario extends Edicao, BotoesDaJanela {
  aoFechar: () => void
  tipo?: ReactNode
  titulo: ReactNode
  secoes: EntradaDaSecao[]
  rodape?: ReactNode
  children?: ReactNode
}

/**
 * All three are pixels: how far below the top of the body a section may start and still be
 * current, the tolerance at the end of the scroll, and the gap left above a section reached by a
 * click.
 */
const FAIXA_DO_ALTO = 72
const FOLGA_DO_FIM = 4
const FOLGA_DA_SECAO = 8

interface Rolagem {
  scrollTop: number
  scrollHeight: number
  clientHeight: number
}

/** A última seção que já passou pelo alto do corpo; no fim da rolagem, a última de todas. */
export function secaoAtiva(ids: string[], topoDe: (id: string) => number | undefined, corpo: Rolagem): string {
  // With a height of 1000 and 600 visible, 400 is left to scroll, and from 396 on the last section
  // wins even if its top never reaches the band. A body with 4 or less to scroll skips this rule,
  // or its last section would be marked from the start.
  const sobra = corpo.scrollHeight - corpo.clientHeight
  if (sobra > FOLGA_DO_FIM && corpo.scrollTop >= sobra - FOLGA_DO_FIM) return ids.at(-1) ?? ''
  // A section not found in the body counts as infinitely far down, so it is never picked here. If
  // none has reached the band, the first one is current.
  return ids.findLast(id => (topoDe(id) ?? Number.POSITIVE_INFINITY) <= FAIXA_DO_ALTO) ?? ids[0] ?? ''
}

export function FormularioEmJanela({ aoFechar, tipo, titulo, secoes, rodape, children, ...edicao }: PropsDoFormulario) {
  const comIndice = secoes.length > 2
  const conteudo = (
    <div className="flex min-w-0 flex-col [&>*+*]:mt-6 [&>*+*]:border-t [&>*+*]:border-slate-200 [&>*+*]:pt-6">
      {children}
    </div>
  )
  return (
    <Janela
      open
      {...edicao}
      aoFechar={aoFechar}
      title={titulo}
      subtitulo={tipo}
      tituloEmUmaLinha
      footer={rodape}
      size={comIndice ? 'xl' : 'md'}
    >
      {comIndice ? (
        <div className="md:grid md:grid-cols-[11rem_minmax(0,1fr)] md:gap-6">
          <IndiceDasSecoes secoes={secoes} />
          {conteudo}
        </div>
      ) : (
        conteudo
      )}
    </Janela>
  )
}

function IndiceDasSecoes({ secoes }: { secoes: EntradaDaSecao[] }) {
  const indice = useRef<HTMLElement>(null)
  const [ativa, setAtiva] = useState(secoes[0]?.id ?? '')
  // Joined into a string so that the effect compares the ids by content: a new `secoes` array with
  // the same ids does not attach the listener again. An id must not contain a line break.
  const ids = secoes.map(secao => secao.id).join('\n')

  useEffect(() => {
    const corpo = corpoDaJanela(indice.current)
    if (!corpo) return
    const conferir = () => setAtiva(secaoAtiva(ids.split('\n'), id => distanciaDoAlto(corpo, id), corpo))
    // Runs once right away, since no scroll event comes before the person scrolls.
    conferir()
    corpo.addEventListener('scroll', conferir, { passive: true })
    return () => corpo.removeEventListener('scroll', conferir)
  }, [ids])

  function irPara(id: string) {
    const corpo = corpoDaJanela(indice.current)
    if (!corpo) return
    const distancia = distanciaDoAlto(corpo, id)
    if (distancia === undefined) return
    const semMovimento = window.matchMedia?.('(prefers-reduced-motion: reduce)').matches
    // The distance is measured from the visible top of the body, so the current scroll is added to
    // it: at 300, a section 200 below the top goes to 492, leaving the gap of 8.
    corpo.scrollTo({
      top: corpo.scrollTop + distancia - FOLGA_DA_SECAO,
      behavior: semMovimento ? 'auto' : 'smooth',
    })
    // The focus follows for keyboard and screen reader users. `preventScroll` stops it from
    // jumping and cutting the smooth scroll short.
    secaoNoCorpo(corpo, id)?.querySelector<HTMLElement>('[data-titulo-da-secao]')?.focus({ preventScroll: true })
    setAtiva(id)
  }

  return (
    <nav ref={indice} aria-label="Seções" className="sticky top-0 hidden self-start md:block">
      <ul className="flex flex-col gap-0.5">
        {secoes.map(({ id, titulo, alerta }) => (
          <li key={id}>
            <button
              type="button"
              aria-current={ativa === id ? 'true' : undefined}
              onClick={() => irPara(id)}
              className={juntarClasses(
                'flex min-h-9 w-full items-center gap-2 rounded-md px-2.5 py-1.5 text-left text-sm leading-5 transition-colors',
                ativa === id
                  ? 'bg-marca-50 font-medium text-marca-800'
                  : 'text-slate-600 hover:bg-slate-100 hover:text-slate-900',
              )}
            >
              <span className="min-w-0 flex-1">{titulo}</span>
              {alerta && (
                <>
                  <span aria-hidden className="size-2 shrink-0 rounded-full bg-amber-500" />
                  <span className="sr-only">(tem algo a conferir)</span>
                </>
              )}
            </button>
          </li>
        ))}
      </ul>
    </nav>
  )
}

const corpoDaJanela = (dentro: HTMLElement | null) => dentro?.closest<HTMLElement>('[data-corpo-da-janela]') ?? null

const secaoNoCorpo = (corpo: HTMLElement, id: string) =>
  corpo.querySelector<HTMLElement>(`[data-secao="${CSS.escape(id)}"]`)

function distanciaDoAlto(corpo: HTMLElement, id: string): number | undefined {
  const secao = secaoNoCorpo(corpo, id)
  return secao ? secao.getBoundingClientRect().top - corpo.getBoundingClientRect().top : undefined
}
