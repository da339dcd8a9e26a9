import { ehMapa } from '@nuvem/comum/valores'
import type { Dia } from '../calendario/dias'
import type { LinhaDaBase } from './linhas'

// Resumo cyrb53, de 53 bits. O servidor grava as mesmas chaves: um bit diferente e o piloto não recebe a linha.
function resumoDoTexto(texto: string): number {
  let a = -559038737
  let b = 1103547991
  for (let i = 0; i < texto.length; i++) {
    const unidade = texto.charCodeAt(i)
    a = Math.imul(a ^ unidade, 2654435761)
    b = Math.imul(b ^ unidade, 1597334677)
  }
  a = Math.imul(a ^ (a >>> 16), 2246822507) ^ Math.imul(b ^ (b >>> 13), 3266489909)
  b = Math.imul(b ^ (b >>> 16), 2246822507) ^ Math.imul(a ^ (a >>> 13), 3266489909)
  return 2 ** 32 * (b & 0x1fffff) + (a >>> 0)
}

/** Diz que o ambiente está no degrau da linha sem que a linha, que todos leem, revele quem são os clientes. */
export const chaveDoDegrau = (ambiente: string, linhaId: string): string =>
  resumoDoTexto(`degrau|${ambiente}|${linhaId}`).toString(36).padStart(11, '0')

const liberadaParaTodos = (linha: LinhaDaBase) => (linha.liberadaPara ?? 'todos') === 'todos'

function liberadaParaOAmbiente(linha: LinhaDaBase, ambiente: string): boolean {
  if (liberadaParaTodos(linha)) return true
  if (linha.liberadaPara !== 'ficticio' && linha.liberadaPara !== 'piloto') return false
  if (!ambiente || typeof linha.linhaId !== 'string' || !Array.isArray(linha.degrauChaves)) return false
  return linha.degrauChaves.includes(chaveDoDegrau(ambiente, linha.linhaId))
}

export function linhaAnulada({ desfeita, vigencia }: LinhaDaBase): boolean {
  const { inicio, fim } = vigencia ?? {}
  return desfeita === true || (typeof inicio === 'string' && typeof fim === 'string' && fim < inicio)
}

/** As linhas que este ambiente pode usar; a que um piloto substitui já vem com o fim novo. */
export function linhasLiberadas(linhas: readonly LinhaDaBase[], ambiente: string): LinhaDaBase[] {
  const liberadas = linhas.filter(
    linha => ehMapa(linha) && liberadaParaOAmbiente(linha, ambiente) && !linhaAnulada(linha),
  )
  const fins = new Map<string, Dia>()
  for (const linha of liberadas) {
    const { linhaId, fimNovo } = linha.fechaAoValerParaTodos ?? {}
    if (!liberadaParaTodos(linha) && typeof linhaId === 'string' && typeof fimNovo === 'string')
      fins.set(linhaId, fimNovo)
  }
  return liberadas
    .map(linha => {
      const fim = fins.get(linha.linhaId)
      const jaAcabaAntes = typeof linha.vigencia?.fim === 'string' && fim !== undefined && linha.vigencia.fim <= fim
      return fim === undefined || jaAcabaAntes ? linha : { ...linha, vigencia: { ...linha.vigencia, fim } }
    })
    .filter(linha => !linhaAnulada(linha))
}
