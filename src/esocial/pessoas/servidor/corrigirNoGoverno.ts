import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { agoraEmISO } from '@/data/calendario/fuso'
import { entradaNaFila } from '../../eventos/servidor/dependencias'
import { pedirExclusao } from '../../eventos/servidor/exclusao'
import { type MesaDoEsocial, naMesa } from '../../eventos/servidor/mesa'
import { conferirQuePodeSeguir } from '../../eventos/servidor/pedidoSobreEvento'
import { retirarEvento } from '../../eventos/servidor/rascunhos'
import type { EventoEsocial } from '../../tipos'
import type { EventoDaPessoa } from '../vinculo'

/** Quem pediu a correção já a aprovou. */
export async function porNaFila(mesa: MesaDoEsocial, evento: EventoEsocial<object>): Promise<void> {
  await conferirQuePodeSeguir(mesa, evento)
  if (evento.situacao !== 'rascunho') return
  const aprovacao = { aprovadoEm: agoraEmISO(), aprovadoPorNome: mesa.ator?.nome }
  mesa.gravarEvento({ ...evento, ...(await entradaNaFila(mesa, evento)), ...aprovacao })
}

/** Cada exclusão espera o aceite da anterior. Devolve os ids dos S-3000, na mesma ordem. */
export async function excluirEmOrdem(
  mesa: MesaDoEsocial,
  alvos: readonly { id: string }[],
  motivo: string,
): Promise<string[]> {
  const ids: string[] = []
  for (const { id } of alvos) {
    const alvo = (await mesa.evento(id))!
    const mais = { motivo, dependeDe: ids.slice(-1), cancelaContratacao: alvo.codigo === 'S-2200' }
    const { evento } = await pedirExclusao(mesa, alvo, mais)
    await porNaFila(mesa, evento)
    ids.push(evento.id)
  }
  return ids
}

interface Correcao<Plano, Resposta> {
  motivo: string
  planejar(mesa: MesaDoEsocial): Promise<Plano>
  executar(mesa: MesaDoEsocial, plano: Plano, descartados: string[]): Promise<Resposta>
}

/**
 * Uma transação não vê o que gravou: a primeira tira do caminho os eventos parados, e a segunda, com o plano refeito,
 * pede o que vai ao governo. Interrompido no meio, basta repetir o pedido.
 */
export async function corrigirNoGoverno<Plano extends { travas: string[]; descartar: EventoDaPessoa[] }, Resposta>(
  contexto: Contexto,
  { motivo, planejar, executar }: Correcao<Plano, Resposta>,
): Promise<Resposta> {
  async function planoSemTravas(mesa: MesaDoEsocial) {
    const plano = await planejar(mesa)
    if (plano.travas.length) throw new RecusaDoEsocial(plano.travas.join(' '))
    return plano
  }
  const descartados = await naMesa(contexto, async mesa => {
    const { descartar } = await planoSemTravas(mesa)
    for (const evento of descartar) await retirarEvento(mesa, evento, 'cancelado', motivo)
    return descartar.map(({ id }) => id)
  })
  return naMesa(contexto, async mesa => executar(mesa, await planoSemTravas(mesa), descartados))
}
