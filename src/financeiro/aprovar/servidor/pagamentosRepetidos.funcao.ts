/*
 * Tells the caller which payments waiting on their decision look like a repeat of an expense
 * entered earlier. It reads the payment requests that list them as approver, then the expenses
 * behind those requests, then other expenses with the same amount, supplier id or supplier name.
 * Each expense to approve is compared only with older ones within the caller's reach, and gives at
 * most one row, tied to its request. Nothing is written.
 */
import { CAMPO_ID, MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { paraISO } from '@/data/calendario/fuso'
import { fatiar } from '@/data/empresa/fatiar'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { contasRepetidas, lancouSeSozinha, procuradorDeParecidas } from '../../pagar/lancar/conferirDuplicidade'
import type { PedidoNaCaixa } from '../caixa/caixa'
import type { RepetidaNaCaixa } from '../caixa/listaDePedidos'
import { podeVirADecidir } from './decidirPelaAlcada'

type Criada = Despesa & { criadoEm?: unknown }

/** Das contas que esta pessoa tem a aprovar, as que repetem outra lançada antes: quem aprova pode nem ler as contas. */
export default funcao({
  entrada: z.object({}),
  quem: podeVirADecidir,
  async executar(_, { banco, ator }): Promise<RepetidaNaCaixa[]> {
    const raiz = `orgs/${ator.orgId}`
    async function contasCom(campo: string, valores: readonly unknown[]): Promise<Criada[]> {
      // Repeated and falsy values go first, so a missing supplier or an amount of 0 adds nothing
      // to the search. The rest is cut up because one 'in' filter takes at most MAXIMO_DE_VALORES
      // values.
      const fatias = fatiar([...new Set(valores)].filter(Boolean), MAXIMO_DE_VALORES)
      const ler = (fatia: unknown[]) => banco.buscar<Criada>(`${raiz}/despesas`, { filtros: [[campo, 'in', fatia]] })
      return (await Promise.all(fatias.map(ler))).flat()
    }
    const pedidos = await banco.buscar<PedidoNaCaixa>(`${raiz}/aprovacoes`, {
      filtros: [
        ['aprovadores', 'array-contains', ator.uid],
        ['tipo', '==', 'pagamento'],
      ],
    })
    // Used in both directions: its keys are the expenses to read, and at the end it gives back the
    // request id for each row.
    const pedidoDe = new Map(pedidos.map(um => [um.alvoId, um.id]))
    const aAprovar = (await contasCom(CAMPO_ID, [...pedidoDe.keys()])).filter(um => !lancouSeSozinha(um))
    // Supplier matches are searched only for expenses with a referencia; amount matches are
    // searched for all of them.
    const comNota = aAprovar.filter(um => um.referencia)
    const lidas = await Promise.all([
      contasCom(
        'valorCentavos',
        aAprovar.map(um => um.valorCentavos),
      ),
      contasCom(
        'fornecedorId',
        comNota.map(um => um.fornecedorId),
      ),
      contasCom(
        'fornecedorNome',
        comNota.map(um => um.fornecedorNome),
      ),
    ])
    // One expense can come back from all three searches, hence the map by id. The reach check runs
    // before any comparison, so the text returned draws on no expense outside it.
    const aoAlcance = [...mapaPorId(lidas.flat()).values()].filter(um =>
      estaAoAlcance('despesas', ator, { id: um.id, dados: { ...um } }),
    )
    const parecidasCom = procuradorDeParecidas(aoAlcance)
    // The strict < also keeps an expense from matching itself, since the search by amount can
    // bring it back.
    return aAprovar.flatMap(nova => {
      // As parcelas de uma compra nascem juntas, com a mesma nota.
      const antes = parecidasCom(nova).filter((um: Criada) => paraISO(um.criadoEm) < paraISO(nova.criadoEm))
      const [repetida] = contasRepetidas({ nova, existentes: antes })
      if (!repetida) return []
      const { despesaId, oQueHa, texto } = repetida
      return { pedidoId: pedidoDe.get(nova.id)!, despesaId, texto: oQueHa ?? texto }
    })
  },
})
