import { ehMapa } from '@nuvem/comum/valores'
import { soma } from '@/data/empresa/somaDe'
import { hexadecimalAoAcaso } from '@/data/texto/aoAcaso'

export const MAXIMO_DE_SLIDES = 60
const MENOR_LEITURA_MS = 1_000

export interface RelatoDeLeitura {
  /** O que se leu de cada slide desde que a apresentação abriu. */
  ms: number[]
  fim: boolean
}

export const novaSessaoDeLeitura = (): string => hexadecimalAoAcaso(16)

/** O que a apresentação mandou à página que a mostra; nulo para o que não é um relato de leitura. */
export function lerRelato(mensagem: unknown): RelatoDeLeitura | null {
  const leitura = ehMapa(mensagem) ? mensagem.tkLeitura : null
  if (!ehMapa(leitura) || !Array.isArray(leitura.ms)) return null
  if (!leitura.ms.length || leitura.ms.length > MAXIMO_DE_SLIDES) return null
  const ms = leitura.ms.map(um => (typeof um === 'number' && Number.isFinite(um) && um > 0 ? Math.round(um) : 0))
  return { ms, fim: leitura.fim === true }
}

/** Passa adiante cada relato que diz algo novo. O que não chegou ao servidor vai com o seguinte. */
export function repassadorDeLeituras(enviar: (relato: RelatoDeLeitura) => Promise<unknown>) {
  let ultimoTotal = -1
  return async (mensagem: unknown): Promise<void> => {
    const relato = lerRelato(mensagem)
    if (!relato) return
    const total = soma(relato.ms)
    if (total < MENOR_LEITURA_MS || (total === ultimoTotal && !relato.fim)) return
    ultimoTotal = total
    try {
      await enviar(relato)
    } catch (erro) {
      console.warn('link da proposta: leitura não registrada (tenta de novo no próximo envio)', erro)
      ultimoTotal = -1
    }
  }
}
