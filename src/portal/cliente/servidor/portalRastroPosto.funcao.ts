/*
 * Returns the path walked by the people on duty at one post, cut to the hours of their shifts. The
 * request is checked first, by days and then by hours, and the post must be among the client's
 * own. The shifts from turnosDosPostos then decide whose points are read and which of them are
 * kept.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { PontoDoRastro } from '@/comunicacao/posicao/compartilhar'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { posicaoValida } from '@/data/mapa/posicao'
import { umId } from '@/data/servidor/umId'
import type { RastroDoPosto } from '../tipos'
import { abre, clienteDoPedido, conferirPeriodo, postosComEquipe, umDia } from './escopo'
import { turnosDosPostos } from './turnosDosPostos'

/** Cada pessoa deixa centenas de pontos por turno. */
const MAXIMO_DE_DIAS = 7

/** Por onde andou quem esteve de serviço num posto, só nas horas do turno: ninguém é seguido até em casa. */
export default funcao({
  entrada: z.object({
    postoId: umId,
    dataDe: umDia,
    dataAte: umDia,
    /** Sem fuso: as horas são as do relógio do negócio. */
    iniISO: z.string().max(40),
    fimISO: z.string().max(40),
    clienteId: umId.optional(),
  }),
  quem: abre('portal-equipe'),
  async executar({ postoId, dataDe, dataAte, iniISO, fimISO, clienteId }, contexto): Promise<RastroDoPosto> {
    conferirPeriodo(dataDe, dataAte, MAXIMO_DE_DIAS)
    const inicio = paraMs(iniISO)
    const fim = paraMs(fimISO)
    // Both instants must be readable before they are compared or turned into days.
    if (inicio === null || fim === null) throw recusa('Confira as horas do período.')
    recusarSe(fim < inicio && 'A hora final vem antes da inicial.')
    // As horas vêm à parte dos dias, e podiam pedir mais do que eles.
    conferirPeriodo(diaNoFuso(inicio), diaNoFuso(fim), MAXIMO_DE_DIAS)
    const { banco, ator } = contexto
    const dono = await clienteDoPedido(contexto, clienteId)
    const postos = await postosComEquipe(contexto, dono)
    // The post is looked for among the client's posts instead of being read by its id, so a post
    // of another client is refused just like one that does not exist.
    const posto = postos.find(({ id }) => id === postoId)
    if (!posto) throw recusa('Este posto não está entre os seus.')

    // An end still to come is brought back to now, so asking at 15:00 for the day up to 18:00
    // covers it until 15:00.
    const periodo = { deMs: inicio, ateMs: Math.min(fim, Date.now()) }
    const servicos = await turnosDosPostos(contexto, dono, [posto], periodo)
    const pessoas = await Promise.all(
      [...agruparPor(servicos, ({ chave }) => chave)].map(async ([chave, turnos]) => {
        // The chave comes from the organisation, the post and the person, so all the shifts in a
        // group share the same accounts and the first one can speak for them.
        const { nome, uids } = turnos[0]!
        // The query can only narrow by whole days. The exact hours are applied to the points
        // afterwards.
        const lidos = uids.length
          ? await banco.buscar<PontoDoRastro>(`orgs/${ator.orgId}/equipe_rastro`, {
              filtros: [
                ['uid', 'in', uids],
                ['dia', '>=', diaNoFuso(periodo.deMs)],
                ['dia', '<=', diaNoFuso(periodo.ateMs)],
              ],
            })
          : []
        const pontos = lidos
          .filter(ponto => {
            // A point has to fall in the period and in at least one shift, whose end is exclusive.
            // With shifts of 08:00 to 12:00 and 13:00 to 17:00, a point at 12:30 is dropped, and
            // so is one at 12:00 sharp.
            const ms = paraMs(ponto.em)
            return (
              posicaoValida(ponto) &&
              ms !== null &&
              ms >= periodo.deMs &&
              ms <= periodo.ateMs &&
              turnos.some(({ deMs, ateMs }) => ms >= deMs && ms < ateMs)
            )
          })
          .map(({ lat, lng, em, precisaoM }) => ({ lat, lng, em, precisaoM: precisaoM ?? null }))
          .sort((a, b) => (a.em < b.em ? -1 : 1))
        return { chave, nome, pontos }
      }),
    )
    // People who were on duty but left no point in those hours are not listed.
    return { postoNome: posto.nome, pessoas: pessoas.filter(({ pontos }) => pontos.length) }
  },
})
