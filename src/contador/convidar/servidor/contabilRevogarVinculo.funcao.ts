/*
 * Ends an access or cancels a pending invitation, with status, link and trail changed in one
 * transaction.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { ehAdminDoAmbiente } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { ID_DO_VINCULO } from '../convite'
import { nomeDoContador } from '../vinculo'
import { caminhoDoVinculo, destinoDoConvite, lerVinculo } from './convites'

export default funcaoDaCentral({
  entrada: z.object({ uid: z.string().regex(ID_DO_VINCULO) }),
  quem: ehAdminDoAmbiente,
  executar: ({ uid }, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator, links } = contexto
      const vinculo = await lerVinculo(t, contexto, uid)
      // Accepting deletes the invitation record, so a list opened earlier may still send an id
      // that is gone.
      if (!vinculo) throw recusa('Este convite já foi aceito ou não existe mais. Confira a lista.')
      // Repeating the call changes nothing and adds no second trail entry.
      if (vinculo.situacao === 'REVOGADO') return
      t.atualizar(caminhoDoVinculo(ator.orgId, uid), { situacao: 'REVOGADO' })
      await links.revogar(destinoDoConvite(ator.orgId, uid), t)
      // This relies on the status read before the update; the stored one is REVOGADO by now.
      const acao = vinculo.situacao === 'PENDENTE' ? 'cancelar-convite' : 'revogar'
      anotarNaCentral(t, ator, { acao, alvo: nomeDoContador(vinculo) })
    }),
})
