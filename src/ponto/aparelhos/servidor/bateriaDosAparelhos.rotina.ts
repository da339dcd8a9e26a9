/*
 * Runs every five minutes over each environment's devices, works out the battery alert each one is
 * due and stores it on the device. Devices whose alert must also reach the central are gathered
 * along the way and go out together in a single e-mail at the end.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import {
  type AlertasDeBateria,
  alertaDoAparelho,
  COM_BATERIA_A_CUIDAR,
  degrauJaAvisado,
  normalizarAlertasBateria,
} from '../bateria/escada'
import { nomeDoAparelho } from '../central/situacaoDoAparelho'
import { avisarACentral } from './avisarACentral'

export default rotinaPorAmbiente({
  quando: '*/5 * * * *',
  ondeHaTrabalho: () => COM_BATERIA_A_CUIDAR.map(filtro => ({ colecao: 'aparelhos', filtros: [filtro] })),
  async executar({ ambiente }, meios) {
    const { banco } = meios
    const raiz = `orgs/${ambiente}`
    const agora = Date.now()
    const escada = normalizarAlertasBateria(await banco.ler<AlertasDeBateria>(`${raiz}/config/bateria`))
    const paraACentral: string[] = []
    for (const aparelho of await banco.buscar(`${raiz}/aparelhos`)) {
      const devido = alertaDoAparelho(aparelho, escada, agora)
      // Without a new notice to the central, the step already recorded is carried forward.
      const degrauAvisado = devido?.avisarCentral ? devido.degrau.pct : degrauJaAvisado(aparelho)
      // Nothing changes when the due alert is not new, or when none is due and none is stored. The
      // write is skipped only if the recorded step also matches.
      const nadaMuda = devido ? !devido.novo : !aparelho.alertaDeBateria
      if (nadaMuda && degrauAvisado === (aparelho.degrauAvisado ?? null)) continue
      // Sem serviço de notificações, o alerta só chega ao aparelho que está com o sistema aberto.
      const alertaDeBateria = devido && { ...devido.alerta, push: 'não configurado' }
      const caminho = `${raiz}/aparelhos/${aparelho.id}` as const
      // Reading inside the transaction avoids updating a device deleted since the search.
      await banco.transacao(
        async t => (await t.ler(caminho)) && t.atualizar(caminho, { alertaDeBateria, degrauAvisado }),
      )
      if (devido?.avisarCentral) paraACentral.push(`${nomeDoAparelho(aparelho)}: ${devido.alerta.pct}%`)
    }
    if (!paraACentral.length) return
    // The key carries this run's instant, so every device in the run shares one key.
    const envio = await avisarACentral(meios, {
      ambiente,
      aviso: 'operacoes.bateria-dos-aparelhos',
      chave: `bateria/${agora}`,
      carta: {
        assunto: 'Aparelhos com a bateria acabando',
        texto: `Estes aparelhos estão com pouca bateria, fora da tomada:\n\n${paraACentral.join('\n')}`,
      },
    })
    if (!envio.ok) meios.registro.info({ ambiente, motivo: envio.motivo }, '[bateria] a central ficou sem o e-mail')
  },
})
