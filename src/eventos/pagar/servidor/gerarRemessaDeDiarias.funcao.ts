/*
 * Pays diárias from several nights of a period in one file, in two actions. prever only reads, and
 * answers with the receipt calculation for the chosen diárias; gerar creates the file through
 * gerarRemessa, under the chave of the request. Both use the receipt rule read before the
 * transaction and the same reciboDasDiarias, so preview and file follow one calculation.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { diaEMes } from '@/data/calendario/textos'
import { umId } from '@/data/servidor/umId'
import type { RemessaGerada } from '@/financeiro/remessa/tipos'
import { atorPode } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import type { CalculoDoRecibo } from '../../recibo/inss'
import type { PresencaDeEvento } from '../../tiposDaNoite'
import { DIARIAS_POR_ARQUIVO } from '../elegibilidade'
import { CONFIRMADO, gerarRemessa, lerRegraDoRecibo, reciboDasDiarias } from './gerarRemessa'

/**
 * Has no upper limit of its own, because each action sets a different one.
 */
const presencaIds = z.array(umId).min(1)
const dia = z.iso.date()

/** A lista de uma noite não cabe sempre num arquivo. */
const MAIOR_PREVIA = 5_000

/** O que cada diária paga, depois do INSS do recibo; nulo quando não há recibo. */
export type PreviaDoRecibo = Pick<CalculoDoRecibo, 'porPresenca' | 'bloqueadas' | 'pessoas' | 'totais'> | null

/** As diárias de um período, de várias noites, num arquivo só. */
export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('prever'), presencaIds: presencaIds.max(MAIOR_PREVIA) }),
    z.object({
      acao: z.literal('gerar'),
      chave: z.string().max(100),
      presencaIds: presencaIds.max(DIARIAS_POR_ARQUIVO),
      contaQuePaga: z.string().max(200),
      dataPagamento: dia,
      totalVistoCentavos: z.int(),
      ...CONFIRMADO,
      de: dia,
      ate: dia,
    }),
  ]),
  quem: veValores,
  async executar(pedido, contexto): Promise<{ previa: PreviaDoRecibo } | { arquivo: RemessaGerada }> {
    const { banco, ator } = contexto
    const regra = await lerRegraDoRecibo(banco, ator.orgId)
    if (pedido.acao === 'prever') {
      if (!regra.aplica) return { previa: null }
      return banco.transacao(async t => {
        // The person's limits join the query as filters, so diárias outside them are missing from
        // the preview without an error.
        const presencas = await t.buscar<PresencaDeEvento>(`orgs/${ator.orgId}/eventos_presencas`, {
          filtros: [[CAMPO_ID, 'in', pedido.presencaIds], ...limitesDaPessoa('eventos_presencas', ator)],
        })
        const { calculo } = await reciboDasDiarias(t, ator.orgId, regra, presencas)
        return {
          previa: calculo && {
            porPresenca: calculo.porPresenca,
            bloqueadas: calculo.bloqueadas,
            pessoas: calculo.pessoas,
            totais: calculo.totais,
          },
        }
      })
    }
    // Checked here and not in quem, because the preview is open to those who see values but can't
    // edit.
    if (!atorPode(ator, 'editar')) throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite isto.')
    // de and ate only name the batch; they don't filter the diárias, which are chosen by
    // presencaIds alone.
    const { chave, de, ate, acao: _, ...resto } = pedido
    const arquivo = await contexto.umaVez(chave, t =>
      gerarRemessa(t, contexto, regra, {
        ...resto,
        nomear: () => ({ eventoId: null, eventoNome: `Lote do financeiro · ${diaEMes(de)}–${diaEMes(ate)}` }),
      }),
    )
    return { arquivo }
  },
})
