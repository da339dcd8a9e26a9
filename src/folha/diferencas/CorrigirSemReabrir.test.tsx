// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { gravarComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { linhasDaBase } from '@/data/base/embutida/catalogo'
import type { Mes } from '@/data/calendario/dias'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { calcularMes } from '../calculo/calcularMes'
import { lerMesDaFolha } from '../calculo/servidor/mesDaFolha'
import { contrachequesDasComplementares } from '../contracheques/central/contrachequesDasComplementares'
import { corpoDoFechamento, linhaAFechar, planoDoFechamento } from '../fechamento/planoDoFechamento'
import { FOLHA_COM_LINHAS } from '../folhaFechada'
import { checkupDoMes } from '../previa/checkupDoMes'
import type { Previa } from '../previa/tipos'
import { CorrigirSemReabrir } from './CorrigirSemReabrir'
import { lerComplementares } from './lerPagamentos'

// Unmounts what was rendered, but leaves the database as the test left it.
afterEach(cleanup)

/**
 * One server and one database serve the whole sequence of tests, and what a test writes is still
 * there for the next. The order therefore matters: moving a test or running it alone changes the
 * data it finds.
 */
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
/**
 * Prefixes the test organisation, so callers pass paths relative to it, and writes through
 * semGatilhos.
 */
const gravar = (caminho: string, dados: object) =>
  banco.semGatilhos().gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
/**
 * The fixed hoje keeps the reading independent of the clock: on 20 June, May is already closed and
 * June is the month that follows it.
 */
const lerMes = (competencia: Mes, soAlgumasEmpresas = false) =>
  lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId: 'e1', hoje: '2026-06-20', soAlgumasEmpresas })

await gravar('empresas/e1', { nome: 'Alfa' })
/**
 * Amounts are integers in centavos, so 3000_00 is R$ 3.000,00. Later tests spread this contract
 * and override parts of it.
 */
const contrato = { status: 'Ativo', empresaId: 'e1', admissao: '2024-01-10', salarioCentavos: 3000_00 }
for (const nome of ['Ana', 'Bia', 'Caio', 'Davi', 'Eva']) await gravar(`funcionarios/${nome}`, { nome, ...contrato })
/**
 * May is closed here through the real calculation, with nobody absent. The order is essential: the
 * absences below are written afterwards, so Ana, Bia and Caio differ from what was paid, while
 * Davi and Eva still match it.
 */
const plano = planoDoFechamento(await lerMes('2026-05'))
const linhas = (await calcularMes(plano.contexto)).pessoas.map(pessoa => linhaAFechar(plano, pessoa))
const corpo = corpoDoFechamento(plano, linhas, { por: 'DP', em: '2026-06-02T12:00:00.000Z' })
await banco.transacao(t => gravarComLinhas(t, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, plano.id, corpo))
for (const funcionarioId of ['Ana', 'Bia', 'Caio'])
  await gravar(`ocorrencias/${funcionarioId}`, { funcionarioId, data: '2026-05-12', status: 'Falta' })

/**
 * Reads and calculates the month anew on each call, so a test must write its data before opening
 * the panel. The cast is there because the object carries just part of a Previa.
 */
async function abrirPainel(soAlgumasEmpresas = false) {
  await entrarNoTeste(servidor, 'RH')
  const contexto = await lerMes('2026-05', soAlgumasEmpresas)
  const [fechada] = contexto.fechadasDoMes
  const previa = { ...(await calcularMes(contexto)), contexto, fechada, empresaId: 'e1', empresas: [] }
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <CorrigirSemReabrir previa={previa as unknown as Previa} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
}

/**
 * Waits until the button exists and is enabled. The panel disables its actions while its data is
 * not up to date or a launch is running, and a click on a disabled button would be lost silently.
 */
const clicar = async (name: string) =>
  fireEvent.click(
    await waitFor(() => {
      const botao = screen.getByRole<HTMLButtonElement>('button', { name })
      expect(botao.disabled).toBe(false)
      return botao
    }),
  )
const marca = (name: string) => screen.findByRole<HTMLInputElement>('checkbox', { name })

// Each of the five had R$ 248,60 withheld against R$ 150,00 under the new table: 98,60 too much,
// and 5 × 98,60 = 493,00. Davi and Eva have no absence, so the table is all they have; they are
// the two dismissed together, which leaves three in the notice.
test('a tabela que saiu tarde diz-se uma vez, para a folha inteira, e quem só tem isso dispensa-se junto', async () => {
  // Takes the last catalogue row of this key that has a value and copies it, so the published row
  // has the fields of a real one and differs in id, value and desfeita.
  const tabela = linhasDaBase.findLast(({ chave, valor }) => chave === 'folha.inss_empregado.tabela' && !!valor)!
  const valor = { faixas: [{ ate_centavos: 9000_00, aliquota: 50_000 }] }
  // Both calls write the same document, so publicar(true) replaces the row published before it.
  // The call at the end of the test keeps the new table from affecting the tests that follow.
  const publicar = (desfeita: boolean) =>
    banco.semGatilhos().gravar('fiscal_global_valores/nova', { ...tabela, linhaId: 'nova', valor, desfeita })
  await publicar(false)
  await abrirPainel()
  // De R$ 3.000,00 retiveram-se R$ 248,60; hoje, R$ 150,00.
  const aviso = await screen.findByText(/a 5 pessoas reteve-se R\$\s493,00 a mais\. .* "Reabrir a competência"/)
  expect(document.body.textContent).not.toContain('reabra só esta pessoa')
  expect(screen.queryByRole('region', { name: 'Davi' })).toBeNull()
  // The search stays inside the notice, so that a button of the same name on a person's row cannot
  // be picked instead.
  fireEvent.click(within(aviso.closest<HTMLElement>('[data-aviso]')!).getByRole('button', { name: 'Não é erro' }))
  const janela = await screen.findByRole('dialog', { name: 'Não é erro: 2 pessoas' })
  fireEvent.change(within(janela).getByRole('textbox'), { target: { value: 'Acertado com o contador' } })
  fireEvent.click(within(janela).getByRole('button', { name: 'Guardar' }))
  await screen.findByText(/a 3 pessoas reteve-se/)
  await publicar(true)
})

// Caio's entry made by hand refers to May and falls in June, so it may be the same difference. The
// group mark counts two people, Ana and Bia, and leaves him out, yet his own checkbox still works.
test('"Todas" não leva quem tem algo lançado à mão para o mesmo mês: essa marca-se à parte', async () => {
  await gravar('lancamentos_previa/caio', {
    funcionarioId: 'Caio',
    natureza: 'faltasAnteriores',
    valorCentavos: 100_00,
    referencia: '2026-05',
    competencia: '2026-06',
    origem: 'avulso',
    situacao: 'ativo',
  })
  await abrirPainel()
  fireEvent.click(await screen.findByLabelText('Todas as 2 com valor a acertar e nada lançado à mão'))
  const marcadas = ['Ana', 'Bia', 'Caio'].map(nome => screen.getByRole<HTMLInputElement>('checkbox', { name: nome }))
  expect(marcadas.map(({ checked }) => checked)).toEqual([true, true, false])
  fireEvent.click(marcadas[2]!)
  // The same elements are read again: checked is a live property, so there is no need to query the
  // screen a second time.
  expect(marcadas.map(({ checked }) => checked)).toEqual([true, true, true])
})

/**
 * A raise recorded on 10 June that takes effect on 1 May. May was closed at R$ 3.000,00 and is now
 * calculated from R$ 3.300,00, which creates a difference in a month already paid.
 */
const AUMENTO = {
  salarioCentavos: 3300_00,
  vigenciasContratuais: [
    {
      aPartirDe: '2026-06-10',
      dtEf: '2026-05-01',
      motivo: 'dissidio',
      em: '2026-06-10T12:00:00.000Z',
      muda: { salarioCentavos: 3300_00 },
      antes: { salarioCentavos: 3000_00 },
    },
  ],
}

// Three situations side by side: Ana left and has the raise, Bia is still employed and has it too,
// and Caio left with an allowance that became known later. Ana goes to the complementary payroll,
// Bia to June, and Caio is told of a separate receipt.
test('a quem já recebeu o acerto da saída, a diferença paga-se numa complementar, e não na folha seguinte', async () => {
  await gravar('config/dp', { folhaComplementar: { ligada: true, opcaoEsocial: 'pagamento' } })
  const saida = { status: 'Desligado', desligamentoEm: '2026-06-05' }
  await gravar('funcionarios/Ana', { nome: 'Ana', ...contrato, ...AUMENTO, ...saida })
  await gravar('funcionarios/Bia', { nome: 'Bia', ...contrato, ...AUMENTO })
  // O adicional que só depois se soube, ninguém o leva sozinho.
  const adicional = { adicionalPericulosidade: true, valeDesde: SEMPRE }
  await gravar('funcionarios/Caio', { nome: 'Caio', ...contrato, ...adicional, ...saida })
  // The confirmed termination with its cost paid is what makes Ana and Caio people who have
  // already received their settlement.
  for (const funcionarioId of ['Ana', 'Caio'])
    await gravar(`rescisoes/${funcionarioId}`, {
      funcionarioId,
      situacao: 'confirmada',
      dtDeslig: saida.desligamentoEm,
      origem: { calculo: {} },
      termo: { verbas: [] },
      contas: { custo: { situacao: 'Paga' } },
    })
  await abrirPainel()
  for (const nome of ['Ana', 'Bia']) fireEvent.click(await marca(nome))
  const dela = (name: string) => screen.getByRole('region', { name }).textContent
  expect(dela('Ana')).toMatch(/Saiu em 05\/06\/2026, e já nenhuma folha leva esta diferença: pague-a numa folha compl/)
  expect(dela('Caio')).toContain('paga-se em recibo à parte')
  expect(dela('Bia')).not.toContain('Saiu em')

  // Both are marked, but the launch takes Bia alone, hence two entries for one person.
  await clicar('Lançar na folha de 06/2026')
  await screen.findByText(/^2 lançamento\(s\) de 1 pessoa\(s\) na folha de 06\/2026/)
  // The marks are redefined after the launch finishes. Waiting for Ana to be marked still makes
  // sure the complementary payroll opens with her in it.
  await waitFor(() => expect(screen.getByRole<HTMLInputElement>('checkbox', { name: 'Ana' }).checked).toBe(true))
  await clicar('Pagar numa folha complementar')
  fireEvent.change(await screen.findByLabelText(/^Motivo/), { target: { value: 'Dissídio da categoria' } })
  await screen.findByText('Ana: O desconto fica de fora, e já nenhuma folha o leva: combine-o com ela.')
  await clicar('Gravar a complementar')
  await screen.findByText(/^Folha complementar nº 1 gravada: 1 pessoa\(s\)/)

  const ler = (colecao: string) => banco.buscar<Record<string, unknown>>(`orgs/${AMBIENTE_DE_TESTE}/${colecao}`)
  // Filtering by origem leaves out the entry made by hand for Caio, which an earlier test left in
  // the same collection.
  const lancadas = (await ler('lancamentos_previa')).filter(({ origem }) => origem === 'diferenca')
  expect(new Set(lancadas.map(({ funcionarioId }) => funcionarioId))).toEqual(new Set(['Bia']))
  // The saved line has Ana's earnings, R$ 290,00 gross; the deduction was left out, as the window
  // warned.
  expect(await ler('folhas_complementares_linhas')).toMatchObject([
    { funcionarioId: 'Ana', linha: { brutoCentavos: 290_00 } },
  ])
  const fichas = (await ler('funcionarios')) as never
  const folhas = await lerComplementares(leitorDeUmaVez(banco, AMBIENTE_DE_TESTE), ['competencia', '==', '2026-05'])
  expect(contrachequesDasComplementares(folhas, fichas, [])).toMatchObject([{ funcionarioId: 'Ana' }])
  expect((await ler('despesas')).length).toBeGreaterThan(0)
})

// Davi belonged to e1 until May, so his difference shows in that company's panel, but e2 has
// already closed June. His entry moves on to July, while Eva, still in e1, gets hers in June.
test('quem passou a uma empresa que já fechou a folha seguinte espera pela outra, e os colegas não', async () => {
  await gravar('empresas/e2', { nome: 'Beta' })
  const passou = { empresaId: 'e2', empresasAnteriores: [{ empresaId: 'e1', ate: '2026-05', ultimoDia: '2026-05-31' }] }
  await gravar('funcionarios/Davi', { nome: 'Davi', ...contrato, ...AUMENTO, ...passou })
  await gravar('funcionarios/Eva', { nome: 'Eva', ...contrato, ...AUMENTO })
  // A closing with no stored lines is enough here: what matters is that June counts as closed for
  // e2.
  const junho = { competencia: '2026-06', empresaId: 'e2', fechadaEm: '2026-07-01', linhasGuardadas: { total: 0 } }
  await gravar('folhas_fechadas/2026-06__e2', junho)
  await abrirPainel()
  for (const nome of ['Davi', 'Eva']) fireEvent.click(await marca(nome))
  const espera = 'entra na folha de julho, a primeira aberta da empresa dela'
  const esperam = ['Davi', 'Eva'].map(name => screen.getByRole('region', { name }).textContent?.includes(espera))
  expect(esperam).toEqual([true, false])
  await clicar('Lançar na folha de 06/2026')
  await screen.findByText(
    '1 lançamento(s) de 1 pessoa(s) na folha de junho e 1 de 1 na de julho. 05/2026 continua como foi pago.',
  )
  const lancadas = await banco.buscar<{ competencia: string }>(`orgs/${AMBIENTE_DE_TESTE}/lancamentos_previa`, {
    filtros: [['funcionarioId', 'in', ['Davi', 'Eva']]],
  })
  // Sorted because the query asks for no order; the pair stands for Eva in June and Davi in July.
  expect(lancadas.map(({ competencia }) => competencia).sort()).toEqual(['2026-06', '2026-07'])
})

// A missing record means a departure only to a reader of all companies. With a partial reading the
// person may simply be elsewhere, so neither the panel nor the June check-up reports her.
test('só quem lê as fichas de todas as empresas diz que alguém saiu da conta: pode ter passado a outra', async () => {
  await banco.semGatilhos().apagar(`orgs/${AMBIENTE_DE_TESTE}/funcionarios/Eva`)
  await abrirPainel()
  expect((await screen.findByRole('region', { name: 'Eva' })).textContent).toContain('hoje não está mais na conta')
  // Without this the first panel would stay in the document, and Eva's region would still be found
  // after the second render.
  cleanup()
  await abrirPainel(true)
  // Ana's region proves that the list has loaded; checking for Eva's absence before that would
  // pass on an empty screen.
  await screen.findByRole('region', { name: 'Ana' })
  expect(screen.queryByRole('region', { name: 'Eva' })).toBeNull()

  async function sumiramEmJunho(soAlgumasEmpresas: boolean) {
    const junho = await lerMes('2026-06', soAlgumasEmpresas)
    const { achados } = await checkupDoMes(junho, await calcularMes(junho))
    return achados.find(({ chave }) => chave === 'sumiram')?.casos
  }
  // The partial reading gives undefined, not an empty list, because the finding itself is absent.
  expect([await sumiramEmJunho(false), await sumiramEmJunho(true)]).toEqual([['Eva'], undefined])
})

// Here the exit on 20 April precedes the whole paid month, unlike the June exits above, so the
// advice is to check the exit date and reopen just this person.
test('a folha paga a quem já tinha saído antes diz como se corrige, e o que só se combina com a pessoa', async () => {
  await gravar('funcionarios/Bia', { nome: 'Bia', ...contrato, status: 'Desligado', desligamentoEm: '2026-04-20' })
  await abrirPainel()
  expect((await screen.findByRole('region', { name: 'Bia' })).textContent).toContain(
    'confira a saída. Se estiver certa, reabra só esta pessoa, e combine com ela o que recebeu a mais, se o termo não o descontou.',
  )
})
