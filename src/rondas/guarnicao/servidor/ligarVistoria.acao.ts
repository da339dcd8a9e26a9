/*
 * Links an inspection already stored on the server to one of the mission's vehicles, as its
 * pick-up or its return. The type picks both the status the mission must have and the field to
 * fill. Everything is read and checked in one transaction, and a repeat of a link already made
 * ends early, before the status check, so it succeeds even if the mission has moved on.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { paraMs } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { lerVistoria } from '@/frota/regras/vistoria'
import { abrirEscolta, caminhoDaEscolta } from '../../escolta/servidor/abrirEscolta'
import { acaoDaEscolta } from '../../escolta/servidor/acao'

/** A hora da vistoria é a do telefone. */
const FOLGA_DO_RELOGIO_MS = 3_600_000

const NAS_MISSOES = {
  Retirada: {
    status: 'planejada',
    campo: 'retiradaId',
    cedoOuTarde: 'A missão já saiu: a vistoria de retirada não muda mais.',
  },
  Devolução: {
    status: 'entregue',
    campo: 'devolucaoId',
    cedoOuTarde: 'A viatura se devolve depois da entrega da carga.',
  },
} as const

export default acaoDaEscolta({
  entrada: z.object({
    escoltaId: umId,
    veiculoId: umId,
    vistoriaId: umId,
    tipo: z.enum(['Retirada', 'Devolução']),
  }),
  async executar({ escoltaId, veiculoId, vistoriaId, tipo }, { banco, ator }) {
    const { status, campo, cedoOuTarde } = NAS_MISSOES[tipo]
    await banco.transacao(async t => {
      const escolta = await abrirEscolta(t, ator, escoltaId, 'tripulante')
      const atual = escolta.vistorias[veiculoId]
      // Pedida de novo, porque a resposta se perdeu.
      if (atual?.[campo] === vistoriaId) return
      recusarSe(escolta.status !== status && cedoOuTarde)
      recusarSe(!escolta.viaturas.some(dela => dela.veiculoId === veiculoId) && 'Esta viatura não é desta missão.')
      const guardada = await t.ler(`orgs/${ator.orgId}/vistorias/${vistoriaId}`)
      if (!guardada) throw recusa('A vistoria ainda não chegou ao servidor. Ela se liga à missão quando chegar.')
      const vistoria = lerVistoria(guardada, vistoriaId)
      // A pick-up must name this mission; a return is matched by time instead, later than the
      // start less one hour. For a start at 10:00, a return stamped 09:10 passes and one at
      // exactly 09:00 does not. A time that can't be read counts as 0 and fails.
      const daMissao =
        vistoria.veiculoId === veiculoId &&
        vistoria.tipo === tipo &&
        escolta.equipeUids.includes(vistoria.motoristaUid) &&
        (tipo === 'Retirada'
          ? vistoria.finalidade?.escoltaId === escoltaId
          : (paraMs(vistoria.em) ?? 0) > paraMs(escolta.iniciadaEm)! - FOLGA_DO_RELOGIO_MS)
      recusarSe(!daMissao && 'Esta vistoria não é a desta viatura nesta missão.')
      // The order of the spread matters: blanks first, then what was linked before, then the new
      // id, so linking the return keeps the pick-up.
      t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), {
        [`vistorias.${veiculoId}`]: { retiradaId: '', devolucaoId: '', ...atual, [campo]: vistoriaId },
      })
    })
    return {}
  },
})
