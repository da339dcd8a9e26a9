import { juntarClasses } from '@/data/texto/basico'
import { BarraDeVistas } from './BarraDeVistas'
import type { CarroParaTocar, VistaId } from './tipos'
import { VistaInterativa } from './VistaInterativa'
import { VISTAS_DO_CARRO } from './vistas'

interface Props extends CarroParaTocar {
  vista: VistaId
  aoMudarVista: (vista: VistaId) => void
}

/** Uma vista do carro de cada vez, com as partes que se tocam e os botões que a trocam. */
export const DesenhoDoCarro = ({ vista, aoMudarVista, ...carro }: Props) => (
  <figure className="flex min-w-0 flex-col items-center gap-2">
    <div className={juntarClasses('w-full', vista === 'frente' || vista === 'tras' ? 'max-w-80' : 'max-w-2xl')}>
      <VistaInterativa vista={VISTAS_DO_CARRO[vista]} {...carro} />
    </div>
    <figcaption className="text-center text-xs text-slate-600">
      {VISTAS_DO_CARRO[vista].titulo} · toque na parte para marcar
    </figcaption>
    <BarraDeVistas atual={vista} aoMudarVista={aoMudarVista} com34={false} />
  </figure>
)
