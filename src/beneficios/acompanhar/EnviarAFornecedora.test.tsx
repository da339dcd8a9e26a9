// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { PARAMETROS_DO_DP_PADRAO } from '@/folha/parametros/padrao'
import type { LinhasDoPedido } from '../pedidos/tipos'
import { EnviarAFornecedora } from './EnviarAFornecedora'
import type { PedidoNaTela } from './usePedidoNaTela'

vi.mock('@/data/leituras/ganchos', () => ({ useCollection: () => ({ data: [] }), useDoc: () => ({ data: null }) }))
vi.mock('@/folha/parametros', () => ({ useParametrosDP: () => ({ config: PARAMETROS_DO_DP_PADRAO }) }))
vi.mock('@/data/base/SincronizadorDaBase', () => ({ useFonteDaBase: fonteDaBase }))
afterEach(cleanup)

test.each([
  ['RH', 1],
  ['Operacional', 0],
])('o que falta ao arquivo só se diz a quem lê os dados das operadoras: %s', (role, quantas) => {
  const totais = { totalCentavos: 0, taxaCentavos: 0 }
  const pedido = { id: 'p', beneficio: 'VR', operadora: 'vr', operadoraNome: 'VR', estado: 'aprovado', totais }
  const permissoes = { acoes: { beneficiosAprovarPedido: true } }
  const ator = { uid: 'u', role, papeis: [role], permissoes, acoesProprias: permissoes.acoes }
  const tela = { pedido, ator, diferencas: [], conferido: true } as unknown as PedidoNaTela
  render(
    <ProvedorDeAvisos>
      <EnviarAFornecedora
        tela={tela}
        linhas={{ linhas: [], tabela: [], integracoes: [] } as unknown as LinhasDoPedido}
      />
    </ProvedorDeAvisos>,
  )
  expect(screen.queryAllByText(/^(Sem|Nenhum) arquivo/)).toHaveLength(quantas)
  expect(screen.getByRole('button', { name: 'Gerar o arquivo' })).toBeTruthy()
})
