import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type EntregaGuardada, lugarDas, type WebhookGuardado } from './guardados'
import { chegou, mandarAviso } from './mandarAviso'

const FALHAS_ATE_PAUSAR = 5
const PAUSA_MS = 60 * 60_000

/**
 * Um de cada vez em cada ambiente. A falha não é do gatilho: o aviso fica à espera, e a rotina chama-o de novo. Um
 * endereço que falha sempre para por uma hora, ou os outros esperariam por ele.
 */
export default gatilho<EntregaGuardada>({
  colecao: 'assinaturas_entregas',
  quando: ({ antes, depois }) => !!depois?.espera && depois.chamadaEm !== antes?.chamadaEm,
  async executar({ ambiente, id }, meios) {
    const { banco } = meios
    const caminho = `${lugarDas(ambiente, 'entregas')}/${id}` as const
    const entrega = await banco.ler<EntregaGuardada>(caminho)
    if (!entrega?.espera) return
    const caminhoDoWebhook = `${lugarDas(ambiente, 'webhooks')}/${entrega.webhookId}` as const
    const webhook = await banco.ler<WebhookGuardado>(caminhoDoWebhook)
    if (!webhook?.ativo) return banco.apagar(caminho)
    const agora = new Date()
    if (webhook.pausadoAte && webhook.pausadoAte > agora.toISOString()) return

    const resposta = await mandarAviso(meios, ambiente, webhook, entrega.corpo)
    const entregue = chegou(resposta)
    await banco.transacao(async t => {
      const atual = await t.ler<WebhookGuardado>(caminhoDoWebhook)
      if (!atual) return
      const falhas = entregue ? 0 : atual.falhas + 1
      const pausa = falhas >= FALHAS_ATE_PAUSAR && new Date(agora.getTime() + PAUSA_MS).toISOString()
      t.atualizar(caminhoDoWebhook, {
        falhas,
        pausadoAte: pausa || null,
        ultimaEntrega: { em: new Date().toISOString(), ...resposta },
      })
      if (entregue) t.atualizar(caminho, { espera: false })
    })
  },
})
