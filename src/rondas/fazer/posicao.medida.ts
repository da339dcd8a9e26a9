import type { Medir } from '@ferramentas/medidas/medida'
import { codificar } from '@nuvem/comum/valores'
import type { PosicaoDaRonda } from '../tipos'
import { comPosicao } from './gravarVolta'

const INICIO = Date.parse('2026-06-10T22:00:00Z')
const MINUTO = 60_000

/** Quem fica no posto base: o GPS treme, e a cada minuto há uma leitura que conta. */
const posicao = (minuto: number): PosicaoDaRonda => ({
  lat: -22.903_512 + (minuto % 7) / 1e5,
  lng: -43.209_634,
  em: new Date(INICIO + minuto * MINUTO).toISOString(),
  precisaoM: 9,
  origem: 'tela',
})

/** Os bytes que o telefone manda com mais uma posição, depois de tantos minutos de serviço. */
function bytesNoMinuto(minuto: number): number {
  const trilha = Array.from({ length: minuto }, (_, n) => posicao(n))
  const { lat, lng, em } = posicao(minuto)
  const ultimaPosicao = trilha.at(-1) ?? null
  const campos = comPosicao({ trilha, ultimaPosicao }, { lat, lng, precisaoM: 9 }, em, 'k3JfQ9')
  if (!campos[0]?.trilha) throw new Error('A posição não entrou na trilha: não há o que medir.')
  return JSON.stringify(codificar(campos)).length
}

export const medir: Medir = async () => [
  {
    nome: 'os bytes de uma posição na décima hora de um posto base ÷ no primeiro minuto',
    valor: bytesNoMinuto(600) / bytesNoMinuto(1),
    limite: 1.5,
  },
]
