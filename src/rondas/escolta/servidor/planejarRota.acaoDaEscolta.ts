/*
 * Traces a route through the mission's stops and stores it. The stops are read before the tracing
 * and again inside the transaction, which refuses if they differ, so a route is not saved over
 * stops it was not traced for.
 */
import { iguais } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { paradasDaRota } from '../rota'
import { abrirEscolta, caminhoDaEscolta } from './abrirEscolta'
import { acaoDaEscolta, idDeRegistro } from './acao'
import { tracarRota } from './tracarRota'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: idDeRegistro }),
  async executar({ escoltaId }, { banco, ator, ajustes }) {
    const paradas = paradasDaRota(await abrirEscolta(banco, ator, escoltaId, 'central'))
    recusarSe(!paradas.length && 'Marque a origem e o destino no mapa antes de traçar a rota.')
    // Runs before the transaction opens, so none is held while the route is traced.
    const { rota, mensagem } = await tracarRota(ajustes, paradas)
    await banco.transacao(async t => {
      const agora = await abrirEscolta(t, ator, escoltaId, 'central')
      recusarSe(!iguais(paradas, paradasDaRota(agora)) && 'O caminho mudou enquanto a rota se traçava. Trace de novo.')
      t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), { rota })
    })
    return { ok: true, mensagem }
  },
})
