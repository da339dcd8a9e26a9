/*
 * Gives a signer a new link and returns it to whoever asked. The check, the revoking, the new link
 * and the messages still waiting are handled in one pass of `naMesa`.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { podeIrMaisTarde } from '@/comunicacao/avisar/servidor/podeIrMaisTarde'
import { contaComoSignatario, situacaoAtual } from '../../envelope/situacao'
import { acaoDaAssinatura } from '../acao'
import { criarLink, revogarLinks } from '../links'
import { porLinkNoQueEspera } from '../mensagensComLink'
import { naMesa } from '../naMesa'
import { umIdLocal } from '../pedido'

export default acaoDaAssinatura({
  entrada: z.object({ signatarioId: umIdLocal }),
  async executar({ signatarioId }, { contexto, ambiente, envelope, autor }) {
    const link = await naMesa(contexto.banco, ambiente, envelope.id, async mesa => {
      const pessoa = mesa.signatario(signatarioId)
      if (!contaComoSignatario(pessoa) || situacaoAtual(mesa.envelope, mesa.agora) !== 'em_curso')
        throw recusa('Este documento já não está em curso: um link novo não abriria nada.')
      if (pessoa.usuarioId) throw recusa(`${pessoa.nome} assina em Minhas assinaturas, sem link.`)
      // O que o sistema não consegue entregar, entrega-o daqui em diante quem pediu o link; o que só espera pelo correio ainda vai.
      if (pessoa.erroNoEnvio && !podeIrMaisTarde(pessoa.erroNoEnvio)) {
        pessoa.canalDoLink = 'link'
        delete pessoa.erroNoEnvio
      }
      mesa.anotar({ tipo: 'link_gerado', signatarioId, autor, dados: { canal: 'link', linkNovo: true } })
      // Revoking comes before creating: `revogarLinks` receives the person and not a particular
      // link, so afterwards it could take the new one as well.
      await revogarLinks(contexto, mesa.t, ambiente, envelope.id, signatarioId)
      const novo = await criarLink(contexto, ambiente, envelope, signatarioId, mesa.t)
      // A message still waiting to go out would otherwise carry the link just revoked.
      await porLinkNoQueEspera(contexto, ambiente, mesa, pessoa, novo)
      return novo
    })
    return { link }
  },
})
