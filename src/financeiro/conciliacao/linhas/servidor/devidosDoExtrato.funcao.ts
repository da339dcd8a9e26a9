/*
 * Serves a statement page the payroll debts that fell within its dates, flagging those already in
 * the books. Debts are read within the caller's reach, then the expenses of the payrolls behind
 * them. The two meet at the end, where a debt whose payroll has accounts gains `lancado: true` and
 * the others pass through unchanged.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { contasDaFolha } from '@/folha/contas/folhaNosLivros'
import { DIAS_ATE_PAGAR_DE_NOVO } from '@/folha/pagamentos/devidoNoDia'
import { lerDevidos } from '@/folha/pagamentos/lerDevidos'
import { buscarAoAlcance } from '@/folha/pagamentos/servidor/buscarAoAlcance'
import { comOutrosNomes } from '@/folha/pagamentos/servidor/comOutrosNomes'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { ContaFinanceira } from '../../../contas/tipos'
import type { DevidoNoExtrato } from '../../casar/devidoNaLinha'
import { podeTerVoltadoAntes } from '../../casar/salariosQueVoltam'
import { lerContasDasFolhas } from './contasDasFolhas'

const dia = z.string().refine(ehDiaIso)

/** O que se devia às pessoas nos dias de um extrato: as folhas inteiras pesam demais para a página as ler. */
export default funcao({
  entrada: z.object({ de: dia, ate: dia }),
  quem: ator => leColecaoInteira('folhas_fechadas', ator),
  async executar({ de, ate }, { banco, ator }): Promise<DevidoNoExtrato[]> {
    const buscar = buscarAoAlcance(banco, ator)
    const voltouAntes = podeTerVoltadoAntes(await buscar<ContaFinanceira>('contas_financeiras'), de)
    // When a salary may have bounced before the statement starts, reading begins
    // DIAS_ATE_PAGAR_DE_NOVO days earlier, so the debt that the returned money belongs to is
    // included.
    const devidos = await lerDevidos(buscar, { de: somarDias(de, voltouAntes ? -DIAS_ATE_PAGAR_DE_NOVO : 0), ate })
    const contas = await lerContasDasFolhas(buscar, devidos)
    const lancadas = new Map<string, boolean>()
    const lancada = ({ competencia, empresaId }: DevidoNoExtrato) => {
      const chave = `${competencia}/${empresaId}`
      // People of one payroll share the answer, so it is worked out once per month and company.
      // Testing with `has` matters because `false` is a cached answer too.
      if (!lancadas.has(chave)) lancadas.set(chave, contasDaFolha({ competencia, empresaId }, contas).length > 0)
      return lancadas.get(chave)
    }
    const comNomes = await comOutrosNomes(banco, ator.orgId, devidos)
    return comNomes.map(um => (lancada(um) ? { ...um, lancado: true } : um))
  },
})
