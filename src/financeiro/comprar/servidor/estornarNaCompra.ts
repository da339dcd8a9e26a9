import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { idDoItemTrazido } from '@/almoxarifado/saldos/estoqueAntigo'
import type { DocumentoDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { type Despesa, jaSaiuDinheiro } from '@/data/lancamentos/despesa'
import { abrirMesaDoServidor, mudarComData } from '@/data/servidor/mesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { gravarDespesas } from '../../servidor/gravarDespesas'
import { comAEntradaEstornada, contaCancelada, entregaEstornada, faltasDosEstornos } from '../receberCompra'
import type { Compra } from '../tipos'
import type { CompraNaMesa } from './compraNaMesa'

export const ATENCAO = 'ATENÇÃO'

/** Na de um mês fechado não se escreve: o pedido também o diz. */
async function anotarNaConta(t: Transacao, orgId: string, { id, observacao }: Despesa, aviso: string): Promise<void> {
  const campos = { observacao: [observacao, aviso].filter(Boolean).join('\n') }
  await gravarDespesas(t, { orgId }, [{ op: 'mudar', id, campos }])
}

export type EstornoDaEntrada = Pick<
  DocumentoDoAlmoxarifado,
  'compraId' | 'estornaDocumentoId' | 'linhas' | 'quando' | 'criadoPor' | 'observacao'
>

/**
 * O almoxarifado desfez a entrada de uma entrega: o pedido volta a esperar por ela. A conta fica, porque o fornecedor pode ter
 * entregado mesmo, e quem a paga fica avisado.
 */
export const estornarNaCompra = (banco: Banco, ambiente: string, estorno: EstornoDaEntrada): Promise<void> =>
  banco.transacao(async t => {
    const { compraId, linhas, quando, criadoPor, observacao } = estorno
    const mesa = abrirMesaDoServidor(t, ambiente)
    const compra = await t.ler<Compra>(`${mesa.raiz}/compras/${compraId}`)
    const entrega = compra ? entregaEstornada(compra, estorno) : null
    if (!compra || entrega === null) return
    const sairam = new Set(linhas.map(({ itemId }) => itemId))
    const itensIds = compra.itens
      .filter(({ almoxItemId, estoqueId }) => sairam.has(almoxItemId ?? (estoqueId ? idDoItemTrazido(estoqueId) : '')))
      .map(({ id }) => id)
    const { despesaId } = compra.recebimentos[entrega]!
    const despesa = despesaId ? await t.ler<Despesa>(`${mesa.raiz}/despesas/${despesaId}`) : null
    const em = diaNoFuso(quando)
    const dados = { em, itensIds, contaCancelada: !!despesaId && contaCancelada(despesa) }
    const mudanca = comAEntradaEstornada(compra, entrega, dados)
    mudarComData(mesa, 'compras', compra, mudanca)
    // O que chegou de novo, depois de outro estorno, não teve conta sua: responde a que já havia.
    const responsaveis = despesaId
      ? [despesaId]
      : faltasDosEstornos({ ...compra, ...mudanca }).flatMap(falta =>
          falta.faltam && falta.itensIds.some(id => itensIds.includes(id)) ? falta.despesaId : [],
        )
    const aviso = `${ATENCAO}: em ${diaBr(em)}, ${criadoPor?.nome || 'o almoxarifado'} estornou a entrada deste material no estoque (${observacao}). Confira se ele chegou antes de pagar.`
    for (const id of responsaveis) {
      const conta = await t.ler<Despesa>(`${mesa.raiz}/despesas/${id}`)
      if (conta && !jaSaiuDinheiro(conta)) await anotarNaConta(t, ambiente, conta, aviso)
    }
  })

/** As contas ainda por pagar de que se estornou a entrada, com o que delas continua por chegar. */
async function contasDoEstornado({ t, raiz }: CompraNaMesa, compra: Pick<Compra, 'itens' | 'recebimentos'>) {
  const contas = []
  for (const falta of faltasDosEstornos(compra)) {
    const despesa = await t.ler<Despesa>(`${raiz}/despesas/${falta.despesaId}`)
    if (despesa && !contaCancelada(despesa) && !jaSaiuDinheiro(despesa)) contas.push({ ...falta, despesa })
  }
  return contas
}

/** O que se estornou afinal chega, todo ou em parte: quem paga não cancela, pelo aviso, a única conta que há dele. */
export async function avisarQueChegou(
  mesa: CompraNaMesa,
  depois: Pick<Compra, 'itens' | 'recebimentos'>,
): Promise<void> {
  const { orgId } = mesa.contexto.ator
  const chegadas = depois.recebimentos.at(-1)!.linhas
  for (const conta of await contasDoEstornado(mesa, depois)) {
    const { despesa, itensIds, estornados, faltam, valorCentavos, faltamCentavos } = conta
    const chegou = chegadas.some(({ itemId }) => itensIds.includes(itemId)) && faltam < estornados
    const porResponder = despesa.observacao?.split('\n').at(-1)?.startsWith(ATENCAO)
    if (!chegou || !porResponder) continue
    const quanto = `${quantidadeEmTexto(estornados - faltam)} de ${quantidadeEmTexto(estornados)}: ${formatarCentavos(valorCentavos - faltamCentavos)} de ${formatarCentavos(valorCentavos)}`
    const aviso = faltam
      ? `${ATENCAO}: em ${diaBr(hoje())}, deste material chegaram ${quanto}. A conta dele é esta: não se lançou outra.`
      : `Em ${diaBr(hoje())}, este material chegou, e a conta dele é esta: não se lançou outra.`
    await anotarNaConta(mesa.t, orgId, despesa, aviso)
  }
}

/** O pedido acaba sem o resto: o que se estornou e não voltou já não chega, e a conta ainda o cobra. */
export async function avisarQueNaoChega(mesa: CompraNaMesa): Promise<void> {
  for (const { despesa, faltam, faltamCentavos } of await contasDoEstornado(mesa, mesa.compra)) {
    if (!faltam) continue
    const aviso = `${ATENCAO}: não chegaram ${quantidadeEmTexto(faltam)}: são ${formatarCentavos(faltamCentavos)} a menos.`
    await anotarNaConta(mesa.t, mesa.contexto.ator.orgId, despesa, aviso)
  }
}
