/*
 * When the number of income tax dependants on a person's file changes, compares the tax base of
 * the payrolls taxed that year under the old and the new file, and leaves a reminder for the
 * months where it differs. The year comes from the moment of the event, not from the clock when
 * the trigger runs.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { fichaNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { rendimentosTributaveis } from '../../calculo/resultado'
import { FOLHA_COM_LINHAS, type LinhaDaFolhaFechada } from '../../folhaFechada'
import { deducoesDaFicha } from '../../tabelas/deducoesDaFicha'
import { baseDoIrrf } from '../../tabelas/irrf'
import { deixarRecado } from './deixarRecado'

/**
 * Preencher os dependentes que estavam em branco não tem data, e por isso não mexe nos dias de mês nenhum; mas quem já pagou
 * imposto sem eles ainda o pode ter de volta neste ano.
 */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  // Blank and zero count as equal, so filling in 0 where nothing was set doesn't fire.
  quando: ({ antes, depois }) => !!antes && !!depois && (antes.dependentesIrrf ?? 0) !== (depois.dependentesIrrf ?? 0),
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    const ultimaMudancaEm = em.toISOString()
    const ano = diaNoFuso(ultimaMudancaEm).slice(0, 4)
    // Starts one month before January, because the filter below goes by competenciaIrrf and not by
    // the payroll's month: for 2026 the search begins at 2025-12.
    const linhas = await banco.buscar<LinhaGuardada<LinhaDaFolhaFechada> & { competencia: Mes }>(
      caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.linhas),
      {
        filtros: [
          ['funcionarioId', '==', id],
          ['competencia', '>=', mesAnterior(`${ano}-01`)],
        ],
      },
    )
    const comImposto = linhas.filter(({ linha: { r } }) => r.irrf > 0 && r.competenciaIrrf.startsWith(ano))
    if (!comImposto.length) return
    const baseLegal = await baseDoAmbiente(banco, ambiente)
    for (const { competencia, linha } of comImposto) {
      const { r } = linha
      // Income and INSS are the same in both runs, so only the deductions taken from the file, as
      // it stood on the payroll's reference day, can move the base.
      const [era, agora] = [antes!, depois!].map(ficha => {
        const deducoes = deducoesDaFicha(fichaNaData(ficha, diaDeReferencia(competencia)))
        const rendimento = { brutoCentavos: rendimentosTributaveis(r), inssCentavos: r.inss, ...deducoes }
        return baseDoIrrf({ competencia: r.competenciaIrrf, ...rendimento }, baseLegal).baseCentavos
      })
      if (era !== agora) await deixarRecado(banco, ambiente, { competencia, funcionarioId: id, ultimaMudancaEm })
    }
  },
})
