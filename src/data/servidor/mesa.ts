import type { CamposDe, PartesDe } from '@nuvem/comum/colecoes'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { agoraEmISO } from '../calendario/fuso'
import { semIndefinidos } from '../gravacao/dados'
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

export function criarNaMesa<Nome extends string>(
  { t, raiz, ator }: OndeSeGrava,
  colecao: Nome,
  id: string,
  dados: CamposDe<Nome>,
): void {
  t.criar<string>(`${raiz}/${colecao}/${id}`, dados)
  if (ator) anotarNaTrilha(t, ator, { acao: 'criacao', colecao, docId: id, antes: null, depois: dados })
}

/** `antes` é o registro como se leu nesta transação: dele a trilha tira o que mudou. */
export function mudarNaMesa<Nome extends string>(
  { t, raiz, ator }: OndeSeGrava,
  colecao: Nome,
  antes: { id: string },
  campos: PartesDe<Nome>,
): void {
  t.atualizar<string>(`${raiz}/${colecao}/${antes.id}`, campos)
  if (ator)
    anotarNaTrilha(t, ator, { acao: 'alteracao', colecao, docId: antes.id, antes, depois: { ...antes, ...campos } })
}

// O mesmo, nas coleções em que cada registro diz quando nasceu e quando mudou. Um campo `undefined` não se grava.

export function criarComData<Nome extends string>(
  mesa: OndeSeGrava,
  colecao: Nome,
  { id, ...dados }: CamposDe<Nome> & { id: string },
): void {
  const agora = new Date()
  criarNaMesa<string>(mesa, colecao, id, { ...semIndefinidos(dados), criadoEm: agora, atualizadoEm: agora })
}

export const mudarComData: typeof mudarNaMesa = (mesa, colecao, antes, campos) =>
  mudarNaMesa<string>(mesa, colecao, antes, { ...campos, atualizadoEm: new Date() })

/** Grava o registro inteiro: o campo que vem `undefined` sai dele. */
export function gravarComData<Nome extends string>(
  { t, raiz, ator }: OndeSeGrava,
  colecao: Nome,
  antes: { id: string } | null,
  { id, ...depois }: CamposDe<Nome> & { id: string },
): void {
  const dados = semIndefinidos(depois)
  t.gravar<string>(`${raiz}/${colecao}/${id}`, { ...dados, atualizadoEm: new Date() })
  if (!ator) return
  // O que sai do registro, só a trilha fica a dizê-lo.
  const queSaem = Object.keys(antes ?? {}).flatMap(campo => (Object.hasOwn(dados, campo) ? [] : [[campo, null]]))
  const naTrilha = { ...Object.fromEntries(queSaem), ...dados }
  anotarNaTrilha(t, ator, { acao: antes ? 'alteracao' : 'criacao', colecao, docId: id, antes, depois: naTrilha })
}
