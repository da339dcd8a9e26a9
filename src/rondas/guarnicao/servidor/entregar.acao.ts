/*
 * Marks the cargo as delivered and stores who received it and when. The receiver's details and
 * photo are checked before the transaction opens. The status is checked inside it, so a second
 * delivery is refused once the first has moved the mission out of 'em_rota'.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { abrirEscolta, caminhoDaEscolta } from '../../escolta/servidor/abrirEscolta'
import { acaoDaEscolta } from '../../escolta/servidor/acao'
import { registrarPasso } from '../../escolta/servidor/eventos'
import { errosDaEntrega } from '../entrega'
import { conferirFotos } from './conferirFotos'

export default acaoDaEscolta({
  entrada: z.object({
    escoltaId: umId,
    recebedor: z.object({
      nome: z.string().trim().max(200),
      documento: z.string().trim().max(40),
      foto: z.string().max(400),
      assinaturaPng: z.string().max(200_000),
    }),
  }),
  async executar({ escoltaId, recebedor }, { banco, ator }) {
    recusarSe(primeiroErro(errosDaEntrega(recebedor)))
    // The photo may be left out when errosDaEntrega accepts that; an empty path would fail the
    // ownership check, so it is not sent there.
    if (recebedor.foto) conferirFotos(ator, escoltaId, [recebedor.foto])
    await banco.transacao(async t => {
      const escolta = await abrirEscolta(t, ator, escoltaId, 'chefe')
      recusarSe(escolta.status !== 'em_rota' && 'Só se entrega a carga de uma missão que está em rota.')
      const em = agoraEmISO()
      t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), {
        status: 'entregue',
        entregueEm: em,
        recebedor: { ...recebedor, em },
      })
      registrarPasso(t, ator, escolta, 'entregue', em)
    })
    return {}
  },
})
