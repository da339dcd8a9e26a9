/*
 * Records that one crew member received or gave back their weapon, vest and ammunition, as an
 * entry on the mission. What the request alone can answer is checked before the transaction; the
 * mission's status, which another call may change, is checked inside it. The entry goes under the
 * caller's own uid, and the weapon and vest are copied from the crew list, so the request can't
 * choose them.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { faltasDaCautela } from '../../escolta/partidaEVolta'
import { abrirEscolta, caminhoDaEscolta } from '../../escolta/servidor/abrirEscolta'
import { acaoDaEscolta } from '../../escolta/servidor/acao'
import type { CautelaDaEscolta } from '../../escolta/tipos'
import { conferirFotos } from './conferirFotos'

const umaFoto = z.string().max(400)

export default acaoDaEscolta({
  entrada: z.object({
    escoltaId: umId,
    momento: z.enum(['saida', 'volta']),
    cargas: z.number().int().min(0).max(99),
    fotos: z.object({ arma: umaFoto, colete: umaFoto, municao: umaFoto }),
    pessoa: z.string().trim().max(200),
    integra: z.boolean().optional(),
    avaria: z.string().trim().max(500).optional(),
  }),
  async executar({ escoltaId, momento, cargas, fotos, pessoa, ...naVolta }, { banco, ator }) {
    // Only a return has a condition: on 'saida' a sent integra is dropped, and a return that omits
    // it reaches faltasDaCautela as null.
    const integra = momento === 'volta' ? (naVolta.integra ?? null) : null
    // The damage text is kept only when integra is exactly false: integra true with avaria 'sobra'
    // stores ''.
    const avaria = (integra === false && naVolta.avaria) || ''
    recusarSe(faltasDaCautela({ momento, fotos, pessoa, integra, avaria })[0])
    conferirFotos(ator, escoltaId, Object.values(fotos))
    await banco.transacao(async t => {
      const { equipe, status } = await abrirEscolta(t, ator, escoltaId, 'tripulante')
      recusarSe(
        momento === 'saida' && status !== 'planejada' && 'A missão já saiu: a retirada do material não muda mais.',
      )
      recusarSe(momento === 'volta' && status !== 'entregue' && 'O material se devolve depois da entrega da carga.')
      const { armaId, armaDesc, coleteId, coleteDesc } = equipe.find(({ uid }) => uid === ator.uid)!
      const cautela: CautelaDaEscolta = {
        armaId,
        armaDesc,
        coleteId,
        coleteDesc,
        cargas,
        em: agoraEmISO(),
        fotos,
        pessoa,
        integra,
        avaria,
      }
      const qual = momento === 'saida' ? 'cautelaSaida' : 'cautelaVolta'
      // The dotted key touches this uid's entry alone, so the rest of the crew's stay; sending
      // again while the status still allows it replaces one's own.
      t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), { [`${qual}.${ator.uid}`]: cautela })
    })
    return {}
  },
})
