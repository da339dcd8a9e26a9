// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterAll, afterEach, test, vi } from 'vitest'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { EmpresaProvider } from '@/shell/empresa/EmpresaProvider'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Fatura } from '../../tipos'
import { montarCobranca } from './juntar'
import { ReceberCobranca } from './ReceberCobranca'

// Only Date is faked, so the real timers behind findByText keep polling; the clock starts on
// 2027-02-10 and moves on with real time. That puts today ten days before the invoices fall due.
vi.useFakeTimers({ now: new Date('2027-02-10T12:00:00-03:00'), toFake: ['Date'], shouldAdvanceTime: true })
afterAll(() => void vi.useRealTimers())
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

test('quem recebe a cobrança de um órgão federal lê que ainda não se sabe quanto ele retém', async () => {
  const retencoes = { inssRetido: true, inssPct: 11, orgaoFederal: true }
  // The contract must be stored under k, the contratoId of both invoices, because the window finds
  // the withholding data by that id.
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/contratos/k`, { clienteId: 'c', empresaId: 'e', retencoes })
  await entrarNoTeste(servidor, 'Financeiro')
  const daFatura = {
    status: 'Emitida',
    clienteId: 'c',
    empresaId: 'e',
    contratoId: 'k',
    valorCentavos: 700_00,
  } as const
  // Both invoices share payer, company, contract and due date, as a joined charge requires; only
  // id and number differ.
  const faturas = ['1', '2'].map((id): Fatura => ({ ...daFatura, id, numero: id, dataVencimento: '2027-02-20' }))
  const quem = { pagadorClienteId: 'c', empresaId: 'e', vencimento: '2027-02-20', vencimentoEscolhido: false }
  const { cobranca } = montarCobranca('g', 1, quem, faturas, '2027-02-10')
  render(
    <MemoryRouter>
      <AuthProvider>
        <EmpresaProvider>
          <ProvedorDeAvisos>
            <ReceberCobranca cobranca={cobranca} faturas={mapaPorId(faturas)} aoFechar={() => {}} />
          </ProvedorDeAvisos>
        </EmpresaProvider>
      </AuthProvider>
    </MemoryRouter>,
  )
  // The contract reaches the window through a collection read after the first render, so the test
  // waits for the sentence instead of looking for it at once.
  await screen.findByText(/confira no comprovante o que o órgão reteve/)
})
