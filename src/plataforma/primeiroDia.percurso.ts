/*
 * Walks through the first day of a new company in the browser: company and e-mail account,
 * clients, contracts and posts, people and shifts, a punch on a phone, payroll, invoices, a bill
 * and the accountant. Each step uses what the earlier ones registered, so their order cannot
 * change freely. `Pessoa` makes the gestures and counts them, and also reads screens along the way
 * in search of texts a newcomer should not see. At the end, the gestures of both people together
 * must fit under one limit.
 */
import { assentar } from '@ferramentas/percursos/assentar'
import { percursoComCamera } from '@ferramentas/percursos/cameraFalsa'
import { percursoComCorreio } from '@ferramentas/percursos/correio'
import { escolher } from '@ferramentas/percursos/gestos'
import { CELULAR } from '@ferramentas/percursos/percurso'
import type { SmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { expect, mergeTests, type Page } from '@playwright/test'
import { primeiroAdministrador } from './paraPercursos'

const percurso = mergeTests(percursoComCamera, percursoComCorreio)
percurso.use({
  agora: '2026-11-30 18:00',
  // Sem `SMTP_URL`: a empresa nova só escreve pela conta que ela própria ligar.
  variaveis: { SAIDA_LIBERADA: '127.0.0.1', ENDERECO_PUBLICO: 'https://sistema.example' },
})

/**
 * Covers both pages, the owner's and Ana's. A new step in the path spends from this same total.
 */
const GESTOS_NO_MAXIMO = 340

/** O que assusta quem acaba de chegar, ou lhe fala de coisas que não são dele. */
const NINGUEM_LE = /Minha empresa|SMTP_URL|saía diferente da lei|Faltam CEP|13º salário|o cliente cobra/

const EMPRESA = 'Brilho Bom Limpeza Ltda'
const CONTA = { email: 'contato@brilhobom.example', senha: 'abcdefgh' }
const CONTADORA = 'rita@escritorio.example'
/**
 * It must be the same text everywhere: it is typed in the contract, chosen in the record of each
 * person, and expected in the dialog of the post.
 */
const ASG = 'Auxiliar de Serviços Gerais (ASG)'

/**
 * The numbers here come back in later checks: teams of six fill the six places in each contract
 * and give `12 pessoas em 2 postos`, and 32.000,00 plus 33.000,00 gives the R$ 65.000,00 to
 * invoice.
 */
const CLIENTES = [
  {
    nome: 'Condomínio Sol Nascente',
    cnpj: '33000167000101',
    email: 'contas@sol.example',
    mensal: '32.000,00',
    posto: 'Torre Norte',
    equipe: ['Ana Lima', 'Beatriz Reis', 'Carla Nunes', 'Daniela Prado', 'Elisa Moura', 'Fátima Rocha'],
  },
  {
    nome: 'Clínica Boa Vista',
    cnpj: '11444777000161',
    email: 'financeiro@boavista.example',
    mensal: '33.000,00',
    posto: 'Recepção',
    equipe: ['Gilda Alves', 'Helena Dias', 'Iara Campos', 'Joana Melo', 'Kátia Ramos', 'Laura Pinto'],
  },
]
/**
 * The first client's team comes in through the spreadsheet, and the second's is typed in one by
 * one, so both ways are exercised.
 */
const [PELA_PLANILHA, A_MAO] = CLIENTES.map(({ equipe }) => equipe)

/**
 * Looked up by the exact name used in `equipe`. A name changed only there would leave an empty
 * cell in the spreadsheet, because `join` writes nothing for `undefined`.
 */
const CPFS: Readonly<Record<string, string>> = {
  'Ana Lima': '12345670088',
  'Beatriz Reis': '12345670754',
  'Carla Nunes': '12345671483',
  'Daniela Prado': '12345672102',
  'Elisa Moura': '12345672889',
  'Fátima Rocha': '12345673508',
  'Gilda Alves': '22345670096',
  'Helena Dias': '22345671300',
  'Iara Campos': '22345672625',
  'Joana Melo': '22345673940',
  'Kátia Ramos': '22345675217',
  'Laura Pinto': '22345676531',
}

/**
 * The job is written in two ways, in alternate rows: Ana Lima, at index 0, gets the full name in
 * lowercase, and Beatriz Reis, at index 1, gets `ASG`.
 */
const PLANILHA = [
  'Nome;CPF;Cargo;Admissão;Salário',
  ...PELA_PLANILHA!.map((nome, i) =>
    [nome, CPFS[nome], i % 2 ? 'ASG' : 'auxiliar de serviços gerais', '01/12/2026', '1.900,00'].join(';'),
  ),
].join('\n')

/** Quem usa uma página. Um clique, um campo preenchido ou uma escolha numa lista contam um gesto. */
class Pessoa {
  /**
   * Only the methods of this class add to it. A click made directly on `pagina` is not counted.
   */
  gestos = 0

  constructor(readonly pagina: Page) {}

  async clicar(name: string | RegExp, papel: 'button' | 'link' | 'radio' = 'button'): Promise<void> {
    this.gestos++
    // With `last()`, when the page and an open dialog have buttons of the same name, the one that
    // comes later in the document is clicked. `exact` has no effect when the name is a regular
    // expression.
    await this.pagina.getByRole(papel, { name, exact: true }).last().click()
  }

  async preencher(campos: Readonly<Record<string, string>>): Promise<void> {
    for (const [name, valor] of Object.entries(campos)) {
      // Each field is one gesture: the nine fields of the new company count nine.
      this.gestos++
      await this.pagina.getByRole('textbox', { name, exact: true }).last().fill(valor)
    }
  }

  async escolher(campo: string, opcao: string): Promise<void> {
    this.gestos++
    await escolher(this.pagina, campo, opcao)
  }

  /** O que só se acha de outro jeito: uma lista que se filtra, um arquivo, uma caixa que se marca pelo texto. */
  async fazer(gesto: Promise<unknown>): Promise<void> {
    // The promise arrives already running, so the gesture has begun before it is counted. Pass one
    // gesture in each call, or the total comes out short.
    this.gestos++
    await gesto
  }

  async irPeloMenu(tela: string, secao?: string): Promise<void> {
    // The screen about to be left is read first, so going around by the menu checks each screen in
    // its final state.
    await this.lerATela()
    const menu = this.pagina.getByRole('navigation', { name: 'Telas' })
    const link = menu.getByRole('link', { name: tela, exact: true })
    // The section is opened only when its link is hidden, and that costs one more gesture.
    // `isVisible` answers at once, without waiting, so it relies on the page having settled in
    // `lerATela`.
    if (secao && !(await link.isVisible()))
      await this.fazer(menu.getByRole('button', { name: secao, exact: true }).click())
    await this.fazer(link.click())
    await assentar(this.pagina)
  }

  async irPelaBusca(pedido: string, tela: RegExp): Promise<void> {
    await this.lerATela()
    const busca = this.pagina.getByRole('combobox', { name: 'Buscar no sistema' })
    // Two gestures, typing and choosing, against one or two by the menu.
    await this.fazer(busca.fill(pedido))
    await this.fazer(this.pagina.getByRole('option', { name: tela }).first().click())
    await assentar(this.pagina)
  }

  async lerATela(): Promise<void> {
    await assentar(this.pagina)
    // Reads the main area and any dialogs; the menu, outside them, is not covered. The address
    // goes along as the message, so that a failure tells which screen had the text.
    const textos = await this.pagina.locator('main, [role=dialog]').allInnerTexts()
    expect(textos.join('\n'), this.pagina.url()).not.toMatch(NINGUEM_LE)
  }
}

async function abrirAEmpresa(dona: Pessoa, smtp: SmtpDeTeste): Promise<void> {
  await dona.irPeloMenu('Empresas do Grupo', 'Administração')
  await dona.clicar('Nova empresa')
  await dona.preencher({
    CNPJ: '11222333000181',
    'Razão social': EMPRESA,
    Telefone: '1932310000',
    'E-mail': CONTA.email,
    CEP: '13010111',
    Logradouro: 'Rua Barão de Jaguara',
    Número: '1481',
    Bairro: 'Centro',
    Cidade: 'Campinas',
  })
  await dona.escolher('UF', 'SP')
  await dona.escolher('Regime tributário', 'Lucro Presumido')
  await dona.clicar('Cadastrar empresa')
  await dona.pagina.getByText('Empresa cadastrada!').first().waitFor()
  await dona.clicar('Cancelar')

  // The test mail server has to know the account before the form below tries to connect with it.
  smtp.senhas = { [CONTA.email]: CONTA.senha }
  await dona.irPeloMenu('Central de Comunicação', 'Comunicação')
  await dona.clicar('Conectar')
  // The button before this line and the one after it have the same name. Waiting for the heading
  // makes sure the second click falls on the new screen.
  await dona.pagina.getByRole('heading', { name: 'Contas de e-mail' }).waitFor()
  await dona.clicar('Conectar')
  await dona.escolher('Onde está o e-mail', 'Outro provedor')
  await dona.preencher({
    Endereço: CONTA.email,
    Senha: CONTA.senha,
    'Servidor de saída': '127.0.0.1',
    Porta: String(smtp.porta),
  })
  await dona.clicar('Conectar')
  await dona.clicar('Concluir')
}

async function cadastrarOsClientes(dona: Pessoa): Promise<void> {
  await dona.irPeloMenu('Clientes', 'Comercial')
  for (const { nome, cnpj, email } of CLIENTES) {
    await dona.clicar('Novo cliente')
    await dona.preencher({
      CNPJ: cnpj,
      'Razão social': nome,
      CEP: '13010200',
      Logradouro: 'Avenida Brasil',
      Número: '500',
      Bairro: 'Centro',
      Cidade: 'Campinas',
    })
    await dona.escolher('UF', 'SP')
    await dona.preencher({ 'Novo e-mail em Financeiro': email })
    await dona.fazer(dona.pagina.getByRole('textbox', { name: 'Novo e-mail em Financeiro' }).press('Enter'))
    await dona.clicar('Cadastrar cliente')
    // Waits until the client shows up in the list before starting the next one, or the next click
    // could still find the old form.
    await dona.pagina.getByRole('button', { name: nome, exact: true }).waitFor()
  }

  // Contracts come after the clients and before the posts: both forms choose a client by name, and
  // a post shows the places that its client's contract provides.
  await dona.irPeloMenu('Contratos', 'Comercial')
  for (const { nome, mensal } of CLIENTES) {
    await dona.clicar('Novo contrato')
    await dona.escolher('Cliente', nome)
    await dona.preencher({ Objeto: 'Limpeza', 'Valor mensal': mensal, 'Início da vigência': '01/12/2026' })
    await dona.clicar('Adicionar função')
    await dona.fazer(dona.pagina.getByRole('combobox', { name: 'Função', exact: true }).fill(ASG))
    // A number field has the role `spinbutton`, so `preencher`, which looks for `textbox`, would
    // not find it.
    await dona.fazer(dona.pagina.getByRole('spinbutton', { name: 'Qtd' }).fill('6'))
    await dona.escolher('Escala', '5x2')
    await dona.preencher({ Entrada: '07:00', Saída: '16:24' })
    await dona.clicar('Cadastrar contrato')
    await dona.pagina.getByRole('row', { name: nome }).waitFor()
  }

  await dona.irPeloMenu('Postos de Serviço', 'Operações')
  for (const { nome, posto } of CLIENTES) {
    await dona.clicar('Novo posto')
    await dona.preencher({ 'Nome do posto': posto })
    await dona.escolher('Cliente', nome)
    await dona.clicar(/^Usar o do cliente/)
    await dona.clicar('Criar posto')
    // Six places from the contract and nobody in them yet: the teams are only put together in
    // `trazerAsPessoas`.
    await expect(dona.pagina.getByRole('dialog', { name: posto })).toContainText(`${ASG} 0/6 · faltam 6`)
    await dona.clicar('Fechar')
  }
}

async function trazerAsPessoas(dona: Pessoa): Promise<void> {
  const { pagina } = dona
  await dona.irPeloMenu('Importar colaboradores', 'Pessoas')
  const planilha = { name: 'equipe.csv', mimeType: 'text/csv', buffer: Buffer.from(PLANILHA) }
  await dona.fazer(pagina.locator('input[type=file]').setInputFiles(planilha))
  // Six rows, because the heading of the spreadsheet is not counted.
  await dona.clicar('Importar 6 linhas')
  await pagina.getByText('6 criado(s)').first().waitFor()
  // Read here because the next step is a button on the same screen, and not `irPeloMenu`, which
  // would read it before leaving.
  await dona.lerATela()
  await dona.clicar('Ver colaboradores')
  for (const nome of A_MAO!) {
    await dona.clicar('Novo colaborador')
    await dona.preencher({ 'Nome completo': nome, CPF: CPFS[nome]! })
    await dona.clicar('Contrato', 'radio')
    await dona.escolher('Cargo', ASG)
    await dona.preencher({ Admissão: '01/12/2026', 'Salário base': '1.900,00' })
    await dona.clicar('Cadastrar')
    // While the record is being created, the address has `ficha=nova`. Leaving before it changes
    // could interrupt the saving.
    await pagina.waitForURL(({ searchParams }) => searchParams.get('ficha') !== 'nova')
    await dona.fazer(pagina.getByRole('main').getByRole('button', { name: 'Colaboradores', exact: true }).click())
  }

  await dona.irPeloMenu('Escalas & Turnos', 'Pessoas')
  for (const { posto, nome, equipe } of CLIENTES) {
    await dona.clicar('Montar equipe')
    await dona.escolher('Posto', `${posto} · ${nome}`)
    for (const pessoa of equipe) {
      // Opening the list is not counted: together with the option below, it is one choice, and so
      // one gesture.
      await pagina.getByRole('combobox', { name: 'Acrescentar à equipe' }).click()
      await dona.fazer(pagina.getByRole('option', { name: pessoa }).click())
    }
    await dona.clicar('Criar as escalas')
    await pagina.getByText('6 entraram no posto').first().waitFor()
    await dona.clicar('Concluir')
  }
  // Both teams of six, the one from the spreadsheet and the one typed in.
  await pagina.getByText('12 pessoas em 2 postos').first().waitFor()
}

/** Devolve o endereço que se abre no celular dela. */
async function deixarBaterPonto(dona: Pessoa, nome: string, login: string, senha: string): Promise<string> {
  const { pagina } = dona
  await dona.irPeloMenu('Colaboradores', 'Pessoas')
  await dona.clicar(`Biometria facial: ${nome}`)
  await dona.clicar('Tirar foto')
  // Up to a minute, longer than the other waits in this step, because the photo has to be taken
  // and processed first.
  await pagina.getByText(`Biometria de ${nome} cadastrada!`).first().waitFor({ timeout: 60_000 })
  await dona.clicar(nome)
  await dona.preencher({ 'Login (sem e-mail)': login, 'Senha inicial (mín. 6)': senha })
  await dona.clicar('Criar acesso ao aplicativo')
  return pagina.getByText(/\/login\?app=campo/).innerText()
}

async function baterPonto(ana: Pessoa, login: string, senha: string): Promise<void> {
  const { pagina } = ana
  await ana.preencher({ Usuário: login })
  // Found by its label, because an HTML password field does not have the `textbox` role that
  // `preencher` looks for.
  await ana.fazer(pagina.getByLabel('Senha', { exact: true }).fill(senha))
  await ana.clicar('Entrar')
  // First the link that leads to the screen, then the button with the same name on it; only the
  // role tells them apart.
  await ana.clicar('Bater ponto', 'link')
  await ana.clicar('Bater ponto')
  // O motor do rosto ainda se carrega.
  await pagina.getByRole('button', { name: 'Entrada próximo' }).waitFor({ timeout: 90_000 })
  await ana.clicar('Entrada próximo')
  await pagina.getByText('Entrada de Ana registrada').first().waitFor()
  await ana.lerATela()
}

async function fecharAFolha(dona: Pessoa): Promise<void> {
  await dona.irPeloMenu('Pré-folha', 'RH')
  await dona.clicar('Fechar a competência')
  // The clock stands at the morning of 31 December, with the month not yet over, so closing it
  // asks for a reason.
  await dona.preencher({ 'Motivo do fechamento antecipado': 'Pagamento antes do feriado' })
  // Same name as the button that opened the dialog; `last()` reaches the one that confirms.
  await dona.clicar('Fechar a competência')
  await dona.clicar('Fechar com as ressalvas')
  await dona.preencher({ 'Dia do pagamento': '31/12/2026' })
  await dona.clicar('Fechar com esta data')
  // The button to reopen appears only once the month is closed, so the path does not go on to the
  // invoices before that.
  await dona.pagina.getByRole('button', { name: 'Reabrir a competência' }).waitFor()
}

async function emitirAsFaturas(dona: Pessoa, smtp: SmtpDeTeste): Promise<void> {
  const { pagina } = dona
  await dona.irPeloMenu('A faturar', 'Faturamento')
  await dona.clicar('Ver 12/2026: 2 contratos', 'link')
  await pagina.getByText('2 itens · R$ 65.000,00').first().waitFor()
  await dona.clicar('Emitir o mês')
  await dona.clicar('Continuar')
  // A locator searches again each time it is used, so the same constant serves to count how many
  // invoices are still waiting.
  const conferir = pagina.getByRole('button', { name: 'Conferir e liberar' })
  await dona.clicar('Conferir e liberar')
  const motivo = pagina.getByRole('textbox', { name: /^Por que pode sair/ })
  await dona.fazer(motivo.fill('Primeira fatura, conferida com o contrato'))
  await dona.clicar('Liberar para o lote')
  // Waits until one of the two is left. Without this, the next click could fall on the invoice
  // just released, before the list is updated.
  await expect(conferir).toHaveCount(1)
  // The second invoice is released without filling in a reason again.
  await dona.clicar('Conferir e liberar')
  await dona.clicar('Liberar para o lote')
  await dona.clicar('Continuar')
  await dona.fazer(pagina.getByText('Enviar as faturas aos clientes', { exact: true }).click())
  await dona.clicar('Emitir 2 faturas')
  await pagina.getByText('2 de 2 sem problema').first().waitFor()
  const cartas = smtp.cartas.map(({ de, para, anexos }) => [de, ...para, anexos.length])
  // One letter for each client, from the company's own account and with one attachment. Both sides
  // are sorted because the order in which they are sent does not matter.
  expect(cartas.sort()).toEqual(CLIENTES.map(({ email }) => [CONTA.email, email, 1]).sort())
  await dona.lerATela()
  await dona.clicar('Abrir a fatura nº 1', 'link')
  await pagina.getByRole('region', { name: 'Nota fiscal' }).waitFor()
  await dona.lerATela()
  await dona.clicar('Fechar')
}

async function pagarALuz(dona: Pessoa): Promise<void> {
  // Goes by the search and not by the menu, with the words a person would use instead of the name
  // of the screen.
  await dona.irPelaBusca('pagar conta de luz', /^Contas a Pagar/)
  await dona.clicar('Nova despesa')
  await dona.preencher({ Descrição: 'Conta de luz de dezembro', Valor: '412,90', Vencimento: '31/12/2026' })
  await dona.escolher('Categoria', 'Energia, água e internet')
  await dona.clicar('Lançar')
  await dona.clicar('Dar baixa')
  await dona.clicar('Registrar o pagamento')
  // The total confirms both things at once: one bill paid, and for the amount typed in.
  await dona.pagina.getByRole('button', { name: '1 · Pagas R$ 412,90' }).waitFor()
}

async function convidarAContadora(dona: Pessoa, smtp: SmtpDeTeste): Promise<void> {
  await dona.irPeloMenu('Central Contábil', 'Administração')
  await dona.preencher({ 'Digite ATIVAR para confirmar': 'ATIVAR' })
  await dona.clicar('Ativar a Central')
  await dona.pagina
    .getByText(/^Feito: a Central está ligada/)
    .first()
    .waitFor()
  await dona.clicar('Convidar contador')
  await dona.pagina.getByText('O que cada perfil pode fazer').first().waitFor()
  await dona.clicar('Convidar contador')
  await dona.preencher({ 'E-mail do contador': CONTADORA })
  await dona.clicar('Enviar o convite')
  await dona.pagina
    .getByText(/Convite enviado/)
    .first()
    .waitFor()
  // É a primeira coisa que alguém de fora lê da empresa.
  const convite = () => smtp.cartas.find(({ para }) => para.includes(CONTADORA))
  // Asks repeatedly, because the letter may reach the mail server a little after the screen says
  // it was sent.
  await expect.poll(() => convite()?.texto).toContain(EMPRESA)
  expect(`${convite()!.assunto}\n${convite()!.texto}`).not.toMatch(NINGUEM_LE)
}

percurso(
  'no primeiro dia, uma empresa vazia chega à folha fechada, às faturas enviadas e à contadora convidada',
  async ({ abrir, servidor, camera, smtp, irPara }) => {
    // É um dia inteiro: numa máquina ocupada, o prazo de sempre acaba antes.
    percurso.setTimeout(600_000)
    // The path starts on 30 November, before the admissions and contracts of 1 December; the clock
    // moves to the last day of that month so there is already something to pay and to invoice.
    await irPara('2026-12-31 08:00')
    const dona = new Pessoa(await abrir(await primeiroAdministrador(servidor), '/app', camera.aparelho))

    await abrirAEmpresa(dona, smtp)
    await cadastrarOsClientes(dona)
    await trazerAsPessoas(dona)

    const [login, senha] = ['ana.lima', 'limpa1']
    // Only the path and the query are used further on: the link shown carries the public address
    // configured above, which is not where the test server answers.
    const endereco = new URL(await deixarBaterPonto(dona, 'Ana Lima', login, senha))
    // The last key wins: location is the permission that stays, whatever the two objects before it
    // bring under that name.
    const celular = { ...CELULAR, ...camera.aparelho, permissions: ['geolocation'] }
    // Opened with nobody signed in, so that Ana enters with the login and password the owner has
    // just created.
    const ana = new Pessoa(await abrir('ninguem', endereco.pathname + endereco.search, celular))
    await baterPonto(ana, login, senha)

    await fecharAFolha(dona)
    await emitirAsFaturas(dona, smtp)
    await pagarALuz(dona)
    await convidarAContadora(dona, smtp)
    // `irPeloMenu` reads the screen it leaves, and the line after it reads the last one, which
    // nobody leaves.
    await dona.irPeloMenu('Início')
    await dona.lerATela()
    expect(dona.gestos + ana.gestos).toBeLessThanOrEqual(GESTOS_NO_MAXIMO)
  },
)
