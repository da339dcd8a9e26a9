// @vitest-environment happy-dom
import { render, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { salarioFamiliaDoMes } from '@/folha/familia/salarioFamilia'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { chaveDoDegrau } from '../base/degraus'
import { fonteDaBase } from '../base/fonte'
import { SincronizadorDaBase } from '../base/SincronizadorDaBase'
import { baseDoAmbiente } from './baseLegal'

const { servidor } = await entrarNoAmbienteDeTeste('RH')

/**
 * Round values that make each step easy to follow by hand. Rates are in millionths, so 100_000 is
 * 10% and 200_000 is 20%.
 */
const DE_2031 = {
  'folha.salario_minimo': 300_000,
  'folha.salario_familia': { teto_centavos: 400_000, cota_centavos: 10_000 },
  'folha.inss_empregado.tabela': { faixas: [{ ate_centavos: 2_000_000, aliquota: 100_000 }] },
  'folha.irrf.tabela_mensal': {
    dependente_centavos: 0,
    simplificado_centavos: 100_000,
    faixas: [{ ate_centavos: null, aliquota: 200_000, deduzir_centavos: 0 }],
  },
  'folha.irrf.reducao_mensal': { isento_ate_centavos: 900_000, ate_centavos: 900_000, reducao_maxima_centavos: 1_000 },
}

/**
 * Runs the same vacation and family allowance sums over a given base; without an argument it takes
 * the one the page holds at that moment, which is why it is called again after the page syncs.
 */
function contas(baseLegal = fonteDaBase()) {
  const ferias = { inicio: '2031-03-03', diasGozados: 15, diasAbono: 0, adiantar13: false } as Ferias
  const ficha = { salarioCentavos: 540_000, insalubridadePct: 20 } as Funcionario
  const { recibo, avisos } = calcularPeriodoDeFerias({ ferias, ficha, parametros: { cargos: [] } }, baseLegal)
  const mes = { competencia: '2031-03', remuneracaoCentavos: 350_000, filhos: [{ nascimento: '2025-01-01' }] }
  return { recibo, avisos, familia: salarioFamiliaDoMes(mes, baseLegal) }
}

test('com as tabelas liberadas só para um ambiente, o servidor faz a conta da página dele, e a dos outros não muda', async () => {
  // Taken before anything is published, as the reference for an environment that must see no
  // change.
  const semAsPublicadas = contas()
  for (const [chave, valor] of Object.entries(DE_2031))
    await servidor.banco.gravar(`fiscal_global_valores/${chave}`, {
      chave,
      valor,
      escopo: { tipo: 'global', id: null },
      vigencia: { inicio: '2031-01-01', fim: null },
      situacao: 'confirmado',
      entraNoCalculo: true,
      liberadaPara: 'piloto',
      degrauChaves: [chaveDoDegrau('alfa', chave)],
    })

  const noServidor = contas(await baseDoAmbiente(servidor.banco, 'alfa'))
  // The 20% hazard pay on the 300_000 minimum wage adds 60_000 to the 540_000 salary; 15 of 30
  // days give 300_000, and the extra third makes 400_000. INSS is 10% of that. Income tax takes
  // off the simplified 100_000, larger than the INSS, then 20% of 300_000 is 60_000, less the
  // 1_000 reduction.
  expect(noServidor).toMatchObject({
    recibo: { calculo: { brutoCentavos: 400_000 }, inssCentavos: 40_000, irrfCentavos: 59_000 },
    familia: { centavos: 10_000 },
  })
  // Rendering the synchronizer feeds the page's base; it does so asynchronously, hence the wait
  // until the page's sums equal the server's.
  const pagina = render(<SincronizadorDaBase />)
  await waitFor(() => expect(contas()).toEqual(noServidor))
  // `beta` is not among the released steps, so its sums must match the ones made before
  // publishing.
  expect(contas(await baseDoAmbiente(servidor.banco, 'beta'))).toEqual(semAsPublicadas)
  pagina.unmount()
})
