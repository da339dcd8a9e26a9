/*
 * Chooses between the three-dimensional car and the flat drawing, and keeps the chosen view while
 * the person switches between them. The device's capacity sets the start; any failure of the
 * three-dimensional one lowers it to `sem`, which brings the flat drawing and hides the switch.
 */
import { type ComponentType, lazy, Suspense, useEffect, useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { BarraDeVistas, type VistaDoCarroInteiro } from './BarraDeVistas'
import type { PropsDoCarro3D } from './carro3d/Carro3D'
import { capacidadeDo3D } from './carro3d/capacidade'
import { DesenhoDoCarro } from './DesenhoDoCarro'
import type { CarroParaTocar, VistaId } from './tipos'

/** Sem sinal, um telefone que nunca abriu o carro em três dimensões não o tem. */
function SemOCarro3D({ aoFalhar }: Pick<PropsDoCarro3D, 'aoFalhar'>) {
  // In an effect because it changes the parent's state, which can't be done while rendering.
  useEffect(aoFalhar, [aoFalhar])
  return null
}
/**
 * A failed import resolves to a component that reports the failure, so `lazy` doesn't throw and
 * the flat drawing takes over.
 */
const Carro3D = lazy<ComponentType<PropsDoCarro3D>>(() =>
  import('./carro3d/Carro3D').catch(() => ({ default: SemOCarro3D })),
)

/** O carro em três dimensões, nos aparelhos que o desenham bem, ou o desenho plano; quem o vê pode trocar. */
export function CarroDaVistoria({ placa, ...carro }: CarroParaTocar & { placa: string }) {
  const [capacidade, setCapacidade] = useState(capacidadeDo3D)
  // Anything other than `ok` starts flat, but unless it is `sem` the button still offers the
  // other.
  const [girando, setGirando] = useState(capacidade === 'ok')
  const [vista, setVista] = useState<VistaDoCarroInteiro>('tres-quartos')
  // Only the flat drawing swaps three quarters for the left side; `vista` isn't touched, so going
  // back returns to three quarters.
  const plana: VistaId = vista === 'tres-quartos' ? 'esquerda' : vista
  return (
    <div className="flex flex-col items-center gap-2">
      {girando && capacidade !== 'sem' ? (
        <>
          <Suspense fallback={<div className="aspect-5/3 w-full animate-pulse rounded-lg bg-slate-100" />}>
            <Carro3D {...carro} placa={placa} vista={vista} aoFalhar={() => setCapacidade('sem')} />
          </Suspense>
          <p className="text-center text-xs text-slate-600">Gire o carro · toque na parte para marcar</p>
          <BarraDeVistas atual={vista} aoMudarVista={setVista} />
        </>
      ) : (
        <DesenhoDoCarro {...carro} vista={plana} aoMudarVista={setVista} />
      )}
      {capacidade !== 'sem' && (
        <Botao variante="fantasma" onClick={() => setGirando(!girando)}>
          {girando ? 'Ver o desenho plano' : 'Ver em três dimensões'}
        </Botao>
      )}
    </div>
  )
}
