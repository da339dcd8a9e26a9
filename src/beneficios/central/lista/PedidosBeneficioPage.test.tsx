// @vitest-environment happy-dom

import { entrarComo } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterAll, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { EmpresaProvider } from '@/shell/empresa/EmpresaProvider'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { PedidosBeneficioPage } from './PedidosBeneficioPage'

/**
 * One server and one session serve all the tests, and records written by one test stay for the
 * next. That is why each test uses its own company ids and people.
 */
const servidor = await abrirServidorDosTestes()
const pagina = await entrarComo(servidor)
afterAll(async () => {
  cleanup()
  sessionStorage.clear()
  await pagina.fechar()
})

/**
 * Paths are given relative to the test organisation, so callers write only the collection and the
 * id.
 */
const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

/**
 * Mounts the page from scratch as a user working in the given company. The earlier tree is removed
 * first, otherwise the screen queries could find notices from two pages at once.
 */
function abrirPedidos(empresaId: string) {
  cleanup()
  // The choice must be stored before rendering, so that it is already there when the providers
  // mount.
  sessionStorage.setItem('tarvo.empresa', empresaId)
  render(
    <MemoryRouter>
      <AuthProvider>
        <EmpresaProvider>
          <ProvedorDeAvisos>
            <PedidosBeneficioPage />
          </ProvedorDeAvisos>
        </EmpresaProvider>
      </AuthProvider>
    </MemoryRouter>,
  )
}

// Ana and Bia both join on the first day of the current month, and only Bia is in an order. With
// Norte open, the notice has to count one person and name Ana, with VR alone because her usaVA is
// false.
test('com uma empresa escolhida, só se diz dos admitidos dela que estão fora dos pedidos', async () => {
  const competencia = hoje().slice(0, 7)
  for (const [empresaId, nome] of [
    ['norte', 'Ana'],
    ['sul', 'Bia'],
  ]) {
    await gravar(`empresas/${empresaId}`, { nome: empresaId })
    await gravar(`funcionarios/${nome}`, { nome, empresaId, usaVR: true, usaVA: false, admissao: `${competencia}-01` })
  }
  const doSul = { competencia, empresaId: 'sul', beneficio: 'VR', estado: 'aprovado', pessoasIds: ['Bia'] }
  await gravar('beneficios_pedidos/p', { ...doSul, totais: { totalCentavos: 1, pessoas: 1 }, trilha: [] })
  abrirPedidos('norte')
  // The text is queried again at each call. getByText throws while the notice is not on screen,
  // and waitFor takes that as a reason to try again.
  const aviso = () => screen.getByText(/com admissão recente/).textContent
  await waitFor(() => expect(aviso()).toMatch(/1 pessoa\(s\).*: Ana \(VR\)\./))
})

// Three people with the same start date, schedule and profile differ in one point each: Lia is
// already in the order, Ivo is on holiday for the whole month, and Hugo is neither, so he alone
// must be named.
test('quem já era da casa e passou a receber depois da compra é nomeado, a não ser que esteja fora o mês inteiro', async () => {
  const competencia = hoje().slice(0, 7)
  await gravar('empresas/oeste', { nome: 'oeste' })
  await gravar('config/dp', { perfis: [{ id: 'v', nome: 'Vigilante', vrValorDiaCentavos: 3000 }] })
  for (const nome of ['Hugo', 'Ivo', 'Lia']) {
    const vales = { usaVR: true, usaVA: false, perfilBeneficioId: 'v' }
    await gravar(`funcionarios/${nome}`, { nome, empresaId: 'oeste', admissao: '2020-01-02', ...vales })
    const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00' }
    await gravar(`escalas/${nome}`, { funcionarioId: nome, status: 'Ativo', ...jornada })
  }
  // The holiday runs from the first to the last day of the month, which leaves Ivo no working day
  // to buy for.
  await gravar('ferias/ivo', { funcionarioId: 'Ivo', inicio: `${competencia}-01`, fim: ultimoDiaDoMes(competencia) })
  const doMes = { competencia, empresaId: 'oeste', beneficio: 'VR', estado: 'enviado', pessoasIds: ['Lia'] }
  await gravar('beneficios_pedidos/o', { ...doMes, totais: { totalCentavos: 1, pessoas: 1 }, trilha: [] })
  abrirPedidos('oeste')
  const aviso = () => screen.getByText(/com dias de trabalho/).textContent
  await waitFor(() => expect(aviso()).toMatch(/1 pessoa\(s\).*: Hugo \(VR\)\./))
})

test('quem se transferiu ficou fora dos pedidos da empresa em que então estava, e não dos da de agora', async () => {
  // The previous month is one of the three the page checks for people left out, along with the
  // current and the next. Profile 'v' is not written here: it is the one the earlier test left in
  // config/dp.
  const [competencia, jornada] = [mesAnterior(hoje().slice(0, 7)), { tipoJornada: '5x2', horaEntrada: '08:00' }]
  // This past link covers the whole of the previous month, so for that month Mia counts as
  // belonging to 'velha' although her record now says 'nova'.
  const eraDela = { empresaId: 'velha', ate: competencia, ultimoDia: ultimoDiaDoMes(competencia) }
  for (const id of ['velha', 'nova']) await gravar(`empresas/${id}`, { nome: id })
  const vales = { usaVR: true, usaVA: false, perfilBeneficioId: 'v' }
  const mia = { nome: 'Mia', empresaId: 'nova', empresasAnteriores: [eraDela], admissao: '2020-01-02', ...vales }
  await gravar('funcionarios/Mia', mia)
  await gravar('escalas/Mia', { funcionarioId: 'Mia', status: 'Ativo', ...jornada, horaSaida: '17:00' })
  // The order lists only Lia, which leaves Mia as the person outside it.
  const doMes = { competencia, empresaId: 'velha', beneficio: 'VR', estado: 'enviado', pessoasIds: ['Lia'] }
  await gravar('beneficios_pedidos/velha', { ...doMes, totais: { totalCentavos: 1, pessoas: 1 }, trilha: [] })
  abrirPedidos('velha')
  const aviso = () => screen.getByText(/com dias de trabalho/).textContent
  await waitFor(() => expect(aviso()).toMatch(/1 pessoa\(s\).*: Mia \(VR\)\./))
})

test('quem entrou sem dizer se recebe vales é nomeado, e passa a recebê-los com o perfil do cargo', async () => {
  await gravar('empresas/leste', { nome: 'leste' })
  await gravar('config/dp', {
    perfis: [
      { id: 'v', nome: 'Vigilante', cargos: ['Vigilante'], vrValorDiaCentavos: 3000, vtValorDiaCentavos: 1000 },
      { id: 'p', nome: 'Porteiro', cargos: ['Porteiro'], vaValorCentavos: 20000 },
    ],
  })
  // Each record is one case. Caio gets 'v' from his job; Davi keeps his own 'v' although his job
  // points to 'p'; Eva gets 'p' from her job; Fia's job has no profile; Gil already has an answer
  // in usaVR, so he is not listed at all.
  const novos = {
    Caio: { cargo: 'Vigilante' },
    Davi: { cargo: 'Porteiro', perfilBeneficioId: 'v' },
    Eva: { cargo: 'Porteiro' },
    Fia: { cargo: 'Copeira' },
    Gil: { cargo: 'Vigilante', usaVR: false },
  }
  for (const [nome, ficha] of Object.entries(novos))
    await gravar(`funcionarios/${nome}`, { nome, empresaId: 'leste', ...ficha })
  const ficha = (nome: string) => servidor.banco.ler<Funcionario>(`orgs/${AMBIENTE_DE_TESTE}/funcionarios/${nome}`)
  // Enquanto a gravação de antes não acaba, os botões não respondem.
  const apertar = (name: string) =>
    waitFor(() => {
      // A missing or disabled button makes the callback throw and waitFor repeats it. The click
      // comes last, so it fires only in the attempt that passes both checks.
      const botao = screen.getByRole<HTMLButtonElement>('button', { name })
      expect(botao.disabled).toBe(false)
      fireEvent.click(botao)
    })

  abrirPedidos('leste')
  const aviso = () => screen.getByText(/fora dos pedidos: /).textContent
  // Four names are exactly what the notice shows in full, so the sentence ends without a count of
  // further people.
  await waitFor(() => expect(aviso()).toMatch(/^4 pessoas não têm .* recebem vales.*: Caio, Davi, Eva, Fia\.$/))
  await apertar('Dar o perfil do cargo')
  // The first press brings up a second button that counts three people, not four, because no
  // profile matches Fia's job.
  await apertar('Dar o perfil do cargo a 3 pessoas')
  await waitFor(() => expect(aviso()).toMatch(/^1 pessoa não tem .*: Fia\.$/))
  const doVigilante = { perfilBeneficioId: 'v', usaVR: true, usaVT: true }
  // The records are read from the database at each attempt, since the writes may finish after the
  // notice has changed. toMatchObject compares only the fields listed.
  await waitFor(async () =>
    expect([await ficha('Caio'), await ficha('Davi'), await ficha('Eva')]).toMatchObject([
      doVigilante,
      doVigilante,
      { perfilBeneficioId: 'p', usaVA: true },
    ]),
  )
  // Profile 'p' has a value for VA only, and the fields it does not cover must stay absent instead
  // of being written as false.
  expect(await ficha('Eva')).not.toHaveProperty('usaVR')

  await apertar('Não recebe')
  // The first name is the notice's button, singular because only Fia is left; this one is the
  // confirm button of the dialog. A string name has to match in full, so the two are not confused.
  await apertar('Não recebem')
  // With nobody left to settle, the component renders nothing, hence queryByText, which returns
  // null instead of throwing.
  await waitFor(() => expect(screen.queryByText(/fora dos pedidos: /)).toBeNull())
  await waitFor(async () => expect(await ficha('Fia')).toMatchObject({ usaVT: false, usaVR: false, usaVA: false }))
})
