/*
 * Answers who is on duty right now at each post of one client, and where each of them last
 * reported being. The handler settles the client, then its posts, then the shifts covering this
 * instant, and reads the positions of all the accounts involved in one query. pessoaNoMapa joins
 * one shift to those positions and yields nothing when none is usable, so a post can come back
 * with an empty list of people.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { PosicaoAoVivo } from '@/comunicacao/posicao/posicaoAoVivo'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { julgarLugar, TOLERANCIAS } from '@/data/mapa/lugar'
import { posicaoValida } from '@/data/mapa/posicao'
import { umId } from '@/data/servidor/umId'
import { compararTexto } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import type { EquipeDoPosto, PessoaNoMapa } from '../tipos'
import { abre, clienteDoPedido, eraDoCliente, postosComEquipe } from './escopo'
import { type ServicoComContas, turnosDosPostos } from './turnosDosPostos'

/**
 * Gives a list of zero or one so the caller's flatMap drops whoever has no position. Positions
 * from before the shift's deMs are discarded, and an em that cannot be parsed counts as 0, so it
 * falls before the start as well.
 */
function pessoaNoMapa(
  { geo }: Posto,
  { chave, nome, papel, uids, deMs }: ServicoComContas,
  posicoes: ReadonlyMap<string, PosicaoAoVivo>,
): PessoaNoMapa[] {
  // Quem tem duas contas está onde falou por último; o que se soube antes do turno é da vida dela.
  const [onde] = uids
    .flatMap(uid => posicoes.get(uid) ?? [])
    .filter(posicao => posicaoValida(posicao) && (paraMs(posicao.em) ?? 0) >= deMs)
    .sort((a, b) => (a.em < b.em ? 1 : -1))
  if (!onde) return []
  const { lat, lng, em, precisaoM } = onde
  // A post without geo gets no verdict, and a verdict other than 'aqui' or 'longe' sets neither
  // field. A missing noPosto therefore means not known, which is different from false.
  const julgado = geo ? julgarLugar(geo, onde, TOLERANCIAS.visita) : null
  return [
    {
      chave,
      nome,
      papel,
      lat,
      lng,
      em,
      precisaoM: precisaoM || null,
      ...(julgado?.onde === 'aqui' && { noPosto: true }),
      ...(julgado?.onde === 'longe' && { noPosto: false, distanciaM: Math.round(julgado.distanciaM!) }),
    },
  ]
}

/** Quem está de serviço agora nos postos de um cliente, e onde. */
export default funcao({
  entrada: z.object({ clienteId: umId.optional() }),
  quem: abre('portal-equipe'),
  async executar({ clienteId }, contexto): Promise<EquipeDoPosto[]> {
    const { banco, ator } = contexto
    const agora = Date.now()
    const dono = await clienteDoPedido(contexto, clienteId)
    const postos = await postosComEquipe(contexto, dono)
    // The window is one millisecond wide. Since turnosDosPostos compares strictly, a shift
    // starting exactly now is in and one ending exactly now is out.
    const deAgora = await turnosDosPostos(contexto, dono, postos, { deMs: agora, ateMs: agora + 1 })
    // Quem emenda dois turnos está nos dois enquanto eles se sobrepõem.
    const servicos = [...new Map(deAgora.map(servico => [servico.chave, servico])).values()]
    const uids = servicos.flatMap(servico => servico.uids)
    // The position documents are keyed by account id, which is why the map can be read by uid.
    // With no accounts the query is skipped.
    const posicoes = mapaPorId(
      uids.length
        ? await banco.buscar<PosicaoAoVivo & { id: string }>(`orgs/${ator.orgId}/equipe_localizacoes`, {
            filtros: [[CAMPO_ID, 'in', uids]],
          })
        : [],
    )
    return postos
      .toSorted((a, b) => compararTexto(a.nome, b.nome))
      .map(posto => ({
        id: posto.id,
        nome: posto.nome,
        // Do que já foi dele só se escolhe o caminho dos dias de então.
        ...(eraDoCliente(posto, dono, diaNoFuso(agora)) &&
          posicaoValida(posto.geo) && {
            cerca: { lat: posto.geo.lat, lng: posto.geo.lng, raioM: posto.geo.raioM },
          }),
        pessoas: servicos
          .filter(({ postoId }) => postoId === posto.id)
          .flatMap(servico => pessoaNoMapa(posto, servico, posicoes)),
      }))
  },
})
