// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { fonteDaBase } from '@/data/base/fonte'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { LinhasDoPedido } from '../pedidos/tipos'
import { EnviarAFornecedora } from './EnviarAFornecedora'
import type { PedidoNaTela } from './usePedidoNaTela'

// Any collection returns the same company row and any document is absent, so the file is built
// without data from a stored document.
vi.mock('@/data/leituras/ganchos', () => ({
  useCollection: () => ({ data: [{ id: 'e', nome: 'Alfa', cnpj: '11222333000181' }] }),
  useDoc: () => ({ data: null }),
}))
vi.mock('@/cadastro/parametros', () => ({ useParametrosDP: () => ({ config: PARAMETROS_DO_DP_PADRAO }) }))
vi.mock('@/data/base/SincronizadorDaBase', () => ({ useFonteDaBase: fonteDaBase }))
afterEach(cleanup)

const ANA = { id: 'ana', nome: 'Ana', cpf: '52998224725' }
/**
 * The numbers agree with each other: 15 days × R$ 30,00 = R$ 450,00, which is also the order total
 * used in abrir.
 */
const LINHA = {
  funcionarioId: 'ana',
  nome: 'Ana',
  ficha: ANA,
  dias: 15,
  valorDiaCentavos: 30_00,
  carregarCentavos: 450_00,
}

/**
 * What is left after role is spread last over the order, so a test can replace estado or add
 * operadora. The lines carry version 1 like the order, and conferido is true, so the button is not
 * held back by a pending check.
 */
function abrir({ role = 'RH', ...resto }: { role?: string; operadora?: string; estado?: string }) {
  const totais = { totalCentavos: 450_00, taxaCentavos: 0 }
  const pedido = {
    id: 'p',
    empresaId: 'e',
    competencia: '2026-06',
    beneficio: 'VR',
    estado: 'aprovado',
    totais,
    ...resto,
  }
  const acoes = { beneficiosAprovarPedido: true }
  const ator = { uid: 'u', role, papeis: [role], permissoes: { acoes }, acoesProprias: acoes }
  const tela = { pedido: { ...pedido, linhasVersao: 1 }, ator, diferencas: [], conferido: true }
  const linhas = { versao: 1, linhas: [LINHA], tabela: [], integracoes: [] }
  render(
    <ProvedorDeAvisos>
      <MemoryRouter>
        <EnviarAFornecedora tela={tela as unknown as PedidoNaTela} linhas={linhas as unknown as LinhasDoPedido} />
      </MemoryRouter>
    </ProvedorDeAvisos>,
  )
}

// Both roles get the same action permission, so the difference comes from the role alone. The
// blocking reason is hidden from Operacional, yet the button must remain, because the server is
// the one that answers whether the file can be made.
test.each([
  ['RH', 1],
  ['Operacional', 0],
])('o que falta ao arquivo só se diz a quem lê os dados das operadoras: %s', (role, quantas) => {
  abrir({ role, operadora: 'vr' })
  expect(screen.queryAllByText(/^Sem arquivo/)).toHaveLength(quantas)
  expect(screen.getByRole('button', { name: 'Gerar o arquivo' })).toBeTruthy()
})

// The proof sentence must appear in both states, which shows that the file itself was built; the
// portal steps are what disappears once the order is sent.
test.each([
  ['aprovado', 1],
  ['enviado', 0],
])('os passos do portal são de quem ainda vai comprar: %s', (estado, quantos) => {
  abrir({ estado, operadora: 'flash' })
  expect(screen.getByText(/exatamente o pedido aprovado/)).toBeTruthy()
  expect(screen.queryAllByText(/suba o arquivo/)).toHaveLength(quantos)
})
