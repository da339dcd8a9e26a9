import type { Posicao } from './posicao'

/** O aplicativo que guia até um lugar; recebe a posição em `ll`. Sem ele, o caminho se abre no mapa de sempre. */
const NAVEGACAO: string = import.meta.env.VITE_NAVEGACAO || ''

export function enderecoDoCaminho({ lat, lng }: Posicao, navegacao = NAVEGACAO): string {
  if (!navegacao) return `https://www.google.com/maps/dir/?api=1&destination=${lat},${lng}`
  const endereco = new URL(navegacao)
  endereco.searchParams.set('ll', `${lat},${lng}`)
  endereco.searchParams.set('navigate', 'yes')
  return endereco.href
}

export const abrirCaminho = (lugar: Posicao): void => void window.open(enderecoDoCaminho(lugar), '_blank', 'noopener')
