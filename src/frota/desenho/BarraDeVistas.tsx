/*
 * A row of buttons that picks the side the car is seen from, used by both the flat drawing and the
 * three-dimensional one. It keeps no state: the current view comes in, and the choice goes out
 * through the callback.
 */
import { juntarClasses } from '@/data/texto/basico'
import { estiloDaAba, FILA_DE_ABAS } from '@/data/ui/pagina/estiloDasAbas'
import type { VistaId } from './tipos'

/** A de três quartos só existe no carro em três dimensões. */
export type VistaDoCarroInteiro = VistaId | 'tres-quartos'

/**
 * The order of the keys is the order of the buttons.
 */
const ROTULOS: Readonly<Record<VistaDoCarroInteiro, string>> = {
  'tres-quartos': '3/4',
  frente: 'Frente',
  esquerda: 'Esquerda',
  direita: 'Direita',
  tras: 'Trás',
  cima: 'Cima',
}

interface Props<V extends VistaDoCarroInteiro> {
  atual: V
  aoMudarVista: (vista: V) => void
  com34?: boolean
}

/**
 * The cast to `V[]` checks nothing: a caller whose views lack `tres-quartos` has to pass
 * `com34={false}`, or the callback could hand it that one.
 */
export const BarraDeVistas = <V extends VistaDoCarroInteiro>({ atual, aoMudarVista, com34 = true }: Props<V>) => (
  <div role="toolbar" tabIndex={-1} aria-label="Ver o carro de" className={FILA_DE_ABAS}>
    {(Object.keys(ROTULOS) as V[])
      .filter(vista => com34 || vista !== 'tres-quartos')
      .map(vista => (
        <button
          key={vista}
          type="button"
          aria-pressed={vista === atual}
          onClick={() => aoMudarVista(vista)}
          className={juntarClasses(estiloDaAba(vista === atual), 'max-sm:px-1.5 max-sm:text-xs')}
        >
          {ROTULOS[vista]}
        </button>
      ))}
  </div>
)
