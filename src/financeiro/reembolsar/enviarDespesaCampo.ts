/*
 * Sends a field expense from the phone together with its receipt photos, with or without signal.
 * The expense id is reserved first so the photos can point to it, then the position is awaited,
 * and everything goes in one batch whose outcome picks the sentence returned.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { posicaoAtual } from '@/data/mapa/posicao'
import { gravarDaRua } from '@/data/offline/gravarDaRua'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { montarDespesaCampo, montarFotoDaDespesaCampo } from './despesaCampo'

const ESPERA_DA_POSICAO_MS = 6_000
const ESPERA_DA_GRAVACAO_MS = 4_000

type Gasto = Omit<Parameters<typeof montarDespesaCampo>[0], 'emISO' | 'geo' | 'qtdFotos'>

/** A despesa e os comprovantes entram juntos, ou nada entra: sem sinal, a página pode fechar a meio do envio. Responde o que dizer. */
export async function enviarDespesaCampo(gasto: Gasto, fotos: readonly string[]): Promise<string> {
  const { id } = novoDocumento('despesas_campo')
  // The instant is taken before waiting for the position, so that wait does not shift it, and the
  // expense and its photos share the same one.
  const envio = { porUid: gasto.porUid, porNome: gasto.porNome, emISO: agoraEmISO() }
  const geo = await posicaoAtual(ESPERA_DA_POSICAO_MS)
  const comprovantes = fotos.map((dataUrl): ItemDoLote => {
    const data = montarFotoDaDespesaCampo({ ...envio, despesaCampoId: id, dataUrl })
    return { name: 'despesas_campo_fotos', id: novoDocumento('despesas_campo_fotos').id, data, criar: true }
  })
  const despesa = montarDespesaCampo({ ...gasto, ...envio, geo, qtdFotos: fotos.length })
  // Not awaited here: the running write is handed to `gravarDaRua` along with its waiting limit.
  const gravacao = gravarEmLote([...comprovantes, { name: 'despesas_campo', id, data: despesa, criar: true }])
  const rotulo = `despesa de ${formatarCentavos(gasto.valorCentavos)}`
  // A false answer is not a failure: it selects the sentence saying the expense goes up later.
  // Only a rejected write becomes an error.
  const chegou = await gravarDaRua(gravacao, rotulo, ESPERA_DA_GRAVACAO_MS).catch(erro => {
    throw new Error(`A despesa não foi gravada: ${mensagemDeErro(erro, 'gravar a despesa')}`)
  })
  return chegou
    ? 'Despesa enviada para aprovação do financeiro.'
    : 'Despesa registrada — sobe sozinha quando a internet voltar.'
}
