/*
 * Draws one button per screen in the rotation and marks the one on air with a bar that fills over
 * its seconds. The bar is a CSS animation rather than a timer, so it shows the time and does not
 * change the screen; a click asks the parent for that.
 */
import type { TelaDoPainelTv } from '../quadro/tipos'
import './fitaDasTelas.css'

/**
 * Applies when cor is undefined; an empty string would get through.
 */
const COR_SEM_MARCA = '#6366f1'

interface Props {
  telas: readonly TelaDoPainelTv[]
  atualId: string
  pausado: boolean
  cor: string | undefined
  aoMostrar: (telaId: string) => void
}

/** As telas que se revezam; a barra da que está no ar enche no tempo dela. */
export const FitaDasTelas = ({ telas, atualId, pausado, cor = COR_SEM_MARCA, aoMostrar }: Props) => (
  <div className="flex min-w-0 items-center gap-2 px-4 pb-2 text-sm text-(--tv-texto2)">
    {telas.map(({ id, nome, segundos }) => {
      // The bar exists just in the current button, so a change of screen mounts a new one that
      // fills from zero. Pausing freezes it in place, and a screen without seconds shows a still
      // bar at half width.
      const atual = id === atualId
      return (
        <button
          key={id}
          type="button"
          aria-current={atual || undefined}
          onClick={() => aoMostrar(id)}
          className="relative min-w-0 flex-1 truncate rounded-md bg-(--tv-trilho) px-3 pt-1 pb-2 text-left aria-current:text-(--tv-texto)"
        >
          {nome}
          {atual && (
            <span
              aria-hidden
              className="absolute inset-x-0 bottom-0 h-1 origin-left rounded-full"
              style={{
                backgroundColor: cor,
                ...(segundos
                  ? {
                      animation: `encher-a-fita ${segundos}s linear both`,
                      animationPlayState: pausado ? 'paused' : 'running',
                    }
                  : { transform: 'scaleX(0.5)' }),
              }}
            />
          )}
        </button>
      )
    })}
    {pausado && <span className="shrink-0">pausado</span>}
  </div>
)
