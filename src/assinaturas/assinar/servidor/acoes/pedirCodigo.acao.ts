/*
 * Sends a confirmation code through the channel the person chose and notes it in the history.
 * Someone who has not answered yet must still be able to do so, and the channel must be among
 * those given to the signer. The note comes after the sending, so an attempt that throws is not
 * recorded as sent.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { CANAIS_DO_CODIGO } from '../../../envelope/constantes'
import { jaRespondeu } from '../../../envelope/situacao'
import { destinoDoSignatario } from '../../../servidor/caminhos'
import { contatoDoCanal, mandarCodigo } from '../../../servidor/mandarCodigo'
import { naMesa } from '../../../servidor/naMesa'
import { acaoAntesDoCodigo } from '../acaoDoLink'
import { oQueImpede } from '../podeResponder'

/**
 * Returned to the page as the wait before asking again; this action itself does not measure it.
 */
const SEGUNDOS_ATE_O_PROXIMO = 30

export default acaoAntesDoCodigo({
  antesDoCodigo: true,
  entrada: z.object({ canal: z.enum(CANAIS_DO_CODIGO) }),
  async executar({ canal }, { contexto, ambiente, envelope, signatario, rede, autor }) {
    // Quem já respondeu volta para baixar a cópia.
    if (!jaRespondeu(signatario)) recusarSe(oQueImpede(envelope, signatario, new Date().toISOString()))
    recusarSe(
      !signatario.canais.includes(canal) &&
        'Este canal não está disponível para você. Peça ajuda a quem enviou o documento.',
    )
    const destino = await mandarCodigo(
      contexto,
      destinoDoSignatario(ambiente, envelope.id, signatario.id),
      signatario,
      canal,
    )
    // The history gets the contact from contatoDoCanal, while the page gets the destino that
    // mandarCodigo returned.
    await naMesa(contexto.banco, ambiente, envelope.id, ({ anotar }) =>
      anotar({
        tipo: 'codigo_enviado',
        signatarioId: signatario.id,
        autor,
        rede,
        dados: { canal, destino: contatoDoCanal(signatario, canal) },
      }),
    )
    return { destino, esperarSegundos: SEGUNDOS_ATE_O_PROXIMO }
  },
})
