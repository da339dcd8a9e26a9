// @vitest-environment happy-dom
import { atualizarDocumento, documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { abrirPagina, entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { diaNoFuso } from '@/data/calendario/fuso'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { ContextoDaEmpresa, useEmpresa } from '@/sessao/empresa'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { useConfigDoPainel } from '../useConfigDoPainel'
import { ChaoDoPainelProvider, RecorteDoPainel } from './ChaoDoPainel'
import { usePainel } from './usePainel'

/**
 * One server serves all the tests below and keeps what they write, so a test that changes an
 * account's permissions has to put them back.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

const HOJE = diaNoFuso(Date.now())
const guardar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/alfa/${caminho}`, dados)

// Two companies serve the same client, each with its own contract, post, employee and schedule.
// The client alone therefore cannot tell them apart; the post can.
for (const empresaId of ['limpa', 'segura']) {
  await guardar(`contratos/${empresaId}`, { clienteId: 'shopping', empresaId })
  await guardar(`postos/${empresaId}`, { nome: empresaId, clienteId: 'shopping', contratoId: empresaId })
  await guardar(`funcionarios/de-${empresaId}`, { nome: empresaId, empresaId, status: 'Ativo', admissao: '2020-01-01' })
  await guardar(`escalas/${empresaId}`, {
    funcionarioId: `de-${empresaId}`,
    postoId: empresaId,
    status: 'Ativo',
    // Quem faz 12x36 trabalha também no feriado: o teste corre em qualquer dia.
    tipoJornada: '12x36',
    diaBase: HOJE,
    horaEntrada: '00:00',
    horaSaida: '23:59',
  })
}
// This client has a contract but no post, so its records can only be judged by the client.
await guardar('contratos/da-escola', { clienteId: 'escola', empresaId: 'limpa' })
await servidor.gatilhos.esperar()

/**
 * Read by Dentro when it renders, so it must be set before the hook is mounted; changing it later
 * renders nothing by itself.
 */
let empresaId = ''

function Dentro({ children }: { children: ReactNode }) {
  // Placed between the provider and a second cut: the outer cut keeps the company context from
  // around it, and the hook sees the inner one, as with a card tied to a company.
  const filtro = {
    ...useEmpresa(),
    empresaSelecionada: empresaId,
    pertenceEmpresa: (id: unknown) => !empresaId || id === empresaId,
  }
  return (
    <AuthProvider>
      <ChaoDoPainelProvider modo="tela" estilo={{}}>
        <ContextoDaEmpresa value={filtro}>
          <RecorteDoPainel>{children}</RecorteDoPainel>
        </ContextoDaEmpresa>
      </ChaoDoPainelProvider>
    </AuthProvider>
  )
}

/**
 * Signing in comes before mounting, so the readings start with the rights of the role under test.
 */
async function abrir(papel: PapelDeTeste, empresa = '') {
  await entrarNoTeste(servidor, papel)
  empresaId = empresa
  return renderHook(usePainel, { wrapper: Dentro })
}

test('o cartão nada recebe até chegar tudo, e uma batida muda a presença', async () => {
  const { result } = await abrir('Operacional')
  // Checked without waiting, right after the first render, to catch the state before any reading
  // arrives.
  expect(result.current).toMatchObject({ hoje: HOJE, aoVivo: null, postos: null, leitura: { carregando: true } })
  await waitFor(() => expect(result.current.aoVivo).not.toBeNull())
  expect(result.current.leitura).toEqual({ carregando: false, erro: null })
  // No company is chosen, so both employees count, and today is the base day of their shifts.
  expect(result.current.aoVivo!.geral).toMatchObject({ esperados: 2, bateram: 0 })
  // À meia-noite em que o horário começa: uma entrada perto da seguinte já seria do dia de amanhã.
  await guardar('pontos/1', { funcionarioId: 'de-limpa', tipo: 'Entrada', data: `${HOJE}T03:00:00.000Z` })
  await waitFor(() => expect(result.current.aoVivo!.geral.bateram).toBe(1))
})

test('preso a uma empresa, o cartão só vê a gente e a operação dela', async () => {
  const { result } = await abrir('Admin', 'segura')
  await waitFor(() => expect(result.current.aoVivo).not.toBeNull())
  const { funcionarios, postos, postoNaEmpresa, aoVivo } = result.current
  // One employee but two posts: the people are cut by company, while the posts come whole and are
  // told apart by postoNaEmpresa on the next line.
  expect([funcionarios!.map(({ id }) => id), postos!.length]).toEqual([['de-segura'], 2])
  expect(['limpa', 'segura'].map(postoId => postoNaEmpresa!({ postoId }))).toEqual([false, true])
  // Numa casa de uma só empresa, que ninguém escolheu, o posto sem contrato ainda sumiria do painel.
  expect(postoNaEmpresa!({ clienteId: 'ainda sem contrato' })).toBe(true)
  expect(aoVivo!.geral.esperados).toBe(1)
})

test('quem só vê algumas empresas não recebe a operação das outras, também sem escolher nenhuma', async () => {
  const doOperacional = `usuarios/${servidor.uids.Operacional}`
  const limitar = (empresasPermitidas: string[]) =>
    servidor.banco.atualizar(`orgs/alfa/${doOperacional}`, { permissoes: { empresasPermitidas } })
  // Written here and not with the shared data, because the previous test counts exactly two posts.
  await guardar('postos/por-contratar', { nome: 'Obra nova', clienteId: 'construtora' })
  await limitar(['segura', 'outra'])
  const { result } = await abrir('Operacional')
  const ver = async (painel: typeof result) => {
    await waitFor(() => expect(painel.current.postoNaEmpresa).not.toBeNull())
    // In order: a post under a contract of a company not allowed, a client with only such a
    // contract, an allowed post, an unknown post, a post without a contract, and a client known
    // only by that post. Only the first two are refused.
    const lugares = [
      { postoId: 'limpa' },
      { clienteId: 'escola' },
      { postoId: 'segura' },
      { postoId: 'de lugar nenhum' },
      { postoId: 'por-contratar' },
      { clienteId: 'construtora' },
    ]
    return lugares.map(lugar => painel.current.postoNaEmpresa!(lugar))
  }
  // The first panel is read to the end before the second one opens, since opening it changes the
  // company that both wrappers share.
  const ditos = [await ver(result), await ver((await abrir('Operacional', 'segura')).result)]
  // Restored before the comparison, so a failure there does not leave the account limited for the
  // following tests.
  await limitar([])
  expect(ditos).toEqual([
    [false, false, true, true, true, true],
    [false, false, true, true, true, true],
  ])
})

test('a leitura que o servidor recusa é dita, e não vira um painel em que tudo vai bem', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'info').mockImplementation(() => {})
  const { result } = await abrir('Colaborador')
  await waitFor(() => expect(result.current.leitura.erro).toBeTruthy())
  // The error ends the loading but leaves the lists null, so a card can tell a refusal from an
  // empty day.
  expect(result.current).toMatchObject({ aoVivo: null, postos: null, leitura: { carregando: false } })
})

test('fora do chão, o recorte não finge que há dados', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The cut is mounted without the provider, so its context is null and it throws before usePainel
  // runs.
  expect(() => renderHook(usePainel, { wrapper: RecorteDoPainel })).toThrow(
    'RecorteDoPainel fora do ChaoDoPainelProvider',
  )
})

test('a parede sabe desde quando cada empresa cobra aqui, sem saber quem aprova faturas', async () => {
  const inicioNoSistema = { segura: { competencia: '2026-03' } }
  await guardar('config/faturamento', {
    inicioNoSistema,
    alcada: { ligada: true },
    fechamento: { fechadoAte: '2026-01' },
  })
  const conta = `orgs/alfa/usuarios/${servidor.uids.Financeiro}`
  // The account is left with the TV panel module alone, and the document holds two more fields
  // than it should receive.
  await servidor.banco.atualizar(conta, { permissoes: { modulos: ['painel-tv'] } })
  const parede = await abrirPagina(servidor, 'Financeiro')
  const lido = await lerDocumento(documentoPorCaminho(parede.banco, 'orgs/alfa/config/faturamento'))
  parede.fechar()
  await servidor.banco.atualizar(conta, { permissoes: {} })
  // Compares the whole document, so any extra field that came along would fail the test.
  expect(lido.data()).toEqual({ inicioNoSistema })
})

test('só o Admin arruma o painel; a equipe toda o segue ao vivo, e ninguém mais o lê', async () => {
  // Reads as whoever is signed in at that moment, so the same call gives different answers along
  // the test.
  const existe = async (id: string) => (await lerDocumento(docDoAmbiente('config', id))).exists()
  await entrarNoTeste(servidor, 'Admin')
  await gravarDocumento(docDoAmbiente('config', 'painel'), { ordem: ['caixa'] })
  await gravarDocumento(docDoAmbiente('config', 'painel_versoes'), { versoes: [] })
  expect([await existe('painel'), await existe('painel_versoes')]).toEqual([true, true])
  await entrarNoTeste(servidor, 'Cliente')
  // A refused reading shows up here as a document that does not exist, not as a rejection; the
  // refused write further down does reject.
  expect(await existe('painel')).toBe(false)

  await entrarNoTeste(servidor, 'RH')
  // The team follows the panel itself, but its saved versions stay out of reach for this role.
  expect(await existe('painel_versoes')).toBe(false)
  await expect(atualizarDocumento(docDoAmbiente('config', 'painel'), { ordem: [] })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  const { result } = renderHook(useConfigDoPainel, { wrapper: AuthProvider })
  expect(result.current).toEqual({ config: null, carregando: true, erro: null })
  await waitFor(() => expect(result.current.config?.ordem).toEqual(['caixa']))
  // The change is made on the server, without remounting the hook, so the new order can only
  // arrive through the open reading.
  await act(() => servidor.banco.mesclar('orgs/alfa/config/painel', { ordem: ['frota'] }))
  await waitFor(() => expect(result.current.config?.ordem).toEqual(['frota']))
})
