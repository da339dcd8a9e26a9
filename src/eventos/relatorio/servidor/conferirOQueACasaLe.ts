/*
 * Compares the stored version of a closed report with the night's current presences and
 * occurrences, and keeps `mudouDepois` in line with the result. It all runs in one transaction; a
 * report in another state, or without a stored version, is left alone.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { lerPresencas } from '../../noite/servidor/presencasDaNoite'
import type { OcorrenciaDoEvento, RelatorioDaNoite } from '../../tiposDaNoite'
import { contarPorFuncao, quantosPorFuncao } from '../presencasNoRelatorio'
import { caminhoDoRelatorio, lerVersao } from './relatorioNaMesa'

/** O relatório fechado pede, na lista, que alguém o abra, enquanto a casa lê outra equipe ou não lê alguma ocorrência. */
export const conferirOQueACasaLe = (banco: Banco, ambiente: string, eventoId: string): Promise<void> =>
  banco.transacao(async t => {
    const caminho = caminhoDoRelatorio(ambiente, eventoId)
    const relatorio = await t.ler<RelatorioDaNoite>(caminho)
    const versao = relatorio?.status === 'fechado' && (await lerVersao(t, ambiente, eventoId, relatorio.versao ?? 1))
    if (!versao) return
    const [deEntao, deAgora] = [versao.presencas, await lerPresencas(t, ambiente, eventoId)].map(presencas =>
      quantosPorFuncao(contarPorFuncao(presencas)),
    )
    const ocorrencias = await t.buscar<OcorrenciaDoEvento>(`orgs/${ambiente}/eventos_ocorrencias`, {
      filtros: [['eventoId', '==', eventoId]],
    })
    // The cleared value is `null`, not `false`, so the comparison below treats a missing field as
    // cleared and writes only when the mark changes.
    const mudouDepois = deEntao !== deAgora || ocorrencias.some(({ id }) => !versao.ocorrenciaIds.includes(id)) || null
    if (mudouDepois !== (relatorio.mudouDepois ?? null)) t.atualizar(caminho, { mudouDepois })
  })
