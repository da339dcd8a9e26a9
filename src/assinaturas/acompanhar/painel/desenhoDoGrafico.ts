import { ehDiaIso } from '@/data/calendario/dias'
import { diaEMes, MESES_CURTOS } from '@/data/calendario/textos'

export interface PontoDoGrafico {
  /** Um dia, um mês ou outro texto; não se repete. */
  rotulo: string
  enviados: number
  concluidos: number
}

export const MARGENS = { esquerda: 28, direita: 6, alto: 10, baixo: 20 }

const ENTRE_ROTULOS = 42

const nomeDoMes = (mes: string): string => MESES_CURTOS[Number(mes) - 1] ?? mes

export function textoDoRotulo(rotulo: string): string {
  if (ehDiaIso(rotulo)) return diaEMes(rotulo)
  const [, ano, mes] = /^\d\d(\d\d)-(\d\d)$/.exec(rotulo) ?? []
  return ano && mes ? `${nomeDoMes(mes)}/${ano}` : rotulo
}

/** O topo da escala e os valores com uma linha: poucos documentos têm uma linha para cada um. */
export function escalaDoGrafico(pontos: readonly PontoDoGrafico[]): { topo: number; marcas: number[] } {
  const maior = pontos.reduce((n, { enviados, concluidos }) => Math.max(n, enviados, concluidos), 1)
  if (maior <= 4) return { topo: maior, marcas: Array.from({ length: maior + 1 }, (_, i) => i) }
  const topo = Math.ceil(maior / 4) * 4
  return { topo, marcas: [0, 1, 2, 3, 4].map(quarto => (topo * quarto) / 4) }
}

/** Onde ficam as barras de cada ponto, e quais levam o nome embaixo sem se encostarem. */
export function lugaresDoGrafico(quantos: number, largura: number) {
  const vaga = (largura - MARGENS.esquerda - MARGENS.direita) / quantos
  const passo = Math.max(1, Math.ceil(ENTRE_ROTULOS / vaga))
  const ultimo = quantos - 1
  return {
    vaga,
    barra: Math.min(14, Math.max(1.5, (vaga * 0.8) / 2)),
    comRotulo: (i: number) => i === ultimo || (i % passo === 0 && (ultimo - i) * vaga >= ENTRE_ROTULOS),
  }
}
