/*
 * Forwards a conversation to a sector or to a person, inside a single transaction. The
 * conversation is first loaded for the actor, then one of two inner functions checks the
 * destination and works out who sees the conversation and who owns it. That change is merged
 * together with the reopened status and the time the team stepped in, so a refusal at any check
 * leaves the conversation untouched.
 */
import { recusa } from '@nuvem/comum/erros'
import type { DadosCrus } from '@nuvem/comum/valores'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { atorDoPerfil } from '@/sessao/permissoes/alcance'
import { temPapel } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { papelDoPerfil } from '@/sessao/permissoes/perfil'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import type { RespostaDeEncaminhar } from '../../contratos'
import { atende, etiquetaDaPessoa, etiquetaDoSetor } from '../../conversas/visibilidade'
import type { ConversaWhatsApp } from '../../tipos'
import { conversaAVista } from './conversaAVista'
import { exigirAmbiente, umAmbiente } from './doAmbiente'
import { caminhoDaConversa } from './mandarMensagem'

/**
 * destino is just the name shown to whoever forwarded; it is split off before the merge and never
 * stored on the conversation.
 */
type Destino = Pick<ConversaWhatsApp, 'visivelPara' | 'atribuidoA'> & RespostaDeEncaminhar

export default funcao({
  entrada: z.intersection(
    z.object({ orgId: umAmbiente, chave: umId }),
    z.union([z.object({ paraSetorId: umId }), z.object({ paraUid: umId })]),
  ),
  quem: atende,
  async executar(pedido, { ator, banco }): Promise<RespostaDeEncaminhar> {
    const { orgId, chave } = pedido
    exigirAmbiente(ator, orgId)
    return banco.transacao(async t => {
      const { id, ...dados } = await conversaAVista(t, ator, chave)
      // This id is the sector's and hides the conversation id taken above. Forwarding to a sector
      // also clears the owner, since the whole sector now answers for it.
      const paraOSetor = async (id: string): Promise<Destino> => {
        const setor = await t.ler<Grupo>(`orgs/${orgId}/grupos/${id}`)
        if (!setor) throw recusa('Este setor não existe mais.')
        return { visivelPara: [etiquetaDoSetor(id)], atribuidoA: null, destino: setor.nome }
      }
      const paraAPessoa = async (uid: string): Promise<Destino> => {
        if (!temPapel(ator, 'Admin')) throw recusa('Só um administrador encaminha a uma pessoa.')
        const pessoa = await t.ler<PerfilDeUsuario>(`orgs/${orgId}/usuarios/${uid}`)
        const papel = papelDoPerfil(pessoa)
        if (!pessoa || !papel || !papeisDaEquipe.includes(papel)) throw recusa('Esta pessoa não atende mais.')
        // The person's reach depends on the groups as well as the profile, so both are needed to
        // build the actor that is tested below.
        const grupos = await t.buscar<Grupo>(`orgs/${orgId}/grupos`)
        const dela = { id, dados: dados as unknown as DadosCrus }
        // The test uses the conversation as it stands before the change. It matters because the
        // person's label is about to replace the whole visibility list.
        if (!estaAoAlcance('wa_conversas', atorDoPerfil(orgId, { ...pessoa, uid }, grupos), dela))
          throw recusa('Esta pessoa não cuida da empresa deste colaborador, e não veria a conversa.')
        // An empty name falls through to the email, and an empty email to the fixed word.
        const nome = pessoa.nome || pessoa.email || 'Usuário'
        return { visivelPara: [etiquetaDaPessoa(uid)], atribuidoA: { uid, nome }, destino: nome }
      }
      // If a request carries both destinations, the sector wins: the union in the schema accepts
      // its first matching shape and drops the other key.
      const { destino, ...mudanca } = await ('paraUid' in pedido
        ? paraAPessoa(pedido.paraUid)
        : paraOSetor(pedido.paraSetorId))
      t.mesclar(caminhoDaConversa(orgId, chave), {
        ...mudanca,
        status: 'aberta',
        robo: { equipeAtendeuEm: agoraEmISO() },
      })
      return { destino }
    })
  },
})
