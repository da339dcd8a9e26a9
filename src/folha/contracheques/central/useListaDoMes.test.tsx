// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, renderHook, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { resultadoDeTeste } from '../../calculo/paraTestes'
import { DECIMO_COM_LINHAS } from '../../decimo/decimoFechado'
import { FOLHA_COM_LINHAS } from '../../folhaFechada'
import { AbaDoMes } from './AbaDoMes'
import { useListaDoMes } from './useListaDoMes'

const servidor = await abrirServidorDosTestes()
/**
 * Paths are relative to the test organisation, and the data is merged into the record.
 */
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
afterEach(cleanup)

test('o 13º que cada empresa pagou, num mês ou noutro, a quem já se transferiu dela sai com os dados da pessoa', async () => {
  // Sets up someone who is in 'beta' today but was in `de` until `ate`, with the transfer done and
  // a first instalment closed by the former company.
  async function transferida(id: string, de: string, ate: string, pagamentoEm: string) {
    const passagem = { transferenciaId: `t-${id}`, empresaId: de, ate }
    await gravar(`funcionarios/${id}`, {
      nome: id,
      cpf: '12345678909',
      empresaId: 'beta',
      empresasAnteriores: [passagem],
    })
    await gravar(`esocial_transferencias/t-${id}`, { situacao: 'feita', funcionarioId: id, empresaOrigemId: de })
    const fechado = { ano: 2026, parcela: 'primeira', empresaId: de, situacao: 'fechada', pagamentoEm }
    // Amounts are in cents: 1000_00 is R$ 1.000,00. The line has no CPF, so a CPF on the payslip
    // has to come from the person's card.
    const linhas = [{ funcionarioId: id, nome: id, primeiraParcelaCentavos: 1000_00 }]
    await servidor.banco.transacao(t =>
      gravarComLinhas(t, AMBIENTE_DE_TESTE, DECIMO_COM_LINHAS, de, { ...fechado, linhas } as never),
    )
  }
  // Between them, the three people put the payment in the same month as `ate`, before it and after
  // it.
  await transferida('Bia', 'alfa', '2026-11', '2026-11-30')
  await transferida('Caio', 'gama', '2026-07', '2026-06-30')
  // Transferida no próprio mês, depois de paga.
  await transferida('Davi', 'delta', '2026-10', '2026-11-10')
  // RH may see the three former companies but not 'beta', where the three people are now.
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: ['alfa', 'gama', 'delta'] } })
  await entrarNoTeste(servidor, 'RH')

  // With no cards passed in, the hook has to fetch those of the people who moved by itself.
  const cadastros = { fichas: [], empresas: [] }
  // The month is December, yet the payments are from June and November: the 13th is searched by
  // year.
  const periodo = { tipo: 'decimo1', mes: '2026-12', ano: 2026 } as const
  const { result } = renderHook(() => useListaDoMes(periodo, cadastros, false), { wrapper: AuthProvider })
  // The readings arrive at different times, so the count is awaited before looking at the
  // documents.
  await waitFor(() => expect(result.current.lista?.linhas).toHaveLength(3))
  // A missing card would still give a row, named from the line but without a CPF; checking the
  // count alone wouldn't notice.
  expect(result.current.lista!.linhas.map(({ doc }) => !!doc.pessoa.cpf)).toEqual([true, true, true])
})

test('de duas portarias com o mesmo nome, só se imprime a do cliente escolhido; quem passou por ela no mês também é dela', async () => {
  await gravar('clientes/solar', { nome: 'Condomínio Solar' })
  await gravar('clientes/cais', { nome: 'Cais' })
  // Both posts have the same name on purpose: only the id and the client tell them apart.
  await gravar('postos/a', { nome: 'Portaria Principal', clienteId: 'solar' })
  await gravar('postos/b', { nome: 'Portaria Principal', clienteId: 'cais' })
  // Three people in 'a' and four in 'b'. The last one, P6, belongs to 'b' but spent 15 days in
  // each post.
  const linhas = ['a', 'a', 'a', 'b', 'b', 'b', 'b'].map((postoId, i) => ({
    funcionarioId: `p${i}`,
    funcionarioNome: `P${i}`,
    postoId,
    postoNome: 'Portaria Principal',
    r: resultadoDeTeste(),
    ...(i === 6 && { postos: ['a', 'b'].map(id => ({ postoId: id, dias: 15 })) }),
  }))
  const fechada = { competencia: '2026-12', empresaId: null, fechadaEm: '2027-01-02T12:00:00.000Z', linhas }
  // Header and lines go in within one transaction, split the way the hook reads them back.
  await servidor.banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-12', fechada as never),
  )
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: {} })
  await entrarNoTeste(servidor, 'RH')
  // The filter starts from the address: `?posto=a` picks the post by id, not by its repeated name.
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <MemoryRouter initialEntries={['/?posto=a']}>
          <AbaDoMes
            periodo={{ tipo: 'mensal', mes: '2026-12', ano: 2026 }}
            cadastros={{ fichas: [], empresas: [] }}
            ajustes={{ cfg: {}, padraoAntigo: null } as never}
            podeMexer={false}
            soImportados={false}
            irPara={() => {}}
          />
        </MemoryRouter>
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // The three people of 'a' plus P6 make 4 of the 7; matching by name would have given all 7.
  await screen.findByText(/4 de 7/)
  // The client's name in the option is what distinguishes the two posts for whoever chooses.
  expect(screen.getByLabelText('Local de trabalho').textContent).toContain('Portaria Principal · Condomínio Solar')
})
