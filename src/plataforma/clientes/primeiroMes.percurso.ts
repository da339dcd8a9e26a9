/*
 * Walks a newly created client through its first month in browser pages, from empty registers to a
 * payslip read by the employee and an invoice seen by the customer. One administrator page does
 * nearly all the work; the employee and the customer open their own sessions to check what reached
 * them. The steps share server state, so order matters: the contract and the post pick the
 * customer by name, the employee picks the post, and the portal shows the invoice issued just
 * before. The clock is part of that state too.
 */
import { escolher, navegar } from '@ferramentas/percursos/gestos'
import { CELULAR, percurso } from '@ferramentas/percursos/percurso'
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, type Page } from '@playwright/test'
import { criarConta } from '@/contador/paraTestes'

// The clock starts on the last evening of the month in which the contract and the admission begin,
// so one jump to the next morning leaves a whole month to close.
percurso.use({ agora: '2026-11-30 18:00' })

const RITA = { email: 'rita@sentinela.example', senha: 'Areia-Garoa-7231' }
const MARCOS = { email: 'marcos@sol.example', senha: 'sindico-2026' }
const CLIENTE = 'Condomínio Sol Nascente'
const POSTO = 'Portaria do Sol'
const PEDRO = 'Pedro Henrique Alves'

/**
 * The exact name keeps 'Cadastrar' from also matching 'Cadastrar cliente'. When several buttons
 * share a name, the last in the page is used, because Playwright refuses to click an ambiguous
 * locator.
 */
const botao = (pagina: Page, name: string) => pagina.getByRole('button', { name, exact: true }).last()

async function preencher(pagina: Page, campos: Readonly<Record<string, string>>): Promise<void> {
  for (const [name, valor] of Object.entries(campos))
    await pagina.getByRole('textbox', { name, exact: true }).last().fill(valor)
}

/**
 * Opens the screen, starts a new record, runs the caller's filling step and submits. The tuple
 * holds the path under /app, the button that opens the form and the button that saves it.
 */
async function cadastrar(
  pagina: Page,
  [tela, novo, criar]: readonly [tela: string, novo: string, criar: string],
  preenche: () => Promise<void>,
): Promise<void> {
  await navegar(pagina, `/app/${tela}`)
  await botao(pagina, novo).click()
  await preenche()
  await botao(pagina, criar).click()
  // The save button must go away before the next step. A refused form keeps it on screen and fails
  // here, not later in a screen that needs the record.
  await expect(botao(pagina, criar)).toHaveCount(0)
}

percurso(
  'uma empresa que começa vazia chega ao primeiro contracheque e à primeira fatura',
  async ({ abrir, servidor, nuvemDe, irPara }) => {
    // É um mês inteiro: numa máquina ocupada, o prazo de sempre acaba antes.
    percurso.setTimeout(360_000)
    const nuvem = await nuvemDe(await criarConta(servidor.meios, 'dona@plataforma.example', { equipe: true }))
    const criarCliente = noServidor<typeof import('./servidor/criarClienteSaas.funcao')>('criarClienteSaas', { nuvem })
    // The creation id has 12 characters, within the 10 to 60 that the function accepts. No company
    // is sent, so the administrator has to register the first one on screen.
    await criarCliente({
      orgId: 'sentinela',
      criacaoId: 'primeiro-mes',
      nome: 'Sentinela Leste',
      adminNome: 'Rita Souza',
      adminEmail: RITA.email,
      adminSenha: RITA.senha,
      marca: { logoDataUrl: '', cor: '' },
    })
    const rita = await abrir(RITA, '/app/empresas')

    await cadastrar(rita, ['empresas', 'Nova empresa', 'Cadastrar empresa'], () =>
      preencher(rita, { CNPJ: '11222333000181', 'Razão social': 'Sentinela Leste Segurança Ltda' }),
    )
    // The save button has gone, yet a form with Cancelar is still open and is closed before moving
    // on.
    await botao(rita, 'Cancelar').click()
    await cadastrar(rita, ['clientes', 'Novo cliente', 'Cadastrar cliente'], () =>
      preencher(rita, { CNPJ: '33000167000101', 'Razão social': CLIENTE }),
    )
    await cadastrar(rita, ['contratos', 'Novo contrato', 'Cadastrar contrato'], async () => {
      await escolher(rita, 'Cliente', CLIENTE)
      await preencher(rita, { Objeto: 'Portaria', 'Valor mensal': '18.000,00', 'Início da vigência': '01/11/2026' })
    })
    await cadastrar(rita, ['postos', 'Novo posto', 'Criar posto'], async () => {
      await preencher(rita, { 'Nome do posto': POSTO })
      await escolher(rita, 'Cliente', CLIENTE)
    })
    await cadastrar(rita, ['funcionarios', 'Novo colaborador', 'Cadastrar'], async () => {
      await preencher(rita, { 'Nome completo': PEDRO, CPF: '11144477735' })
      await rita.getByRole('radio', { name: 'Contrato', exact: true }).click()
      await escolher(rita, 'Cargo', 'Porteiro')
      await preencher(rita, { Admissão: '01/11/2026', 'Salário base': '2.100,00' })
      await rita.getByRole('combobox', { name: 'Posto', exact: true }).click()
      await rita.getByRole('option', { name: POSTO, exact: true }).click()
      await preencher(rita, { Entrada: '07:00', Saída: '19:00', 'Um dia de trabalho': '01/11/2026' })
    })
    // A ficha refaz-se quando a pessoa nova ganha id: um clique a meio perdia-se.
    await rita.waitForURL(({ searchParams }) => searchParams.get('ficha') !== 'nova')
    await rita.getByRole('radio', { name: 'Identificação' }).click()
    // The same login and password are typed on the phone further down, so both places must change
    // together.
    await preencher(rita, { 'Login (sem e-mail)': 'pedro.alves', 'Senha inicial (mín. 6)': 'guarda1' })
    await botao(rita, 'Criar acesso ao aplicativo').click()
    await rita.getByText('✓ Acesso ativo').waitFor()

    await navegar(rita, '/app/downloads')
    await rita.getByText('Ainda não publicado neste servidor: por ora, usa-se pelo navegador.').first().waitFor()
    // Absence is checked only after the notice above has appeared; on a page still loading, a
    // count of zero would pass without proving anything.
    await expect(rita.getByRole('link', { name: 'Baixar' })).toHaveCount(0)

    // From here 'Mês passado' means the month just worked, which is the one that attendance and
    // payroll deal with.
    await irPara('2026-12-01 09:00')
    await servidor.meios.rotinas.porEmDia()
    await navegar(rita, '/app/presenca-em-lote')
    await botao(rita, 'Mês passado').click()
    await rita.getByText(/^Marcar todos/).click()
    await preencher(rita, { Motivo: 'A equipe ainda assinava em papel' })
    await botao(rita, 'Gravar presença').click()
    await rita.getByText('Último lote').waitFor()

    await navegar(rita, '/app/prefolha?mes=2026-11')
    await botao(rita, 'Fechar a competência').click()
    // The closing is expected to raise reservations: without them this button would not appear and
    // the journey would stop here.
    await botao(rita, 'Fechar com as ressalvas').click()
    await preencher(rita, { 'Dia do pagamento': '04/12/2026' })
    await botao(rita, 'Fechar com esta data').click()
    await botao(rita, 'Preparar o lote').click()
    await botao(rita, 'Lançar no Contas a Pagar').click()
    await rita.getByText('Lançada no Contas a Pagar').waitFor()
    await botao(rita, 'Contracheques').click()
    await rita.getByRole('menuitem', { name: /^Publicar/ }).click()
    // The count is part of the exact button name, so the step passes only if the single employee
    // registered above yields one payslip.
    await botao(rita, 'Publicar 1 contracheque').click()

    const pedro = await abrir('ninguem', '/login?empresa=sentinela', CELULAR)
    await preencher(pedro, { Usuário: 'pedro.alves' })
    // Found by label because a password input has no textbox role, which is what preencher looks
    // for.
    await pedro.getByLabel('Senha', { exact: true }).fill('guarda1')
    await botao(pedro, 'Entrar').click()
    await pedro.waitForURL('**/app/**')
    await navegar(pedro, '/app/meu-holerite')
    // Only the start of the amount is fixed: R$ 1.950,00 would pass and R$ 1.890,00 would not. The
    // net pay must therefore fall below the base salary of 2.100,00 without tying the test to the
    // cents.
    await expect(pedro.getByRole('button', { name: /^Novembro de 2026/ })).toContainText('R$ 1.9')

    // Sem conta bancária ainda, quem paga lê onde se cadastra a primeira.
    await navegar(rita, '/app/despesas')
    await rita
      .getByRole('row', { name: /Salários/ })
      .getByRole('button', { name: 'Dar baixa' })
      .click()
    await rita.getByRole('combobox', { name: 'Conta que pagou' }).click()
    await rita.getByText('cadastre a primeira em Contas & Saldos').waitFor()
    await rita.getByRole('option', { name: 'Não informar' }).click()
    await botao(rita, 'Registrar o pagamento').click()
    // The salary entry posted by the payroll leaves this list once paid, even though no paying
    // account was given.
    await expect(rita.getByRole('row', { name: /Salários/ })).toHaveCount(0)

    await navegar(rita, '/app/faturamento-a-faturar')
    await botao(rita, 'Emitir o mês').click()
    await botao(rita, 'Continuar').click()
    await botao(rita, 'Conferir e liberar').click()
    await rita.getByRole('textbox', { name: /^Por que pode sair/ }).fill('Primeira fatura, conferida com o contrato')
    await botao(rita, 'Liberar para o lote').click()
    await botao(rita, 'Continuar').click()
    await botao(rita, 'Emitir 1 fatura').click()
    await expect(rita.getByRole('dialog')).toContainText('fatura nº 1')
    await botao(rita, 'Concluir').click()

    await navegar(rita, '/app/usuarios')
    await botao(rita, 'Nova pessoa').click()
    await preencher(rita, { Nome: 'Marcos Lima', 'E-mail': MARCOS.email, 'Senha provisória': MARCOS.senha })
    await escolher(rita, 'Papel', 'Cliente')
    // This first click is meant to be refused: the Cliente role needs a customer. The message is
    // awaited, the customer chosen, and the same button pressed again.
    await botao(rita, 'Criar acesso').click()
    await rita.getByText('Diga de que cliente é').first().waitFor()
    await escolher(rita, 'Cliente', CLIENTE)
    await botao(rita, 'Criar acesso').click()
    await rita.getByRole('dialog', { name: /^Convite de acesso/ }).waitFor()
    const marcos = await abrir(MARCOS, '/app/portal-financeiro')
    // The customer's user sees invoice 1 because the access was tied to the same customer that the
    // contract bills.
    await marcos.getByRole('row', { name: /^nº 1/ }).waitFor()
  },
)
