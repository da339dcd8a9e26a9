/*
 * Reads and writes a night stored as two documents under the same id, the event in eventos and its
 * money in eventos_valores. Reading joins them, and lerNoiteDaPessoa then checks the person's
 * reach on the joined record. Writing splits them again within one transaction. gravarNoite goes
 * through guardarNoite and adds a trail entry for each half; guardarNoite called directly leaves
 * no trail.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { abrirMesa, type MesaDeAlguem } from '@/data/servidor/mesa'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { Evento, ValoresDoEvento } from '../../tipos'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import type { AutorDoHistorico } from '../historicoDoEvento'
import { juntarValoresDoEvento, separarValoresDoEvento } from '../valores'
import { lerPresencas } from './presencasDaNoite'

const caminhos = (ambiente: string, id: string) => ({
  evento: `orgs/${ambiente}/eventos/${id}`,
  valores: `orgs/${ambiente}/eventos_valores/${id}`,
})

/** A noite como está guardada, com o dinheiro dentro: o servidor faz a conta sobre ela, e não sobre a da página. */
export async function lerNoite(t: Transacao, ambiente: string, id: string): Promise<Evento | null> {
  const onde = caminhos(ambiente, id)
  const evento = await t.ler<Evento>(onde.evento)
  const valores = await t.ler<ValoresDoEvento>(onde.valores)
  // Without the event the result is null, even if its values exist. Without the values, the join
  // falls back to whatever money the event itself still carries, or zero.
  return evento && juntarValoresDoEvento(evento, valores)
}

export async function lerNoiteDaPessoa(t: Transacao, ator: Ator, id: string): Promise<Evento> {
  const evento = await lerNoite(t, ator.orgId, id)
  // A missing night and one out of reach get the same refusal, so the answer does not tell which
  // it was.
  if (!evento || !estaAoAlcance('eventos', ator, { id, dados: { ...evento } }))
    throw recusa('Este evento não existe mais.')
  return evento
}

/** Uma noite na mesa de quem age nela. */
export interface NoiteNaMesa extends MesaDeAlguem {
  evento: Evento
  presencas: readonly PresencaDeEvento[]
}

export const porANoiteNaMesa = async (t: Transacao, ator: Ator, eventoId: string): Promise<NoiteNaMesa> => ({
  ...abrirMesa(t, ator),
  evento: await lerNoiteDaPessoa(t, ator, eventoId),
  presencas: await lerPresencas(t, ator.orgId, eventoId),
})

/** Grava a noite e o dinheiro dela no mesmo commit. */
export function guardarNoite(t: Transacao, ambiente: string, noite: Evento) {
  const onde = caminhos(ambiente, noite.id)
  const separada = separarValoresDoEvento(noite)
  const { id, ...evento } = separada.evento
  // The values are null only when the second argument is false, which is not passed here. The
  // place and day are copied because eventos_valores is itself queried by day.
  const valores = { ...separada.valores!, localId: noite.localId, data: noite.data }
  t.gravar(onde.evento, evento)
  t.gravar(onde.valores, valores)
  return { evento: separada.evento, valores }
}

/** O mesmo, contando na trilha o que mudou em cada um. */
export function gravarNoite(t: Transacao, ator: Ator, antes: Evento | null, depois: Evento): void {
  const { id } = depois
  const { evento, valores } = guardarNoite(t, ator.orgId, depois)
  // The earlier night is split too, so the eventos entry compares halves of the same kind and its
  // money goes to the other entry.
  const era = antes && separarValoresDoEvento(antes)
  const acao = antes ? 'alteracao' : 'criacao'
  anotarNaTrilha(t, ator, {
    acao,
    colecao: 'eventos',
    docId: id,
    antes: era ? { ...era.evento } : null,
    depois: { ...evento },
  })
  anotarNaTrilha(t, ator, {
    acao,
    colecao: 'eventos_valores',
    docId: id,
    antes: era ? { ...era.valores } : null,
    depois: valores,
  })
}

export const autorDoHistorico = ({ nome, uid, noAplicativo }: Ator): AutorDoHistorico => ({
  por: nome,
  porId: uid,
  onde: noAplicativo ? 'aplicativo' : 'computador',
})
