import { recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { MesaDeAlguem } from '@/data/servidor/mesa'
import { criarNaMesa } from '@/data/servidor/mesa'
import { idDoPix } from '@/financeiro/conciliacao/casar/pixDasRemessas'
import { baixarNoCaixa } from '@/financeiro/servidor/caixaNaMesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { resumoDoReciboDoLote } from '../../recibo/inss'
import { valorPagoDaDiaria } from '../../remessas/estadoDasDiarias'
import { gravarAlteracoes } from '../../remessas/servidor/remessaNaMesa'
import type { PresencaDeEvento, RemessaDeEvento } from '../../tiposDaNoite'
import { type PedidoPorFora, pagaPorFora } from '../pagaPorFora'
import { type RegraDoRecibo, reciboDasDiarias } from './gerarRemessa'

/** O INSS que um arquivo do banco descontaria destas diárias; recusa as que ele também não levaria. */
export async function reciboPorFora(
  { t, ator, agora }: MesaDeAlguem,
  regra: RegraDoRecibo,
  presencas: readonly PresencaDeEvento[],
  cnpj: string,
) {
  const { calculo, empresaId } = await reciboDasDiarias(t, ator.orgId, regra, presencas, { cnpj })
  const presa = presencas.find(({ id }) => calculo?.bloqueadas[id])
  recusarSe(presa && `${presa.prestadorNome}: ${calculo!.bloqueadas[presa.id]}`)
  return resumoDoReciboDoLote(calculo, agora, empresaId).recibo
}

/** Só grava: o que era preciso ler já vem no pedido. `daLinha` é o que a linha do extrato carimba. */
export function gravarPagaPorFora(
  mesa: MesaDeAlguem,
  pedido: Omit<PedidoPorFora, 'quem' | 'agora'>,
  daLinha?: Pick<RemessaDeEvento, 'noExtrato' | 'mesesConciliados'>,
): RemessaDeEvento {
  const { t, ator, agora } = mesa
  const { remessa, diarias } = pagaPorFora({ ...pedido, agora, quem: { id: ator.uid, nome: ator.nome } })
  const { id, ...dados } = remessa
  criarNaMesa(mesa, 'eventos_remessas', id, { ...dados, ...daLinha, criadoEm: new Date() })
  gravarAlteracoes(t, ator, { presencas: diarias, remessas: [] }, agora)
  return remessa
}

/** O que se pagou em dinheiro sai da gaveta no mesmo commit, e o que volta entra nela. Responde com o que quem paga tem de saber. */
export function mexerNaGaveta(
  t: Transacao,
  ator: Ator,
  remessa: RemessaDeEvento,
  presencas: readonly PresencaDeEvento[],
  { dia, volta }: { dia: string; volta?: boolean },
): Promise<string[]> {
  return baixarNoCaixa(
    t,
    ator,
    remessa.contaBancariaId,
    presencas.map(presenca => ({
      despesaId: idDoPix(remessa.id, presenca.id),
      valorCentavos: valorPagoDaDiaria(remessa, presenca),
      dia,
      motivo: `Diária de ${presenca.prestadorNome}, ${volta ? 'o dinheiro voltou' : 'paga por fora'}`,
      ...(volta && { tipo: 'recebimento' as const }),
    })),
  )
}
