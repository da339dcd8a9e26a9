/*
 * Draws the clock screen at a device's real pixel size and shrinks the drawing until it fits the
 * editor. The chosen format gives the size and border, the measured container width gives the
 * room, and the two together give one scale, worked out again on each render.
 */
import { useState } from 'react'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import type { AparenciaDoRelogio } from '../aparencia'
import { DescansoDoRelogio, MolduraDoRelogio } from '../TelaDoRelogio'

const FORMATOS = {
  tablet: { largura: 1024, altura: 640, borda: 18 },
  celular: { largura: 390, altura: 780, borda: 14 },
}
const OPCOES = { tablet: 'Tablet', celular: 'Celular' }
const MAIOR_ALTURA = 560

/** A tela do relógio no tamanho de verdade, encolhida para caber. */
export function PreviaDoRelogio({ aparencia }: { aparencia: AparenciaDoRelogio }) {
  const [formato, setFormato] = useState<keyof typeof FORMATOS>('tablet')
  const [caixa, espaco] = useLarguraDoConteiner()
  const { largura, altura, borda } = FORMATOS[formato]
  // The tighter of width and height wins, and 1 keeps the drawing from growing. With 600 px of
  // room the tablet gets min(1, 564/1024, 524/640), about 0.55. The outer 0 covers a container
  // narrower than the two borders, where the width term turns negative.
  const escala = Math.max(0, Math.min(1, (espaco - 2 * borda) / largura, (MAIOR_ALTURA - 2 * borda) / altura))
  return (
    <div ref={caixa} className="flex min-w-0 flex-col items-center gap-3">
      <Segmentos rotulo="Formato da prévia" valor={formato} opcoes={OPCOES} aoMudar={setFormato} />
      <figure aria-label="Prévia do relógio" className="rounded-3xl bg-slate-800" style={{ padding: borda }}>
        <div inert className="overflow-hidden rounded-lg" style={{ width: largura * escala, height: altura * escala }}>
          <div className="origin-top-left" style={{ width: largura, height: altura, scale: String(escala) }}>
            <MolduraDoRelogio aparencia={aparencia} cliente="Condomínio Exemplo" posto="Portaria principal" online>
              <DescansoDoRelogio aparencia={aparencia} />
            </MolduraDoRelogio>
          </div>
        </div>
      </figure>
    </div>
  )
}
