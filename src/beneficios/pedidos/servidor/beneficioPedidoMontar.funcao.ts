/*
 * Mounts draft benefit orders for a company, month and benefit, one for each proposal that still
 * has something to buy. The request is validated first, then the month's base is read and the
 * purchase calculated; only after that does the keyed block read the existing orders, subtract
 * what they already cover and save. A draft equal to one already waiting is not saved again: its
 * id is returned among the repeated ones.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehMes } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { OPERADORAS_VR_VA } from '../../operadoras/fornecedoras'
import { conferirPropostaNoMes } from '../ajusteAoDireito'
import { BENEFICIOS, ROTULOS_DOS_BENEFICIOS } from '../estados'
import { montarPedidoBeneficio, proximaSequencia } from '../montar'
import { rotuloDoAvulso, validarPedidoAvulso } from '../pedidoAvulso'
import { preparaPedidos } from '../quemPode'
import type { CabecalhoDoPedido } from '../tipos'
import { gravarPedido, pedidosDoAmbiente } from './guarda'
import { lerBaseDoPedido } from './lerBaseDoPedido'
import { anotarNoPedido, autoriaDe, conferirEmpresaDoPedido } from './mover'
import { proporCompraEmLinhas } from './proporCompraEmLinhas'

/**
 * A comparable signature of period and people. Sorting makes ana,bia equal to bia,ana, and
 * toSorted works on a copy, leaving the order's own list alone. The two dates keep a one-off order
 * distinct from a regular one for the same people.
 */
const oQueCompra = ({ pessoasIds, avulso }: CabecalhoDoPedido) =>
  [avulso?.de, avulso?.ate, ...pessoasIds.toSorted()].join()

/** Sem nada a comprar, `ids` vem vazia; `repetidos` são os rascunhos iguais que já esperavam a conferência. */
export default funcao({
  entrada: z.object({
    chave: z.string().min(1).max(200),
    competencia: z.string().refine(ehMes),
    beneficio: z.enum(BENEFICIOS),
    empresaId: z.string(),
    /** No transporte, a vazia monta um pedido para cada cartão. */
    operadora: z.string(),
    forma: z.enum(['boleto', 'pix', 'saldo']),
    pessoasIds: z.array(umId).nullish(),
    avulso: z
      .object({ motivo: z.string(), de: z.string(), ate: z.string(), observacao: z.string().nullish() })
      .nullish(),
  }),
  quem: preparaPedidos,
  async executar({ chave, forma, pessoasIds, avulso: pedidoAvulso, ...compra }, contexto) {
    const { banco, ator } = contexto
    const { competencia, beneficio, empresaId, operadora } = compra
    await conferirEmpresaDoPedido(contexto, empresaId)
    // Transport is exempt because an empty operator is meaningful there; for the other benefits it
    // has to be one of the known suppliers.
    if (beneficio !== 'VT' && !OPERADORAS_VR_VA.some(({ id }) => id === operadora))
      throw recusa('Falta escolher a fornecedora desta empresa.')
    const validado = pedidoAvulso && validarPedidoAvulso(pedidoAvulso)
    if (validado && !validado.ok) throw recusa(validado.motivo)
    // The one-off period yields its own month, which must agree with the requested one, as base
    // and existing orders are both looked up by the latter.
    if (validado && validado.competencia !== competencia) throw recusa('O período não é do mês do pedido.')
    const avulso = validado?.avulso

    const base = await lerBaseDoPedido(banco, ator.orgId, competencia)
    const pedida = { ...compra, ids: pessoasIds, periodo: avulso }
    // Done before the block below, so the long calculation does not run while the transaction is
    // open.
    const { propostas, direitoDe } = await proporCompraEmLinhas(base, pedida, contexto.trabalhos, ator.orgId)
    return contexto.umaVez(chave, async t => {
      // Orders of every company and operator for this month and benefit are read, because a
      // purchase made elsewhere also uses up the person's entitlement.
      const pedidos = await pedidosDoAmbiente(t, ator.orgId).pedidos([
        ['competencia', '==', competencia],
        ['beneficio', '==', beneficio],
      ])
      const resposta = { ids: [] as string[], repetidos: [] as string[] }
      for (const proposta of propostas) {
        const { novas, vivos } = conferirPropostaNoMes(proposta, pedidos, { direitoDe })
        if (!novas.linhas.length) continue
        const recorte = pessoasIds || avulso || novas.linhas.length < proposta.linhas.length ? 'selecao' : 'todos'
        const sequencia = proximaSequencia(proposta.chave, pedidos)
        const pedido = montarPedidoBeneficio(
          novas,
          { sequencia, recorte, forma, avulso, config: base.config },
          autoriaDe(ator),
        )
        // Compared after mounting, since the people and period come from the finished order. Only
        // drafts qualify; an order further along is not treated as a duplicate here.
        const igual = vivos.find(outro => outro.estado === 'rascunho' && oQueCompra(outro) === oQueCompra(pedido))
        if (igual) {
          resposta.repetidos.push(igual.id)
          continue
        }
        await gravarPedido(t, ator.orgId, { pedido })
        const oQue = `${ROTULOS_DOS_BENEFICIOS[beneficio]} ${novas.operadoraNome}, ${novas.linhas.length} pessoa(s), ${formatarCentavos(novas.totalCentavos)}`
        const feito = avulso ? `AVULSO (rascunho) de ${oQue} — ${rotuloDoAvulso(avulso)}` : `(rascunho) de ${oQue}`
        // Uses the same transaction as the order, so the note and the draft are written together.
        anotarNoPedido(t, ator, pedido.id, `${ator.nome} montou o pedido ${feito}`)
        resposta.ids.push(pedido.id)
      }
      return resposta
    })
  },
})
