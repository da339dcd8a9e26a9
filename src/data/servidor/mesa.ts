import type { Transacao } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { agoraEmISO } from '../calendario/fuso'
import { anotarNaTrilha } from './trilha'

/**
 * Uma transação sobre os registros de um ambiente: quem age, a que horas e, no mesmo commit, a trilha do que muda. O que
 * ela leu, cada sala põe por cima. Sem `ator`, é o servidor que age sozinho, e a trilha não o conta.
 */
export interface Mesa {
  t: Transacao
  raiz: string
  /** A mesma em tudo o que a transação grava. */
  agora: string
  ator?: Ator | undefined
}

export interface MesaDeAlguem extends Mesa {
  ator: Ator
}

export const abrirMesa = (t: Transacao, ator: Ator): MesaDeAlguem => ({ ...abrirMesaDoServidor(t, ator.orgId), ator })

export const abrirMesaDoServidor = (t: Transacao, ambiente: string): Mesa => ({
  t,
  raiz: `orgs/${ambiente}`,
  agora: agoraEmISO(),
})

type OndeSeGrava = Pick<Mesa, 't' | 'raiz' | 'ator'>

export function criarNaMesa({ t, raiz, ator }: OndeSeGrava, colecao: string, id: string, dados: object): void {
  t.criar(`${raiz}/${colecao}/${id}`, dados)
  if (ator) anotarNaTrilha(t, ator, 'criacao', colecao, id, null, dados)
}

/** `antes` é o registro como se leu nesta transação: dele a trilha tira o que mudou. */
export function mudarNaMesa(
  { t, raiz, ator }: OndeSeGrava,
  colecao: string,
  antes: { id: string },
  campos: object,
): void {
  t.atualizar(`${raiz}/${colecao}/${antes.id}`, campos)
  if (ator) anotarNaTrilha(t, ator, 'alteracao', colecao, antes.id, antes, { ...antes, ...campos })
}

/** O mesmo, e o registro diz quando mudou. */
export const mudarComData: typeof mudarNaMesa = (mesa, colecao, antes, campos) =>
  mudarNaMesa(mesa, colecao, antes, { ...campos, atualizadoEm: new Date() })
