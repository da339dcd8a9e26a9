/*
 * Sends a panic event once the button has been held for three seconds, by pointer or by keyboard.
 * Pressing starts both a position lookup and the timer that fills the bar; letting go, leaving the
 * button or losing focus cancels the timer. At full time the timer stops itself and the event is
 * written with the position, when there is one.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { type PosicaoDoAparelho, posicaoAtual } from '@/data/mapa/posicao'
import { juntarClasses } from '@/data/texto/basico'
import { gravarEventoDeEscolta } from './eventoDeEscolta'
import type { NaEstrada } from './naEstrada'

const SEGUNDOS = 3
const PASSO_MS = 50

type Desfecho = 'chegou' | 'guardado' | 'falhou'
const COR: Record<Desfecho, string> = { chegou: 'bg-slate-400', guardado: 'bg-amber-500', falhou: 'bg-red-600' }

/** Quem ameaça a guarnição pode estar olhando para a tela: só um ponto conta o que houve. */
export function BotaoDePanico({ missao, autor }: NaEstrada) {
  const [segurado, setSegurado] = useState(0)
  const [desfecho, setDesfecho] = useState<Desfecho | null>(null)
  const relogio = useRef<ReturnType<typeof setInterval>>(undefined)
  const posicao = useRef<Promise<PosicaoDoAparelho | null>>(undefined)

  function soltar() {
    clearInterval(relogio.current)
    relogio.current = undefined
    setSegurado(0)
  }
  // Unmounting in the middle of a hold stops the timer, so no request leaves from a button that is
  // gone.
  useEffect(() => () => clearInterval(relogio.current), [])

  async function pedirSocorro() {
    const aoTerminar = (erro?: unknown) => {
      if (erro) console.error('[escolta] o pânico foi recusado pelo servidor:', erro)
      setDesfecho(erro ? 'falhou' : 'chegou')
    }
    try {
      // Uses the lookup begun when the hold started, which has had those seconds to run. A second
      // one is tried only if the first gave nothing.
      const onde = (await posicao.current) ?? (await posicaoAtual(3000))
      const campos = { ...onde, escoltaId: missao.id, tipo: 'panico' } as const
      const { sincronizado, rejeitado } = await gravarEventoDeEscolta(campos, missao, autor, { aoTerminar })
      if (!sincronizado && !rejeitado) setDesfecho('guardado')
    } catch (erro) {
      console.error('[escolta] não consegui gravar o pânico:', erro)
      setDesfecho('falhou')
    }
  }

  function segurar() {
    // A key pressed while the pointer is down must not start a second timer: the first id would be
    // lost and soltar could not stop it.
    if (relogio.current) return
    posicao.current = posicaoAtual(4000)
    const desde = Date.now()
    relogio.current = setInterval(() => {
      // Measured by the clock and not by counting ticks, so late ticks do not stretch the hold:
      // 1500 ms gives 0.5, and 3000 ms gives 1 and sends.
      const parte = (Date.now() - desde) / (SEGUNDOS * 1000)
      if (parte < 1) return setSegurado(parte)
      // Clearing the interval first makes one hold send one request.
      soltar()
      void pedirSocorro()
    }, PASSO_MS)
  }

  const comTecla = (fazer: () => void) => (evento: KeyboardEvent) => {
    if (evento.key !== ' ' && evento.key !== 'Enter') return
    evento.preventDefault()
    if (!evento.repeat) fazer()
  }

  return (
    <button
      type="button"
      aria-label={`Segure ${SEGUNDOS} segundos para pânico`}
      onPointerDown={segurar}
      onPointerUp={soltar}
      onPointerLeave={soltar}
      onPointerCancel={soltar}
      onKeyDown={comTecla(segurar)}
      onKeyUp={comTecla(soltar)}
      onBlur={soltar}
      onContextMenu={evento => evento.preventDefault()}
      className="relative flex min-h-12 w-full touch-none items-center justify-center gap-2 overflow-hidden rounded-md border border-slate-300 bg-white px-4 text-sm text-slate-700 select-none"
    >
      Segure {SEGUNDOS} s para pânico
      {desfecho && (
        <span data-desfecho={desfecho} aria-hidden className={juntarClasses('size-2 rounded-full', COR[desfecho])} />
      )}
      <span
        aria-hidden
        className="absolute inset-x-0 bottom-0 h-1 origin-left bg-slate-500"
        style={{ transform: `scaleX(${segurado})` }}
      />
    </button>
  )
}
