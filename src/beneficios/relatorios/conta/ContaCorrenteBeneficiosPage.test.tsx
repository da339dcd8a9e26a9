// @vitest-environment happy-dom
import { type Filtro, passaNosFiltros } from '@nuvem/comum/consulta'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { mesAnterior } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { assinaturasDaApuracao } from '../../contaCorrente/cadeia'
import { totaisDasPessoas } from '../../contaCorrente/lotes'
import type { PedidoBeneficio } from '../../pedidos/tipos'
import { ContaCorrenteBeneficiosPage } from './ContaCorrenteBeneficiosPage'

/**
 * Last month, relative to the day the test runs, so the fixture never ages into a different case.
 */
const competencia = mesAnterior(hoje().slice(0, 7))
/**
 * One closed order from 20 months before the settled month, with an adjustment of minus 4000 cents
 * that refers to the month before its own. The cast is needed because just some of the order's
 * fields are filled in.
 */
const pedidos = [mesAnterior(competencia, 20)].map(mes => ({
  id: `${mes}_e_VR`,
  competencia: mes,
  empresaId: 'e',
  beneficio: 'VR',
  estado: 'encerrado',
  acertos: [{ funcionarioId: 'ana', centavos: -40_00, porPosto: {}, mesCorrente: { competencia: mesAnterior(mes) } }],
})) as unknown as PedidoBeneficio[]
/**
 * Version 1 with no predecessor: the settlement that starts the chain.
 */
const primeira = { id: `${competencia}_e`, competencia, empresaId: 'e', empresaNome: 'Alfa', versao: 1, anterior: null }

vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ ator: null }) }))
// The stored signatures are computed from the full order list, old order included, while the page
// gets its orders through the filtered mock below. Both constants are read when the hook runs
// during render, after they are initialised, even though Vitest hoists the mock.
vi.mock('@/data/leituras/ganchos', () => ({
  useCollection: (colecao: unknown) => ({
    carregando: false,
    erro: null,
    data:
      colecao === 'beneficios_apuracoes'
        ? [
            {
              ...primeira,
              pedidos: {},
              acertosConsiderados: assinaturasDaApuracao(primeira, pedidos),
              totais: totaisDasPessoas([]),
              lotes: 0,
              pessoasNosLotes: 0,
            },
          ]
        : [],
  }),
}))
// Applies the page's own filters to the fixture, so the old order reaches the page just when its
// query would ask for it. Null filters return nothing.
vi.mock('../../pedidos/usePedidos', () => ({
  usePedidos: (filtros: Filtro[] | null) => ({
    carregando: false,
    erro: null,
    data: pedidos.filter(dados => filtros && passaNosFiltros(filtros, { id: dados.id, dados: dados as never })),
  }),
}))
afterEach(cleanup)

test('quem começa a apurar depois de anos de pedidos não lê que a apuração já está desatualizada', () => {
  render(
    <MemoryRouter initialEntries={['/?aba=meses']}>
      <ContaCorrenteBeneficiosPage />
    </MemoryRouter>,
  )
  // The months tab, opened through the address, prints this seal when problemaDe finds nothing;
  // getByText throws if the text is absent.
  expect(screen.getByText('Em dia')).toBeTruthy()
})
