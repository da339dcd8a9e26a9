// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Empresa } from '@/cadastro/tipos'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { resultadoDeTeste } from '../../calculo/paraTestes'
import { FOLHA_COM_LINHAS, type FolhaFechada } from '../../folhaFechada'
import { useFechamentoDoMes } from './useFechamentoDoMes'

/**
 * Shared by both tests, which stay apart by using different months for the same company.
 */
const servidor = await abrirServidorDosTestes()
const gravar = (caminho: string, dados: object) =>
  servidor.banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

// The supplement belongs to May and is paid on 20 June. Because it is declared by 'retificar', its
// 5,47 + 12,17 = 17,64 of social security and 4,87 of FGTS must appear in May's estimate.
test('a estimativa de um mês conta a complementar que o retifica, paga só no seguinte', async () => {
  const doMes = { competencia: '2026-05', empresaId: 'e1' }
  const encargos = { inssCentavos: 5_47, inssPatronalCentavos: 12_17, fgtsCentavos: 4_87, irrfCentavos: 0 }
  const paga = { ...doMes, pagamentoEm: '2026-06-20' }
  await gravar('funcionarios/ana', { nome: 'Ana', empresaId: 'e1' })
  // May's own payroll is closed with no lines, so everything in the expected guide comes from the
  // supplement.
  await gravar('folhas_fechadas/2026-05__e1', { ...doMes, linhasGuardadas: { total: 0 } })
  await gravar('folhas_complementares/c', {
    ...paga,
    ...{ canceladaEm: null, opcaoEsocial: 'retificar', linhasGuardadas: { versao: 'v', total: 1 } },
  })
  // The line is stored apart from its header and tied to it by registroId 'c' and versao 'v',
  // which have to agree with the record written above.
  await gravar('folhas_complementares_linhas/l', { ...paga, registroId: 'c', versao: 'v', linha: encargos })
  await entrarNoTeste(servidor, 'RH')
  const empresa = { id: 'e1', nome: 'Alfa' } as Empresa
  const { result } = renderHook(() => useFechamentoDoMes('2026-05', empresa), { wrapper: AuthProvider })
  // The hook reads its data asynchronously, so the expectation is retried until the estimate
  // arrives.
  await waitFor(() =>
    expect(result.current.guias?.guias).toMatchObject({
      dctfweb: { previdenciaCentavos: 17_64 },
      fgtsCentavos: 4_87,
    }),
  )
})

// Vacation tax follows the payment date: paid on 27 February and starting on 2 March, its 828,67
// belongs to February.
test('a estimativa de um mês tem o imposto das férias que nele se pagaram, e que só começam no seguinte', async () => {
  const folha = { competencia: '2026-02', empresaId: 'e1', pagamentoEm: '2026-03-05', fechadaEm: '2026-03-02' }
  const linhas = [{ funcionarioId: 'bia', funcionarioNome: 'Bia', r: resultadoDeTeste() }]
  // Header and lines are written in one transaction by the server's own helper. Bia needs a line
  // here because vacations count only for people who are in February's payroll.
  await servidor.banco.transacao(t =>
    gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, '2026-02__e1', { ...folha, linhas } as FolhaFechada),
  )
  await gravar('funcionarios/bia', {
    nome: 'Bia',
    empresaId: 'e1',
    cpf: '529.982.247-25',
    vinculo: 'CLT',
    admissao: '2024-01-02',
  })
  // The figures agree with each other: 5400,00 + 1800,00 - 809,51 - 828,67 = 5561,82.
  const verbas = {
    feriasCentavos: 5400_00,
    tercoCentavos: 1800_00,
    inssCentavos: 809_51,
    irrfCentavos: 828_67,
    liquidoCentavos: 5561_82,
  }
  const ferias = { funcionarioId: 'bia', diasGozados: 30, status: 'Paga', valores: { ...verbas, porCompetencia: [] } }
  const emFevereiro = { ...ferias, inicio: '2026-03-02', fim: '2026-03-31', pagoEm: '2026-02-27' }
  await gravar('ferias/paga', emFevereiro)
  // Same person and same amounts, but paid on 30 March, so it must stay out of February.
  await gravar('ferias/emMarco', { ...ferias, inicio: '2026-04-01', fim: '2026-04-30', pagoEm: '2026-03-30' })
  // De quem a folha de fevereiro não tem, também não se declaram nela.
  await gravar('funcionarios/caio', { nome: 'Caio', empresaId: 'e1', cpf: '111.444.777-35', admissao: '2024-01-02' })
  // Has the same dates and tax as Bia's vacation; counting it would bring the result to 1657,34.
  await gravar('ferias/deCaio', { ...emFevereiro, funcionarioId: 'caio' })
  await entrarNoTeste(servidor, 'RH')
  const empresa = { id: 'e1', nome: 'Alfa' } as Empresa
  const { result } = renderHook(() => useFechamentoDoMes('2026-02', empresa), { wrapper: AuthProvider })
  // Exactly one vacation's tax, which shows that the March payment and Caio's were both left out.
  await waitFor(() => expect(result.current.guias?.guias.dctfweb.irrfCentavos).toBe(828_67))
})
