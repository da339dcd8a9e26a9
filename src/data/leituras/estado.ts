import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { RespostaDaColecao } from './colecoes'

type Andamento = Pick<RespostaDaColecao<unknown>, 'loading' | 'error'>

/** Várias leituras como uma só, para o gancho que as passa adiante: quem mostra a falha é que diz o que se lia. */
export const juntarLeituras = (...leituras: readonly Andamento[]): { carregando: boolean; erro: Error | null } => ({
  carregando: leituras.some(({ loading }) => loading),
  erro: leituras.find(({ error }) => error)?.error ?? null,
})

export interface EstadoDaLeitura {
  carregando: boolean
  /** A frase a mostrar no lugar do que se leria. */
  erro: string | null
}

export type Leitura = Omit<RespostaDaColecao<unknown>, 'data'> | { carregando: boolean; erro?: Error | string | null }

function falhaDe(leitura: Leitura, oQueSeFazia?: string): string | null {
  const falha = 'loading' in leitura ? (leitura.error ?? leitura.semAcesso) : leitura.erro
  return falha instanceof Error ? mensagemDeErro(falha, oQueSeFazia) : falha || null
}

const corre = (leitura: Leitura): boolean => ('loading' in leitura ? leitura.loading : leitura.carregando)

/** O que uma tela mostra só vale com tudo lido: a leitura que falha, ou é recusada, não vira zero nem "nenhum". */
export function estadoDasLeituras(...leituras: readonly Leitura[]): EstadoDaLeitura {
  const erro = leituras.map(uma => falhaDe(uma)).find(Boolean) ?? null
  return { erro, carregando: !erro && leituras.some(corre) }
}

/** O de uma leitura só, com o que se lia na frase da falha: "os postos". */
export function estadoAoLer(oQue: string, leitura: Leitura): EstadoDaLeitura {
  const erro = falhaDe(leitura, `ler ${oQue}`)
  return { erro, carregando: !erro && corre(leitura) }
}

/** Por que ainda não se grava, se imprime ou se manda ao banco uma conta feita do que se lê; nulo quando já se pode. */
export const oQueFaltaLer = ({ carregando, erro }: EstadoDaLeitura): string | null =>
  erro || (carregando ? 'Ainda carregando — tente de novo em instantes.' : null)

/**
 * Para o que se grava ou se imprime também sem um registro: quem não o pode ler segue sem ele, e só seguram as leituras que
 * ainda correm ou que falharam.
 */
export const seTiverAcesso = ({ loading, error }: Andamento): Andamento => ({
  loading,
  error: classeDoErro(error) === 'permission-denied' ? null : error,
})
