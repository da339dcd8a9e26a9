/*
 * Saves the INSS follow-up of one leave period, merging what was typed with what is stored. The
 * role and the typed data are checked before the transaction; the period, the limits on the person
 * and whether the leave is still in force are checked inside it. The record, the period's trail
 * and the general trail are then written together, so none of them exists without the others.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { juntarEdicao } from '@/data/servidor/juntarEdicao'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { afastamentoPeloInss, rotuloDoPeriodo } from '@/escalas/jornada/escalaZerada'
import { ROTULOS_DA_TRILHA } from '@/escalas/zerar/trilha'
import { conferirLimites } from '@/sessao/servidor/limites'
import { podeLerSaude } from '../../atestado'
import {
  type AfastamentoInss,
  COLECAO_AFASTAMENTOS_INSS,
  lerAcompanhamento,
  validarAcompanhamentoInss,
} from '../acompanhamento'

interface Pedido {
  periodoId: string
  inss?: unknown
  /** O que a janela mostrava ao abrir: o que um colega registrou entretanto fica. */
  aoAbrir?: unknown
}

/** As trilhas só dizem que houve mudança: o financeiro lê a do período, e não pode saber do benefício. */
export async function guardarAcompanhamento({ periodoId, ...pedido }: Pedido, contexto: Contexto): Promise<void> {
  const { banco, ator } = contexto
  if (!podeLerSaude(ator.role, ator.papeisExtras, ator.isSuperAdmin))
    throw new ErroDaNuvem('permission-denied', 'O acompanhamento do INSS é do Admin e do RH')
  const conferir = (dados: unknown) => {
    const { inss, erro } = validarAcompanhamentoInss(dados)
    if (!inss) throw new ErroDaNuvem('invalid-argument', erro)
    return inss
  }
  // Validation comes first and throws; only data that passed it is read into the form used by the
  // merge.
  const digitado = lerAcompanhamento(conferir(pedido.inss))
  const aoAbrir = pedido.aoAbrir ? lerAcompanhamento(pedido.aoAbrir) : undefined
  const caminho = `orgs/${ator.orgId}/escalas_zeradas/${periodoId}` as const
  // The follow-up takes the period's id, so each period has at most one.
  const acompanhamento = `orgs/${ator.orgId}/${COLECAO_AFASTAMENTOS_INSS}/${periodoId}` as const
  await banco.transacao(async t => {
    const periodo = await t.ler(caminho)
    if (!periodo) throw new ErroDaNuvem('not-found', 'Este lançamento não existe mais')
    const { funcionarioId, funcionarioNome: alvo = '' } = periodo
    await conferirLimites(contexto, { pessoa: funcionarioId })
    if (periodo.canceladoEm || !afastamentoPeloInss(periodo.motivo))
      throw recusa('Este lançamento não é um afastamento pelo INSS em vigor')
    const guardado = lerAcompanhamento((await t.ler<AfastamentoInss>(acompanhamento))?.inss)
    // The merge takes three versions: what the window opened with, what was typed and what is
    // stored now. The result is validated again, since two edits that are valid alone may not be
    // valid together.
    t.gravar(acompanhamento, { funcionarioId, inss: conferir(juntarEdicao(aoAbrir, digitado, guardado)) })
    // The array is rewritten whole from the copy read in this transaction, which keeps the earlier
    // entries.
    t.atualizar(caminho, { trilha: [...periodo.trilha, { acao: 'inss', porNome: ator.nome, em: agoraEmISO() }] })
    const resumo = `${rotuloDoPeriodo(periodo)}: ${ROTULOS_DA_TRILHA.inss}`
    anotarAcaoNaTrilha(t, ator, { colecao: 'escalas_zeradas', docId: periodoId, alvo, resumo })
  })
}
