import type { AutorDaGravacao, TabelaDeAcesso } from '../comum/acesso'
import type { RegrasDeArquivos } from '../comum/arquivos'
import type { Escrita } from '../comum/escrita'
import type { DadosCrus } from '../comum/valores'
import type { Guarda } from './armazem/guardas'
import type { Mudanca, MudancasDoAmbiente, Perguntas } from './armazem/porta'
import type { ClassificarArquivo } from './arquivos/espaco'
import type { Banco, Transacao } from './banco'
import type { Conta } from './contas/contas'
import type { ModulosDasSalas } from './funcoes/registro'

/** Quem age. A plataforma só precisa disto; `src/servidor.ts` junta a esta interface o que as salas sabem dele. */
export interface Ator extends AutorDaGravacao {
  /** "" para a conta que ainda não foi posta num ambiente. */
  orgId: string
  /** A televisão da parede: só chama as funções que dizem que a atendem. */
  soOlha: boolean
  /** O que ele pode muda sozinho neste instante, sem que nada seja gravado: é então montado de novo. */
  valeAte?: number
}

export interface ContaDeQuemAge {
  uid: string
  /** Só o endereço confirmado. */
  email: string | null
  anonima: boolean
  marcas: Readonly<Record<string, unknown>>
  daEquipe: boolean
  /** Existe e não foi desativada. */
  ativa: boolean
  /** Quando esta sessão passou pelo segundo fator. Só se sabe da conta que visita. */
  segundoFatorEm: number | null
}

/**
 * Uma coleção pequena do ambiente, ou um documento dele, por id; "" é o registro do próprio ambiente. Quando o que se leu
 * muda, o ator é montado de novo. O que se pede pela primeira vez vem vazio até chegar do banco: vazio nunca pode dar mais direitos.
 */
export type LerDoAmbiente = (caminho: string) => ReadonlyMap<string, DadosCrus>

export type AcertoAosPoucos = (banco: Banco, sinal: AbortSignal) => Promise<void>

/** Tudo o que o servidor sabe do sistema que roda nele. */
export interface Salas {
  acesso: TabelaDeAcesso<Ator>
  arquivos: RegrasDeArquivos<Ator>
  modulos: ModulosDasSalas
  guardas?: readonly Guarda[]
  /**
   * Os documentos novos que entram, no ambiente dela, com uma gravação de página: `mudancas` é o que ela muda, e `escritas`, o
   * que a página pediu.
   */
  juntar?: (quem: Ator, mudancas: MudancasDoAmbiente, escritas: readonly Escrita[]) => Perguntas<Mudanca[]>
  /**
   * O que falta aos registros de antes de uma versão, por nome: cada acerto corre uma vez, antes de o servidor atender alguém. O
   * banco que recebe só guarda: nada muda com o que ele grava.
   */
  acertos?: Readonly<Record<string, (banco: Banco) => Promise<void>>>
  /**
   * O mesmo, para o que leva tempo e pode esperar: corre com as pessoas já a trabalhar, em passos curtos. Parado a meio, recomeça
   * na partida seguinte, e dois processos podem fazê-lo a par: repetido, não pode fazer dano.
   */
  acertosAosPoucos?: Readonly<Record<string, AcertoAosPoucos>>
  quemAge: (conta: ContaDeQuemAge, ambiente: string, ler: LerDoAmbiente) => Ator
  /** A conta que não é de ambiente nenhum e pede um de cada vez: `quemAge` a admite nele, ou a deixa com `orgId` vazio. */
  visita: (marcas: ContaDeQuemAge['marcas']) => boolean
  classificarArquivo: ClassificarArquivo
  /** A tela a que um link de confirmação pode voltar, dada a que foi pedida. */
  destinoSeguro: (pedido: string) => string
  /** O e-mail de uma conta mudou sem ninguém da empresa lhe mexer: o que as salas guardam dele muda no mesmo commit. */
  aoMudarDeEmail?: (t: Transacao, conta: Conta) => Promise<void>
}
