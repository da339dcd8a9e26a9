import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { PresencaDeEvento, RemessaDeEvento } from '../../tiposDaNoite'
import { saiuComOCancelamento } from '../estadoDasDiarias'
import { caminhoDaRemessa } from './remessaNaMesa'

const POR_MARCAR: Filtro[] = [
  ['status', '==', 'cancelada'],
  ['diariasMarcadas', '==', null],
]

/**
 * As remessas que se cancelaram sem as diárias guardarem de que arquivo saíram, como as de uma cópia trazida de volta: sem isso,
 * ninguém perguntaria se o banco o pagou antes de as pagar de novo.
 */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'eventos_remessas', filtros: POR_MARCAR }],
  async executar({ ambiente }, { banco }) {
    const canceladas = await banco.buscar<RemessaDeEvento>(`orgs/${ambiente}/eventos_remessas`, { filtros: POR_MARCAR })
    // Da mais nova para a mais antiga: é da última que se pergunta.
    canceladas.sort((a, b) => b.nsa - a.nsa)
    for (const { id: remessaId, nsa } of canceladas)
      await banco.transacao(async t => {
        const caminho = caminhoDaRemessa(ambiente, remessaId)
        // Entretanto pode ter-se apagado, ou juntado a ficha de alguém, que muda o id das diárias.
        const remessa = await t.ler<RemessaDeEvento>(caminho)
        if (!remessa || remessa.diariasMarcadas) return
        const diarias = await t.buscar<PresencaDeEvento>(`orgs/${ambiente}/eventos_presencas`, {
          filtros: [[CAMPO_ID, 'in', remessa.presencaIds]],
        })
        for (const { id } of diarias.filter(diaria => saiuComOCancelamento(remessa, diaria)))
          t.atualizar(`orgs/${ambiente}/eventos_presencas/${id}`, { arquivoCancelado: { remessaId, nsa } })
        t.atualizar(caminho, { diariasMarcadas: true })
      })
  },
})
