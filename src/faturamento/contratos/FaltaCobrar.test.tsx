// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen } from '@testing-library/react'
import { test } from 'vitest'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Contrato } from '../tipos'
import type { EncerramentoDeContrato } from './contratoSituacao'
import { FaltaCobrar } from './FaltaCobrar'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * October has 31 days, so 31.000,00 a month makes exactly 1.000,00 a day.
 */
const CONTRATO: Contrato = {
  id: 'k',
  numero: 'CT-1',
  clienteId: 'c',
  status: 'Ativo',
  vigenciaInicio: '2025-01-01',
  vigenciaFim: '2026-10-15',
  valorMensalCentavos: 31_000_00,
}
/**
 * `dataEfeito` sets the cut. `quando` is already the 16th and would serve as the last day of
 * service only if no effective date were known.
 */
const FIM: EncerramentoDeContrato = {
  contratoId: 'k',
  tipo: 'concluido',
  quando: '2026-10-16T12:00:00Z',
  dataEfeito: '2026-10-15',
}

// Both versions are cut at 2026-10-15, so October counts 15 days of 31 in each: 15.000,00 before
// and 30.000,00 after. With 15.000,00 already invoiced, 15.000,00 is missing, not the difference
// to a full month of 62.000,00.
test('do contrato encerrado a 15 só se deve até esse dia, ainda que se mudem a vigência e o preço', async () => {
  const servidor = await abrirServidorDosTestes()
  const fatura = {
    contratoId: 'k',
    clienteId: 'c',
    competencia: '2026-10',
    status: 'Emitida',
    valorCentavos: 15_000_00,
  }
  await servidor.banco.gravar(`${RAIZ}/faturas/f`, fatura)
  await entrarNoTeste(servidor, 'Financeiro')
  const depois = { ...CONTRATO, vigenciaFim: '2027-10-15', valorMensalCentavos: 62_000_00 }
  render(
    <AuthProvider>
      <FaltaCobrar antes={CONTRATO} depois={depois} encerramentos={[FIM]} />
    </AuthProvider>,
  )
  await screen.findByText(/^10\/2026 já saiu pelo valor de antes: faltam R\$\s15\.000,00\./)
})
