import type { ConsultaCrua, DocumentoCru } from './consulta'
import type { ErroEmTransito } from './erros'
import type { Gravacao } from './escrita'

/**
 * O canal vivo: uma conexão por aba, mensagens JSON. `n` liga pedido e resposta; o de uma escuta vale até "parar".
 *
 * Quatro promessas sustentam a página:
 * - toda mudança chega às escutas da conexão antes da resposta "gravado" da gravação que a causou;
 * - o que um mesmo commit mudou chega numa mensagem só, para todas as escutas da conexão;
 * - depois do retrato chega, na ordem, tudo o que mudou a resposta depois da `seq` dele;
 * - as gravações de uma conexão são feitas na ordem em que chegaram.
 */
export type DoCliente =
  /**
   * A primeira mensagem, repetida a cada token novo; sem token, ou com um vencido, nada mais é aceito.
   * `historia`: a última que esta página viu.
   */
  | { t: 'entrar'; token: string; ambiente?: string; historia?: string }
  /** `desde`: a sequência até onde a página já conhece a resposta; o servidor manda só a diferença, se puder. */
  | { t: 'ouvir'; n: number; consulta: ConsultaCrua; desde?: number; acesso?: string }
  | { t: 'parar'; n: number }
  | { t: 'ler'; n: number; consulta: ConsultaCrua }
  | { t: 'contar'; n: number; consulta: ConsultaCrua }
  | { t: 'gravar'; n: number; gravacao: Gravacao }
  /** Responde "alcancou" quando esta conexão já recebeu tudo até a sequência dada do ambiente. */
  | { t: 'alcancar'; n: number; ambiente: string; seq: number }
  | { t: 'sinal' }

export type DoServidor =
  /**
   * `vale`: se a história é outra, até que sequência de cada ambiente ainda serve o que a página conhecia; o resto ela
   * lê de novo. Um servidor mais velho do que a página não o diz, e então nada serve. `agora`: que horas são.
   */
  | { t: 'entrou'; uid: string; historia: string; vale?: Record<string, number>; agora?: number }
  /**
   * A resposta de uma consulta, em partes de alguns centos de documentos; `fim` marca a última.
   * `inteira`: a página esquece o que tinha e fica com isto; senão soma `docs` e tira `sairam`.
   */
  | {
      t: 'retrato'
      n: number
      seq: number
      /** O que a pessoa podia ver ao receber esta resposta; volta com `desde`, e se mudou a diferença não basta. */
      acesso: string
      inteira: boolean
      fim: boolean
      docs: DocumentoCru[]
      sairam: string[]
    }
  | { t: 'mudou'; seq: number; ambiente: string; escutas: { n: number; docs: DocumentoCru[]; sairam: string[] }[] }
  | { t: 'contagem'; n: number; total: number }
  /** `seqs`: a sequência que a gravação recebeu em cada ambiente que tocou. */
  | { t: 'gravado'; n: number; seqs: Record<string, number> }
  | { t: 'alcancou'; n: number }
  | { t: 'erro'; n: number; erro: ErroEmTransito }
  /** A sessão acabou ou o acesso mudou: a página pede outro token, ou volta à entrada. */
  | { t: 'saiu'; erro: ErroEmTransito }
  | { t: 'sinal' }

export const LIMITE_DA_MENSAGEM = 4 * 1_048_576
/** Um token, com folga: é tudo o que tem a dizer quem não entrou, ou entrou anônimo e sem ambiente. */
export const MENSAGEM_DE_UM_ESTRANHO = 16_384
