import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type ComPassado, desdeQuandoMudou } from '@/data/passado/passado'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { gravarComData } from '@/data/servidor/mesa'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'
import { comoRestaurar } from '@/financeiro/lixeira/exclusaoDoLancamento'
import type { Contrato, Fatura } from '../../tipos'
import { cobrancaComOPosto } from '../cobrancaDoPosto'
import { contratosAteOEncerramento, type EncerramentoDeContrato } from '../contratoSituacao'

/** A excluída, como voltaria. */
const comoVoltaria = (fatura: Fatura): Fatura =>
  fatura.exclusao
    ? {
        ...fatura,
        status: comoRestaurar('faturas', fatura).status as Fatura['status'],
        clienteId: fatura.exclusao.clienteId ?? '',
      }
    : fatura

function comOsCampos(fatura: Fatura, { clienteId = '', ...campos }: Partial<Fatura>): Fatura {
  const { exclusao } = fatura
  return { ...fatura, ...campos, ...(exclusao ? { exclusao: { ...exclusao, clienteId } } : { clienteId }) }
}

/**
 * O que se cobra a mais por um posto, e ainda não saiu, vai com ele ao outro cliente. Também a excluída e a de um mês fechado, em que a
 * prevista não conta: restaurada, ou reaberto o mês, já ninguém saberia que o posto tinha passado.
 */
export default gatilho<Posto & ComPassado>({
  colecao: 'postos',
  quando: ({ antes, depois }) =>
    !!antes &&
    !!depois &&
    (['clienteId', 'contratoId'] as const).some(campo => !!desdeQuandoMudou(antes, depois, campo)),
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const base = await baseDoAmbiente(banco, ambiente)
    await banco.transacao(async t => {
      const faturas = await t.buscar<Fatura>(`${raiz}/faturas`, { filtros: [['postoId', '==', id]] })
      if (!faturas.length) return
      const contratos = contratosAteOEncerramento(
        await t.buscar<Contrato>(`${raiz}/contratos`),
        await t.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`),
      )
      const passagem = { era: antes!, posto: depois!, contratos, em: diaNoFuso(em) }
      for (const fatura of faturas) {
        const campos = cobrancaComOPosto(comoVoltaria(fatura), passagem, base)
        // Quem muda um posto pode não mexer em faturas: nenhuma vai parar a um cliente que não há.
        if (!campos || !(await t.ler(`${raiz}/clientes/${campos.clienteId}`))) continue
        const nova = comOsCampos(fatura, campos)
        gravarComData({ t, raiz }, 'faturas', fatura, nova)
        anotarDaRotina(t, ambiente, {
          acao: 'alteracao',
          colecao: 'faturas',
          docId: fatura.id,
          antes: fatura,
          depois: nova,
        })
      }
    })
  },
})
