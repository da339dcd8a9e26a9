import type * as Tipos from 'leaflet'

export type Leaflet = typeof Tipos

let carregando: Promise<Leaflet> | undefined

async function carregar(): Promise<Leaflet> {
  const [modulo] = await Promise.all([import('leaflet'), import('leaflet/dist/leaflet.css')])
  // Conforme o empacotador, a biblioteca vem inteira ou dentro de `default`.
  return 'default' in modulo ? (modulo.default as Leaflet) : modulo
}

/** A biblioteca de mapas, trazida no primeiro mapa que se abre. */
export function carregarLeaflet(): Promise<Leaflet> {
  carregando ??= carregar().catch(erro => {
    carregando = undefined
    throw erro
  })
  return carregando
}
