import type { TileLayer } from 'leaflet'
import type { Leaflet } from './leaflet'

interface Fonte {
  endereco: string
  credito: string
  zoomMaximo: number
  /** Até onde a fonte tem imagem; daí em diante a última é ampliada. */
  zoomDaFonte: number
}

const RUAS: Fonte = {
  endereco: import.meta.env.VITE_MAPA_RUAS || 'https://tile.openstreetmap.org/{z}/{x}/{y}.png',
  credito: import.meta.env.VITE_MAPA_RUAS_CREDITO || '© colaboradores do OpenStreetMap',
  zoomMaximo: 21,
  zoomDaFonte: 19,
}

const SATELITE: Fonte = {
  endereco:
    import.meta.env.VITE_MAPA_SATELITE ||
    'https://server.arcgisonline.com/ArcGIS/rest/services/World_Imagery/MapServer/tile/{z}/{y}/{x}',
  credito: import.meta.env.VITE_MAPA_SATELITE_CREDITO || 'Imagens © Esri, Maxar, Earthstar Geographics',
  zoomMaximo: 21,
  zoomDaFonte: 19,
}

const RESERVA: Fonte = {
  endereco:
    import.meta.env.VITE_MAPA_RESERVA ||
    'https://tiles.maps.eox.at/wmts/1.0.0/s2cloudless_3857/default/g/{z}/{y}/{x}.jpg',
  credito: import.meta.env.VITE_MAPA_RESERVA_CREDITO || 'Sentinel-2 cloudless por EOX (Copernicus 2016)',
  zoomMaximo: 19,
  zoomDaFonte: 15,
}

export type NomeDaCamada = 'Satélite' | 'Ruas' | 'Satélite (reserva)'

const FONTES: Record<NomeDaCamada, Fonte> = { Satélite: SATELITE, Ruas: RUAS, 'Satélite (reserva)': RESERVA }

/** Um quadro solto de uma camada, para quem monta o mapa numa folha. */
export function enderecoDoQuadro(camada: NomeDaCamada) {
  const { endereco, credito } = FONTES[camada]
  return {
    credito,
    endereco: (z: number, x: number, y: number): string =>
      endereco.replace('{s}', 'a').replace('{z}', String(z)).replace('{x}', String(x)).replace('{y}', String(y)),
  }
}

/** As camadas de fundo, na ordem em que a chave do mapa as oferece. */
export function camadasDeFundo(L: Leaflet): Record<NomeDaCamada, TileLayer> {
  const camada = ({ endereco, credito, zoomMaximo, zoomDaFonte }: Fonte) =>
    L.tileLayer(endereco, { attribution: credito, maxZoom: zoomMaximo, maxNativeZoom: zoomDaFonte })
  return {
    Satélite: camada(FONTES.Satélite),
    Ruas: camada(FONTES.Ruas),
    'Satélite (reserva)': camada(FONTES['Satélite (reserva)']),
  }
}
