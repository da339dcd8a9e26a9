import type { Posicao } from '../posicao'
import type { PontoAgrupado } from '../rastro'

const MIN_LEITURAS_NOVAS = 5
const INTERVALO_ENTRE_TENTATIVAS_MS = 120_000
export const MAX_CHAVES_NO_CACHE = 200

export interface TrilhaNasVias {
  /** O caminho pelas ruas, e até que leitura ele vai. */
  resultado?: { caminho: Posicao[]; ate: string }
  emVoo?: boolean
  ultimo?: { em: number; ok: boolean; ultimaLeituraEm: string; leituras: number }
}

type Encaixar = (linha: readonly PontoAgrupado[]) => Promise<Posicao[] | null>

const depoisDe = (linha: readonly PontoAgrupado[], instante: string) => linha.filter(({ em }) => em > instante)

/** Cada pergunta é paga: uma trilha que cresce só é encaixada de novo quando já mudou o bastante. */
function horaDePerguntar({ emVoo, ultimo }: TrilhaNasVias, linha: readonly PontoAgrupado[], agora: number): boolean {
  if (linha.length < 2 || emVoo) return false
  if (!ultimo) return true
  if (agora - ultimo.em < INTERVALO_ENTRE_TENTATIVAS_MS) return false
  if (!ultimo.ok) return true
  const novas = ultimo.ultimaLeituraEm ? depoisDe(linha, ultimo.ultimaLeituraEm).length : linha.length - ultimo.leituras
  return novas >= MIN_LEITURAS_NOVAS
}

/** O caminho pelas ruas e, dali em diante, o que o GPS mediu: a linha acompanha o carro entre duas perguntas. */
export function comAPonta({ resultado }: TrilhaNasVias, linha: readonly PontoAgrupado[]): Posicao[] | null {
  if (!resultado || resultado.caminho.length < 2) return null
  return [...resultado.caminho, ...depoisDe(linha, resultado.ate).map(({ lat, lng }) => ({ lat, lng }))]
}

const NENHUMA: TrilhaNasVias = {}

/** O que já se sabe de cada trilha, dividido por todos os mapas da página. */
export function criarTrilhasNasVias(encaixar: Encaixar, agora: () => number = Date.now) {
  const trilhas = new Map<string, TrilhaNasVias>()
  const ouvintes = new Set<() => void>()

  function guardar(chave: string, trilha: TrilhaNasVias) {
    if (!trilhas.has(chave) && trilhas.size >= MAX_CHAVES_NO_CACHE) trilhas.delete(trilhas.keys().next().value!)
    trilhas.set(chave, trilha)
  }
  const ler = (chave: string): TrilhaNasVias => trilhas.get(chave) ?? NENHUMA

  return {
    ler,
    ouvir(ouvinte: () => void) {
      ouvintes.add(ouvinte)
      return () => void ouvintes.delete(ouvinte)
    },
    async atualizar(chave: string, linha: readonly PontoAgrupado[]): Promise<void> {
      const em = agora()
      if (!horaDePerguntar(ler(chave), linha, em)) return
      guardar(chave, { ...ler(chave), emVoo: true })
      const caminho = await encaixar(linha).catch(() => null)
      const ate = linha.at(-1)?.em ?? ''
      guardar(chave, {
        resultado: caminho ? { caminho, ate } : ler(chave).resultado,
        ultimo: { em, ok: caminho !== null, ultimaLeituraEm: ate, leituras: linha.length },
      })
      for (const avisar of ouvintes) avisar()
    },
  }
}
