/*
 * Undoes a registered vacation payment, unless a payroll, a 13th salary closing or a confirmed
 * termination already counts it. The vacation is read, the limits and status are checked, the
 * closings are searched, and then the document and the audit trail are written, all in one
 * transaction. The old amounts are kept as a preview so the next registration can start from them.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { PartesDe } from '@nuvem/comum/colecoes'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { DECIMO_COM_LINHAS, type DecimoFechado, type LinhaDoDecimoFechado } from '@/folha/decimo/decimoFechado'
import {
  type CabecalhoDaFolha,
  FOLHA_COM_LINHAS,
  type LinhaDaFolhaFechada,
  pessoaReabertaNaFolha,
} from '@/folha/folhaFechada'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Ferias } from '../../tipos'

/**
 * Applied after trimming, so spaces do not help a short reason reach five characters.
 */
export const MENOR_MOTIVO = 5

/** O fechamento que já conta com este pagamento, e por isso o segura. */
async function quemConta(t: Transacao, raiz: string, ferias: Ferias): Promise<string | null> {
  const { id, funcionarioId, inicio, valores } = ferias
  // Reads go through the transaction, so the closings are judged together with the write that
  // depends on them.
  const dela = <T>(colecao: string) =>
    t.buscar<T>(`${raiz}/${colecao}`, { filtros: [['funcionarioId', '==', funcionarioId]] })

  for (const { registroId, versao, linha } of await dela<LinhaGuardada<LinhaDaFolhaFechada>>(FOLHA_COM_LINHAS.linhas)) {
    // A que fechou com a estimativa delas é a mesma, pagas ou não.
    if (!linha.r.ferias?.recibos.some(({ feriasId, pago }) => feriasId === id && pago)) continue
    const folha = await t.ler<CabecalhoDaFolha>(`${raiz}/${FOLHA_COM_LINHAS.colecao}/${registroId}`)
    // A line holds the payment while its version is the header's current one and neither the
    // payroll nor this person in it was reopened; lines from another version are passed over.
    if (folha?.linhasGuardadas?.versao === versao && !folha.reabertaEm && !pessoaReabertaNaFolha(folha, funcionarioId))
      return `a folha de ${mesBr(folha.competencia)} já está fechada com elas`
  }
  if (valores?.adiantamento13Centavos)
    for (const { registroId, linha } of await dela<LinhaGuardada<LinhaDoDecimoFechado>>(DECIMO_COM_LINHAS.linhas)) {
      const decimo = await t.ler<DecimoFechado>(`${raiz}/${DECIMO_COM_LINHAS.colecao}/${registroId}`)
      // The advance belongs to the year in which the vacation starts: one from 2026-05-18 is held
      // by the 2026 closing, provided the line really deducted an amount.
      if (decimo?.situacao === 'fechada' && inicio.startsWith(`${decimo.ano}-`) && linha.adiantamentoFeriasCentavos > 0)
        return `o 13º de ${decimo.ano} já está fechado com o que elas adiantaram`
    }
  // A termination dated on or after the start counts this vacation; one dated before it does not
  // block.
  const termo = (await dela<Rescisao>(COLECAO_RESCISOES)).find(
    ({ situacao, dtDeslig }) => situacao === 'confirmada' && dtDeslig >= inicio,
  )
  return termo ? `o termo de rescisão de ${diaBr(termo.dtDeslig)} já conta com elas` : null
}

/** As férias voltam a "Programada", e o recibo se calcula de novo quando se pagarem. */
export default funcao({
  entrada: z.object({
    feriasId: umId,
    motivo: z.string().trim().min(MENOR_MOTIVO).max(500),
  }),
  quem: ator => leColecaoInteira('funcionarios', ator) && atorPode(ator, 'editar'),
  async executar({ feriasId, motivo }, contexto) {
    const { banco, ator } = contexto
    const raiz = `orgs/${ator.orgId}`
    const caminho = `${caminhoDaColecao(ator.orgId, 'ferias')}/${feriasId}`
    await banco.transacao(async t => {
      const ferias = await t.ler<Ferias>(caminho)
      if (!ferias) throw new ErroDaNuvem('not-found', 'Estas férias não existem mais.')
      // The limits depend on whose vacation it is, so they can be checked only after reading it.
      await conferirLimites(contexto, { pessoa: ferias.funcionarioId })
      if (ferias.status !== 'Paga') throw recusa('Estas férias não têm pagamento registrado.')
      const conta = await quemConta(t, raiz, ferias)
      if (conta) throw recusa(`Não dá para desfazer o pagamento: ${conta}.`)
      // O dinheiro pode já ter saído por estes valores: quem registra de novo diz se foi.
      const previa = ferias.valores ? { ...ferias.valores, mediaDepoisCentavos: null } : null
      // `previaFoiPaga` is true just when there were amounts to keep, marking that the preview
      // comes from a payment once registered.
      const desfeito = { status: 'Programada', pagoEm: null, valores: null, previa, previaFoiPaga: !!previa }
      t.atualizar(caminho, { ...desfeito, atualizadoEm: new Date() } satisfies PartesDe<'ferias'>)
      // Recorded in the same transaction, so the trail does not show an undoing that failed, nor
      // miss one that succeeded.
      anotarAcaoNaTrilha(t, ator, {
        colecao: 'ferias',
        docId: feriasId,
        alvo: ferias.funcionarioNome,
        resumo: `Desfez o pagamento das férias de ${diaBr(ferias.inicio)}, registrado em ${diaBr(ferias.pagoEm)}: ${motivo}`,
      })
    })
    return null
  },
})
