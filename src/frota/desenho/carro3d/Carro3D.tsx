/*
 * Ties the three-dimensional scene, which lives outside React, to the component's life and props.
 * One effect creates and closes the scene, another sends it the tones, pins and choice, and a
 * third turns it when the view changes. Touches, the name under the pointer and failures come back
 * through callbacks.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { PARTES_DO_VEICULO, type ParteId } from '../../regras/partesDoVeiculo'
import type { VistaDoCarroInteiro } from '../BarraDeVistas'
import type { CarroParaTocar } from '../tipos'
import { CenaDoCarro } from './cena'

export interface PropsDoCarro3D extends CarroParaTocar {
  vista: VistaDoCarroInteiro
  placa: string
  /** O aparelho não conseguiu desenhá-lo: quem o mostra volta ao desenho plano. */
  aoFalhar: () => void
}

/** O carro que se gira com o dedo, com as mesmas partes do desenho plano. */
export default function Carro3D({ vista, placa, aoFalhar, aoEscolher, ...entradas }: PropsDoCarro3D) {
  const caixa = useRef<HTMLDivElement>(null)
  const cena = useRef<CenaDoCarro | null>(null)
  const [dica, setDica] = useState<{ nome: string; x: number; y: number } | null>(null)
  // The scene keeps the callbacks it was created with; these always reach the latest props without
  // having to rebuild it.
  const tocar = useEffectEvent(aoEscolher)
  const falhar = useEffectEvent(aoFalhar)
  // Reads the view at creation without making it a reason to create the scene again.
  const vistaDeInicio = useEffectEvent(() => vista)

  useEffect(() => {
    if (!caixa.current) return
    try {
      cena.current = new CenaDoCarro(caixa.current, placa, {
        aoTocar: (id, ponto) => tocar(id, ponto),
        aoPassar: (id, x, y) => setDica(id ? { nome: PARTES_DO_VEICULO[id as ParteId]?.nome ?? id, x, y } : null),
        aoFalhar: () => falhar(),
      })
      // The first view is set at once, with no movement.
      cena.current.irParaAVista(vistaDeInicio(), false)
    } catch (erro) {
      // A scene that can't be created ends in the flat drawing, not in an error on the page.
      console.warn('[frota] o carro em três dimensões não abriu', erro)
      falhar()
    }
    // Runs on unmount and before a new plate builds another scene, so two don't share the box.
    return () => {
      cena.current?.fechar()
      cena.current = null
    }
  }, [placa])

  const { tons, alfinetes, escolhida, previstas } = entradas
  // Declared after the effect that creates the scene, because effects run in order and on mount
  // this one needs it ready.
  useEffect(
    () => cena.current?.redesenharCarro({ tons, alfinetes, escolhida, previstas }),
    [tons, alfinetes, escolhida, previstas],
  )
  // On mount the view was already set above; from then on each change is animated, unless the
  // person asked for reduced motion.
  const primeira = useRef(true)
  useEffect(() => {
    const parado = matchMedia('(prefers-reduced-motion: reduce)').matches
    if (!primeira.current) cena.current?.irParaAVista(vista, !parado)
    primeira.current = false
  }, [vista])

  return (
    <div ref={caixa} className="relative aspect-5/3 w-full overflow-hidden">
      {dica && (
        <span
          className="pointer-events-none absolute z-10 rounded bg-slate-900 px-2 py-1 text-xs text-white"
          style={{ left: dica.x + 12, top: dica.y + 12 }}
        >
          {dica.nome}
        </span>
      )}
    </div>
  )
}
