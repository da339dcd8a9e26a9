import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { temPapel } from '@/sessao/permissoes/ator'
import { papeisDaEquipe } from '@/sessao/permissoes/papeis'
import { papelDoPerfil } from '@/sessao/permissoes/perfil'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import type { RespostaDeEncaminhar } from '../../contratos'
import { atende, etiquetaDaPessoa, etiquetaDoSetor } from '../../conversas/visibilidade'
import type { ConversaWhatsApp } from '../../tipos'
import { conversaAVista } from './conversaAVista'
import { exigirAmbiente, umAmbiente } from './doAmbiente'
import { caminhoDaConversa } from './mandarMensagem'

const umId = z.string().min(1).max(128)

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
      await conversaAVista(t, ator, chave)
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
        const nome = pessoa.nome || pessoa.email || 'Usuário'
        return { visivelPara: [etiquetaDaPessoa(uid)], atribuidoA: { uid, nome }, destino: nome }
      }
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
