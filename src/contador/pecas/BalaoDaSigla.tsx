/*
 * Shows a term as a dotted button with a balloon that explains it, and splits running text so that
 * known terms get one. Pointer, focus, click and keyboard events are sent to the passoDoBalao
 * reducer, which alone decides whether the balloon is open. The component adds what the reducer
 * can't do: the closing timer, the listeners on the document and the shift that keeps the balloon
 * inside the window.
 */
import { useEffect, useId, useReducer, useRef } from 'react'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useNavegar } from '@/shell/inicio/navegar'
import { enderecoDaTela } from '../catalogo'
import { BALAO_FECHADO, passoDoBalao } from './balao'
import { marcarSiglas, type Verbete } from './glossario'

/** O tempo de o ponteiro ir da sigla ao balão. */
const ESPERA_MS = 200
/**
 * Pixels kept free between the balloon and either side of the window.
 */
const MARGEM = 8

/**
 * Used as a ref, so React calls it with the element when the balloon appears and with null when it
 * goes. In a window 400 wide, a right edge at 420 gives 420 - 392 = 28 and moves the balloon 28px
 * left; a left edge at 3 moves it 5px right.
 */
function caberNaJanela(balao: HTMLElement | null) {
  if (!balao) return
  const { left, right } = balao.getBoundingClientRect()
  const sobra = right - (document.documentElement.clientWidth - MARGEM)
  balao.style.left = `${sobra > 0 ? -sobra : Math.max(0, MARGEM - left)}px`
}

export function BalaoDaSigla({ verbete, abertaDeInicio = false }: { verbete: Verbete; abertaDeInicio?: boolean }) {
  const { termo, significado } = verbete
  const [estado, avisar] = useReducer(passoDoBalao, { ...BALAO_FECHADO, aberto: abertaDeInicio })
  const { aberto, fechando } = estado
  const conjunto = useRef<HTMLSpanElement>(null)
  const id = useId()
  const navegar = useNavegar()
  const empresa = useParametrosDaUrl()[0].get('empresa') ?? ''

  // The cleanup cancels the timer as soon as fechando changes, so a pointer that reaches the
  // balloon within the wait keeps it open.
  useEffect(() => {
    if (!fechando) return
    const espera = setTimeout(() => avisar('esperaAcabou'), ESPERA_MS)
    return () => clearTimeout(espera)
  }, [fechando])

  // The document is listened to only while the balloon is open, and one abort removes both
  // listeners.
  useEffect(() => {
    if (!aberto) return
    const fim = new AbortController()
    // A press inside the term or its balloon stops at the left side of the ||, so the link in the
    // balloon can still be clicked.
    const tocou = ({ target }: Event) => conjunto.current?.contains(target as Node) || avisar('tocouFora')
    document.addEventListener('pointerdown', tocou, { signal: fim.signal })
    document.addEventListener('keydown', ({ key }) => key === 'Escape' && avisar('esc'), { signal: fim.signal })
    return () => fim.abort()
  }, [aberto])

  // The blur handler ignores focus moving between the term and the link inside, as relatedTarget
  // is then still contained. The hidden span keeps the description reachable by aria-describedby
  // even while the balloon is closed.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só acompanha o ponteiro e o foco dos botões de dentro
    <span
      ref={conjunto}
      className="relative"
      onPointerEnter={() => avisar('mouseEntrou')}
      onPointerLeave={() => avisar('mouseSaiu')}
      onBlur={({ currentTarget, relatedTarget }) => currentTarget.contains(relatedTarget) || avisar('focoSaiu')}
    >
      <button
        type="button"
        aria-expanded={aberto}
        aria-describedby={id}
        onFocus={() => avisar('focou')}
        onClick={evento => {
          // Keeps the click from also triggering a handler on an ancestor, such as a clickable
          // row.
          evento.stopPropagation()
          avisar('clicou')
        }}
        className="cursor-help underline decoration-dotted underline-offset-2"
      >
        {termo}
      </button>
      <span id={id} hidden>
        {significado}
      </span>
      {aberto && (
        <span
          ref={caberNaJanela}
          data-balao-da-sigla
          className="cartao absolute top-full left-0 z-30 mt-1 flex w-64 flex-col items-start gap-1 p-3 text-sm font-normal whitespace-normal text-slate-700 shadow-lg"
        >
          <strong className="text-slate-900">{termo}</strong>
          {significado}
          <button
            type="button"
            className="font-medium text-marca-700 hover:underline"
            onClick={evento => {
              evento.stopPropagation()
              avisar('esc')
              navegar(enderecoDaTela('ajuda', { aba: 'glossario', busca: termo, empresa }))
            }}
          >
            Ver na ajuda<span className="sr-only">: {termo}</span>
          </button>
        </span>
      )}
    </span>
  )
}

/**
 * The piece's text is the React key, so marked pieces within one text need different texts.
 */
export const TextoComSiglas = ({ texto }: { texto: string }) =>
  marcarSiglas(texto).map(pedaco =>
    pedaco.verbete ? <BalaoDaSigla key={pedaco.texto} verbete={pedaco.verbete} /> : pedaco.texto,
  )
