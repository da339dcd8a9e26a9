import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { comInicialMaiuscula } from '../texto/basico'
import type { Andamento, RespostaDaColecao } from './colecoes'

const seFaltaAtualizar = (leituras: readonly Pick<Andamento, 'porAtualizar'>[]): Pick<Andamento, 'porAtualizar'> =>
  leituras.some(({ porAtualizar }) => porAtualizar) ? { porAtualizar: true } : {}

/** Várias leituras como uma só, para o gancho que as passa adiante: quem mostra a falha é que diz o que se lia. */
export const juntarLeituras = (...leituras: readonly Andamento[]): Andamento => ({
  carregando: leituras.some(({ carregando }) => carregando),
  erro: leituras.find(({ erro }) => erro)?.erro ?? null,
  ...seFaltaAtualizar(leituras),
})

export interface EstadoDaLeitura extends Omit<Andamento, 'erro'> {
  /** A frase a mostrar no lugar do que se leria. */
  erro: string | null
}

export const TUDO_LIDO: EstadoDaLeitura = { carregando: false, erro: null }

export interface Leitura extends Omit<Andamento, 'erro'>, Pick<RespostaDaColecao<unknown>, 'semAcesso'> {
  erro?: Error | string | null
}

function falhaDe(leitura: Leitura, oQueSeFazia?: string): string | null {
  const falha = leitura.erro ?? leitura.semAcesso
  return falha instanceof Error ? mensagemDeErro(falha, oQueSeFazia) : falha || null
}

/** O que uma tela mostra só vale com tudo lido: a leitura que falha, ou é recusada, não vira zero nem "nenhum". */
export function estadoDasLeituras(...leituras: readonly Leitura[]): EstadoDaLeitura {
  const erro = leituras.map(uma => falhaDe(uma)).find(Boolean) ?? null
  return { erro, carregando: !erro && leituras.some(({ carregando }) => carregando), ...seFaltaAtualizar(leituras) }
}

/** O de uma leitura só, com o que se lia na frase da falha: "os postos". */
export function estadoAoLer(oQue: string, leitura: Leitura): EstadoDaLeitura {
  const erro = falhaDe(leitura, `ler ${oQue}`)
  return { erro, carregando: !erro && leitura.carregando, ...seFaltaAtualizar([leitura]) }
}

/** No lugar de "esta ordem": a leitura que falhou, e a que ficou sem sinal, não dizem que ela não existe. */
export const porQueNaoAparece = (
  { erro, semCopia }: { erro?: unknown; semCopia?: boolean },
  registro: string,
  naoExiste = `${comInicialMaiuscula(registro)} não existe mais.`,
): string =>
  (!!erro && mensagemDeErro(erro, `ler ${registro}`)) ||
  (semCopia && `Sem sinal, ${registro} não está neste aparelho.`) ||
  naoExiste

/** Por que ainda não se grava, se imprime ou se manda ao banco uma conta feita do que se lê; nulo quando já se pode. */
export const oQueFaltaLer = ({ carregando, erro, porAtualizar }: EstadoDaLeitura): string | null =>
  erro || (carregando || porAtualizar ? 'Ainda carregando — tente de novo em instantes.' : null)

/**
 * Para o que se grava ou se imprime também sem um registro: quem não o pode ler segue sem ele, e só seguram as leituras que
 * ainda correm ou que falharam.
 */
export const seTiverAcesso = ({ carregando, erro, ...leitura }: Andamento): Andamento => ({
  carregando,
  ...seFaltaAtualizar([leitura]),
  erro: classeDoErro(erro) === 'permission-denied' ? null : erro,
})
