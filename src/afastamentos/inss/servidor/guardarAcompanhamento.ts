import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { afastamentoPeloInss, rotuloDoPeriodo } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada } from '@/escalas/tipos'
import { ROTULOS_DA_TRILHA } from '@/escalas/zerar/trilha'
import { conferirLimites } from '@/sessao/servidor/limites'
import { podeLerSaude } from '../../atestado'
import { COLECAO_AFASTAMENTOS_INSS, validarAcompanhamentoInss } from '../acompanhamento'

/** As trilhas só dizem que houve mudança: o financeiro lê a do período, e não pode saber do benefício. */
export async function guardarAcompanhamento(periodoId: string, dados: unknown, contexto: Contexto): Promise<void> {
  const { banco, ator } = contexto
  if (!podeLerSaude(ator.role, ator.papeisExtras, ator.isSuperAdmin))
    throw new ErroDaNuvem('permission-denied', 'O acompanhamento do INSS é do Admin e do RH')
  const { inss, erro } = validarAcompanhamentoInss(dados)
  if (!inss) throw new ErroDaNuvem('invalid-argument', erro)
  const caminho = `orgs/${ator.orgId}/escalas_zeradas/${periodoId}`
  await banco.transacao(async t => {
    const periodo = await t.ler<EscalaZerada>(caminho)
    if (!periodo) throw new ErroDaNuvem('not-found', 'Este lançamento não existe mais')
    const { funcionarioId, funcionarioNome: alvo = '' } = periodo
    await conferirLimites(contexto, { pessoa: funcionarioId })
    if (periodo.canceladoEm || !afastamentoPeloInss(periodo.motivo))
      throw recusa('Este lançamento não é um afastamento pelo INSS em vigor')
    t.gravar(`orgs/${ator.orgId}/${COLECAO_AFASTAMENTOS_INSS}/${periodoId}`, { funcionarioId, inss })
    t.atualizar(caminho, { trilha: [...periodo.trilha, { acao: 'inss', porNome: ator.nome, em: agoraEmISO() }] })
    const resumo = `${rotuloDoPeriodo(periodo)}: ${ROTULOS_DA_TRILHA.inss}`
    anotarAcaoNaTrilha(t, ator, { colecao: 'escalas_zeradas', docId: periodoId, alvo, resumo })
  })
}
