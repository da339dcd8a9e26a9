// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { PessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import { ContaCorrenteNaSaida, QuadroDosCartoesNaSaida } from './BeneficiosNaSaida'

/**
 * The month doubles as `apuracaoId`, so the extracts differ from one another by month; the company
 * is 'e' unless the case is about the one the person came from.
 */
const extrato = (competencia: string, diferencaCentavos: number, empresaId = 'e') => ({
  funcionarioId: 'a',
  apuracaoId: competencia,
  empresaId,
  competencia,
  nome: 'Ana',
  contas: { VR: { diferencaCentavos } },
})

/**
 * Shared by the tests, which change it in place. `vi.mock` is hoisted above this line, and that
 * works because the factory reads `ator` when `useAuth` is called, not before. The empty list
 * limits nothing: the first row of the table below sees the company 'antes' with it.
 */
const ator = { permissoes: { empresasPermitidas: [] as string[] } }
vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ role: 'Admin', isSuperAdmin: true, ator }) }))
/**
 * The mocked hook hands out this same array, so a test changes its contents instead of swapping
 * it.
 */
const pedidos: object[] = []
vi.mock('@/beneficios/pedidos/usePedidos', () => ({ usePedidos: () => ({ data: pedidos, carregando: false }) }))
vi.mock('@/beneficios/contaCorrente/useApuracoes', () => ({
  useExtratosDaPessoa: () => ({
    data: [extrato('2026-02', 120_00), extrato('2026-08', 30_00, 'antes'), extrato('2026-09', 15_00)],
    carregando: false,
  }),
}))
afterEach(cleanup)

test('a rescisão paga o que se deve deste contrato, também na empresa de que a pessoa se transferiu, e não o do anterior', () => {
  // The current contract starts on 2026-08-03, so the 120,00 of February belongs to the previous
  // one. What is left is 30,00 from 'antes' plus 15,00 from 'e': the 45,00 expected.
  const contratosAnteriores = [{ admissao: '2025-01-10', desligamentoEm: '2026-02-20' }]
  const func = { id: 'a', admissao: '2026-08-03', contratosAnteriores } as Funcionario
  render(<ContaCorrenteNaSaida func={func} mesDaSaida="2026-09" />)
  expect(screen.getByText(/devidos e NÃO creditados/).textContent).toMatch(/R\$\s45,00/)
})

test('quem não vê a empresa de antes não lê metade da conta como se fosse toda', () => {
  ator.permissoes.empresasPermitidas = ['e']
  const empresasAnteriores = [{ transferenciaId: 't', empresaId: 'antes', ate: '2026-07', ultimoDia: '2026-08-17' }]
  render(
    <ContaCorrenteNaSaida func={{ id: 'a', empresaId: 'e', empresasAnteriores } as Funcionario} mesDaSaida="2026-09" />,
  )
  expect(screen.queryByText(/devidos e NÃO creditados/)).toBeNull()
  expect(screen.getByText(/Não foi possível ler a conta corrente/)).toBeTruthy()
})

const daEmpresaDeAntes = (ultimoDia: string) =>
  ({
    ...{ id: 'a', empresaId: 'e' },
    empresasAnteriores: [{ transferenciaId: 't', empresaId: 'antes', ate: '2026-07', ultimoDia }],
  }) as Funcionario

// With September as the exit month, a hidden company blocks the reading if the last day there is
// 2026-08-01 or later: 2026-09-10 does, 2024-05-10 does not.
test.each<[string, Funcionario, permitidas: string[], RegExp, mudou: number[]]>([
  ['diz-se a quem a vê', daEmpresaDeAntes('2026-09-10'), [], /até a saída — sobraram R\$\s150,00/, [150_00]],
  ['não se perde por quem não a vê', daEmpresaDeAntes('2026-09-10'), ['e'], /Não foi possível ler os pedidos/, []],
  ['já lá vai, de quem veio há muito', daEmpresaDeAntes('2024-05-10'), ['e'], /sobraram R\$\s150,00/, [150_00]],
])('o cartão que a empresa de antes carregou para o mês da saída %s', (_, ficha, permitidas, texto, mudou) => {
  ator.permissoes.empresasPermitidas = permitidas
  const doMes = { competencia: '2026-09', beneficio: 'VT', operadora: 'jae', estado: 'creditado' }
  pedidos.splice(0, 1, { ...doMes, empresaId: 'antes', calculados: { a: 200_00 } })
  // 200,00 loaded less 50,00 owed leaves 150,00, which replaces the 180,00 already marked.
  const [nada, vt] = [{ brutoCentavos: 0 }, { brutoCentavos: 50_00 }]
  const linha = {
    func: { id: 'a' },
    empresaId: 'e',
    beneficios: { vt, vr: nada, va: nada },
    apuracao: { apuravel: true },
  }
  const aoMudar = vi.fn()
  render(
    <QuadroDosCartoesNaSaida
      ficha={ficha}
      linha={linha as unknown as PessoaDaPrevia}
      competencia="2026-09"
      descontoVT={180_00}
      aoMudarDescontoVT={aoMudar}
    />,
  )
  expect(screen.getByText(texto)).toBeTruthy()
  // `flat` joins the arguments of the calls: [150_00] means a single correction, and [] that the
  // mark stays as it was.
  expect(aoMudar.mock.calls.flat()).toEqual(mudou)
})
