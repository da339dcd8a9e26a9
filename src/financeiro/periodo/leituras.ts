import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { mensagemDeErro } from '@/sessao/erros/frases'

export interface EstadoDaLeitura {
  carregando: boolean
  /** A frase a mostrar no lugar dos números. */
  erro: string | null
}

type Leitura = Omit<RespostaDaColecao<unknown>, 'data'> | { carregando: boolean; erro?: Error | string | null }

function falhaDe(leitura: Leitura): string | null {
  const falha = 'loading' in leitura ? (leitura.error ?? leitura.semAcesso) : leitura.erro
  return falha instanceof Error ? mensagemDeErro(falha) : falha || null
}

/** Um relatório só vale com tudo lido: a leitura que falha, ou é recusada, não vira zero. */
export function estadoDasLeituras(...leituras: Leitura[]): EstadoDaLeitura {
  const erro = leituras.map(falhaDe).find(Boolean) ?? null
  return { erro, carregando: !erro && leituras.some(uma => ('loading' in uma ? uma.loading : uma.carregando)) }
}
