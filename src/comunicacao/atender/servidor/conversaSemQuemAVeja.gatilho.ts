import { iguais, passaNosFiltros } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import { conversasQueAtende, ETIQUETA_DA_FILA } from '../../conversas/visibilidade'
import type { ConversaWhatsApp } from '../../tipos'
import { caminhoDaConversa } from './mandarMensagem'

/** O colaborador pode ser, ou passar a ser, de uma empresa de que ninguém no setor cuida: ficaria sem resposta. */
export default gatilho<ConversaWhatsApp>({
  colecao: 'wa_conversas',
  quando: ({ antes, depois }) =>
    !!depois?.empresaDaPessoa &&
    !depois.visivelPara.includes(ETIQUETA_DA_FILA) &&
    (antes?.empresaDaPessoa !== depois.empresaDaPessoa || !iguais(antes.visivelPara, depois.visivelPara)),
  async executar({ ambiente, id }, meios) {
    const atores = await atoresDoAmbiente(meios, ambiente)
    await meios.banco.transacao(async t => {
      const caminho = caminhoDaConversa(ambiente, id)
      const conversa = await t.ler<ConversaWhatsApp>(caminho)
      if (!conversa || conversa.visivelPara.includes(ETIQUETA_DA_FILA)) return
      const dela = { id, dados: conversa as unknown as DadosCrus }
      if (atores.some(quem => passaNosFiltros(conversasQueAtende(quem), dela))) return
      t.atualizar(caminho, { visivelPara: [...conversa.visivelPara, ETIQUETA_DA_FILA] })
    })
  },
})
