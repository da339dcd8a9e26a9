/*
 * Shows two maps side by side: an editable fence around a post and a patrol in progress. The fence
 * map reports changes through callbacks into local state, and the address it finds appears below
 * it. The patrol map only reads constants, in which checkpoints and passages are joined by id.
 */
import { useState } from 'react'
import type { ExecucaoNoMapa } from '@/data/mapa/execucao'
import { MapaExecucao } from '@/data/mapa/MapaExecucao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { MapaCerca } from '@/escalas/cerca/MapaCerca'
import type { CercaDoPosto, EnderecoDoPosto } from '@/escalas/tipos'

/**
 * The ids are what RONDA's passages and the incompletos list refer to, so renaming one means
 * changing it there too.
 */
const PONTOS = [
  { id: 'portaria', nome: 'Portaria social', ordem: 1, lat: -22.9701, lng: -43.1822 },
  { id: 'garagem', nome: 'Garagem', ordem: 2, lat: -22.9694, lng: -43.181 },
  { id: 'cobertura', nome: 'Cobertura', ordem: 3, lat: -22.9689, lng: -43.1826 },
  { id: 'fundos', nome: 'Portão dos fundos', ordem: 4, lat: -22.9682, lng: -43.1815 },
  { id: 'bombas', nome: 'Casa de bombas', ordem: 5, lat: -22.9678, lng: -43.183 },
]

/**
 * Two of the five checkpoints have been passed. The trail runs in time order, and its first and
 * last points match the position and time of those passages; the last known position comes two
 * minutes later.
 */
const RONDA: ExecucaoNoMapa = {
  id: 'ronda-de-exemplo',
  status: 'em_andamento',
  funcionarioNome: 'Josué Ferreira',
  modoDeslocamento: 'pe',
  passagens: [
    { checkpointId: 'portaria', em: '2024-03-01T10:00:00Z' },
    { checkpointId: 'garagem', em: '2024-03-01T10:06:00Z', via: 'qr' },
  ],
  trilha: [
    { lat: -22.9701, lng: -43.1822, em: '2024-03-01T10:00:00Z' },
    { lat: -22.9699, lng: -43.1814, em: '2024-03-01T10:03:00Z' },
    { lat: -22.9694, lng: -43.181, em: '2024-03-01T10:06:00Z' },
  ],
  ultimaPosicao: { lat: -22.9691, lng: -43.1816, em: '2024-03-01T10:08:00Z', precisaoM: 8 },
}

export function SecaoDeMapas() {
  // Starts on the same coordinates as the 'portaria' checkpoint. The type admits null, so the map
  // may also hand back no fence at all.
  const [cerca, setCerca] = useState<CercaDoPosto | null>({
    lat: -22.9701,
    lng: -43.1822,
    raioM: 100,
    bloquearFora: false,
  })
  // Null until the map reports an address, and until then the line below the map is not rendered.
  const [endereco, setEndereco] = useState<EnderecoDoPosto | null>(null)
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Cartao>
        <CartaoTitulo>Cerca de um posto</CartaoTitulo>
        <MapaCerca cerca={cerca} aoMudar={setCerca} aoAcharEndereco={setEndereco} />
        {endereco && <p className="mt-2 text-sm text-slate-600">O mapa achou: {endereco.formatado}</p>}
      </Cartao>
      <Cartao>
        <CartaoTitulo>Ronda em andamento</CartaoTitulo>
        <MapaExecucao checkpoints={PONTOS} execucao={RONDA} incompletos={['cobertura']} />
      </Cartao>
    </div>
  )
}
