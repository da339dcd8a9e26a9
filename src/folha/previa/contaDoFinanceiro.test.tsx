// @vitest-environment happy-dom

import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { expect, test } from 'vitest'
import { useAcerto } from '@/afastamentos/rescisao/useAcerto'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { usePrevia } from './usePrevia'

/* Todos ganham R$ 3.000,00 e estão no INSS até 31 de julho. O Financeiro não lê por que faltaram antes disso. */

const servidor = await abrirServidorDosTestes()
/**
 * Writes are merged, so a later test can change one field of a record and keep the others.
 */
const gravar = (caminho: string, dados: object) => servidor.banco.mesclar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
const contagensDosAfastamentos =
  noServidor<typeof import('../calculo/servidor/contagensDosAfastamentos.funcao')>('contagensDosAfastamentos')

/**
 * At 3.000,00 a month, each of 30 days is worth 100,00, which lets the expected salaries be read
 * as paid days.
 */
const fichaDe = (id: string, empresaId: string): Funcionario => ({
  id,
  nome: id,
  status: 'Ativo',
  empresaId,
  admissao: '2024-03-10',
  salarioCentavos: 3000_00,
})
const ANA = fichaDe('ana', 'e1')
/**
 * Each row sets an absence beside the start of the INSS period. Ana's sick note fills the 15 days
 * before it; bia's absence is bereavement leave, which does not count; caio's note ended in May,
 * with a gap; duda's note runs after the 15th and the INSS starts in July; elsa repeats ana in
 * another company.
 */
const AFASTADOS: [pessoa: Funcionario, motivo: string, de: string, ate: string, noInssDesde: string][] = [
  [ANA, 'atestado', '2026-06-01', '2026-06-15', '2026-06-16'],
  [fichaDe('bia', 'e1'), 'licenca-luto', '2026-06-14', '2026-06-15', '2026-06-16'],
  [fichaDe('caio', 'e1'), 'atestado', '2026-05-01', '2026-05-10', '2026-06-16'],
  [fichaDe('duda', 'e1'), 'atestado', '2026-06-16', '2026-06-30', '2026-07-01'],
  [fichaDe('elsa', 'e2'), 'atestado', '2026-06-01', '2026-06-15', '2026-06-16'],
]
for (const empresa of ['e1', 'e2']) await gravar(`empresas/${empresa}`, { nome: empresa })
for (const [{ id, ...ficha }, motivo, data, dataFim, inicio] of AFASTADOS) {
  const dela = { funcionarioId: id, grupoId: id, data, dataFim, status: 'Atestado' }
  const periodo = { id: `inss-${id}`, motivo: 'inss-doenca', inicio, fim: '2026-07-31' }
  await gravar(`funcionarios/${id}`, ficha)
  await gravar(`ocorrencias/${id}`, dela)
  // The reason and the CID are written only here, and not in ocorrencias: the reading by role
  // depends on that separation.
  await gravar(`ocorrencias_detalhe/${id}`, { ...dela, motivo, cid: 'F32' })
  await gravar(`escalas_zeradas/${periodo.id}`, { ...periodo, funcionarioId: id, fimBusca: periodo.fim })
}

/**
 * Nothing is rendered until someone is signed in, so the hooks do not start reading without a
 * user. Until then result.current is empty, hence the "?." in the waits.
 */
const ComQuemEntrou = ({ children }: { children: ReactNode }) => useAuth().ator && children
const wrapper = ({ children }: { children: ReactNode }) => (
  <AuthProvider>
    <ComQuemEntrou>{children}</ComQuemEntrou>
  </AuthProvider>
)

async function folha(mes: Mes) {
  const { result } = renderHook(() => usePrevia(mes, 'e1'), { wrapper })
  // Waits for the end of loading and for no error, so a refused read fails here and does not pass
  // as an empty payroll.
  await waitFor(() => expect(result.current?.previa).toMatchObject({ carregando: false, erro: null }))
  return result.current.previa!.pessoas
}

/**
 * Ana leaves on the last day of her INSS period. Only plain values are returned, to be compared
 * between roles.
 */
async function termo() {
  const { result } = renderHook(() => useAcerto(ANA, '2026-07-31'), { wrapper })
  await waitFor(() => expect(result.current?.acerto).toBeTruthy())
  const { linha, media, afastamentos } = result.current.acerto!
  return { salario: linha.r.salarioBase, media, afastamentos }
}

test('o Financeiro lê a folha e o termo de quem está no INSS como o RH', async () => {
  async function lerComo(papel: 'RH' | 'Financeiro') {
    const pagina = await entrarNoTeste(servidor, papel)
    const lido = { meses: [await folha('2026-06'), await folha('2026-07')], termo: await termo() }
    // The page is closed before the next role signs in, so that one session does not overlap the
    // other.
    await pagina.fechar()
    return lido
  }
  const doRh = await lerComo('RH')
  // In June ana has 15 paid days, hence 1500; the others are still paid in full. July is wholly
  // covered by the INSS and gives 0.
  const salarios = doRh.meses.map(pessoas => pessoas.map(({ func, r }) => [func.id, r.salarioBase / 100]))
  expect(salarios.map(Object.fromEntries)).toEqual([
    { ana: 1500, bia: 3000, caio: 3000, duda: 3000 },
    { ana: 0, bia: 0, caio: 0, duda: 0 },
  ])
  // Compares the whole rows and the settlement, not just the salaries summed up above.
  expect(await lerComo('Financeiro')).toEqual(doRh)
})

test('o Financeiro só recebe o que os motivos decidem, e só de quem alcança', async () => {
  // The limit to e1 stays written on the shared server for the tests that follow.
  await gravar(`usuarios/${servidor.uids.Financeiro}`, { permissoes: { empresasPermitidas: ['e1'] } })
  await entrarNoTeste(servidor, 'Financeiro')
  const deMaio = { inicio: '2026-05-01', fim: '2026-05-10', consumiria: 10 }
  const doMes = await contagensDosAfastamentos({ competencia: '2026-06' })
  // Only ana's start moves back, to 2026-06-01, because her sick note touches the INSS period.
  // Caio's ten days in May are not joined by themselves: they come back as a question, with the 10
  // days they would use up. Elsa does not appear, and no reason is disclosed.
  expect(doMes).toEqual({
    ana: { 'inss-ana': { inicio: '2026-06-01', consumidoAntes: 0, semResposta: null } },
    bia: { 'inss-bia': { inicio: '2026-06-16', consumidoAntes: 0, semResposta: null } },
    caio: { 'inss-caio': { inicio: '2026-06-16', consumidoAntes: 0, semResposta: deMaio } },
    duda: { 'inss-duda': { inicio: '2026-06-16', consumidoAntes: 0, semResposta: null } },
  })
  expect(await contagensDosAfastamentos({ funcionarioId: 'ana' })).toEqual({ ana: doMes.ana })
  // Asked for by name, someone from a company out of reach is refused; in the month's list she is
  // just left out.
  await expect(contagensDosAfastamentos({ funcionarioId: 'elsa' })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  await entrarNoTeste(servidor, 'Operacional')
  await expect(contagensDosAfastamentos({ competencia: '2026-06' })).rejects.toMatchObject({
    code: 'permission-denied',
  })
})

test('o motivo que o RH corrige muda a folha que o Financeiro tem aberta', async () => {
  await entrarNoTeste(servidor, 'Financeiro')
  const { result } = renderHook(() => usePrevia('2026-06', 'e1'), { wrapper })
  const salarioDaBia = () => result.current?.previa?.pessoas.find(({ func }) => func.id === 'bia')?.r.salarioBase
  // The old salary is awaited first, so that the new one can only come from the correction.
  await waitFor(() => expect(salarioDaBia()).toBe(3000_00))
  await gravar('ocorrencias_detalhe/bia', { motivo: 'atestado' })
  // The hook stays mounted: after the focus event the open payroll must show the new value without
  // being rendered again.
  window.dispatchEvent(new Event('focus'))
  // As a sick note, the absence from 14 June starts the 15 days, which end on the 28th. Two days
  // of the month go unpaid: 3.000,00 - 200,00.
  await waitFor(() => expect(salarioDaBia()).toBe(2800_00))
})

test('o RH de um cliente lê por inteiro a folha de quem adoeceu no posto de outro', async () => {
  // The post belongs to one client and the RH user may see only another, so the absence itself
  // falls outside that user's reach.
  await gravar('postos/farol', { nome: 'Farol', clienteId: 'marinha' })
  await gravar('ocorrencias/ana', { postoId: 'farol' })
  await gravar('ocorrencias_detalhe/ana', { postoId: 'farol' })
  await gravar(`usuarios/${servidor.uids.RH}`, { permissoes: { clientesPermitidos: ['porto'] } })
  await entrarNoTeste(servidor, 'RH')
  const dela = (await folha('2026-06')).find(({ func }) => func.id === 'ana')
  // Still 15 paid days. If the sick note were ignored, the company's 15 days would start on the
  // 16th, as with bia at first, and she would come out at 3.000,00.
  expect(dela?.r.salarioBase).toBe(1500_00)
})
