/*
 * Checks the creation of clients from the pure functions up to the real server functions. The
 * first tests need no server: form errors, suggestions, the access message and the checklist. The
 * later ones share one test server and one team session, opened while the module loads, and call
 * the functions through that session. Clients created by one test remain for the next ones, so
 * order matters: the count of environments, for example, depends on what was created before it.
 */
import { apagarDocumento, atualizarDocumento, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, test } from 'vitest'
import { criarConta } from '@/contador/paraTestes'
import { gerarSenhaDoNovoCliente, textoDoAcessoDoCliente } from './acessoDoCliente'
import { checklistDoCliente } from './checklist'
import { linhasDaCriacao, pedidoDoNovoCliente } from './criarNovoCliente'
import {
  codigoSugerido,
  comSugestoes,
  conferirNovoCliente,
  type FormularioDoNovoCliente,
  formularioVazio,
} from './formularioDoNovoCliente'

/**
 * Valid check digits, and formatted as typed: the stored company is later compared with this same
 * text.
 */
const CNPJ = '11.222.333/0001-81'
const formulario = (dados: Partial<FormularioDoNovoCliente> = {}): FormularioDoNovoCliente => ({
  ...formularioVazio(),
  orgId: 'nova',
  nomeDoAmbiente: 'Nova',
  cnpj: CNPJ,
  razaoSocial: 'Nova Serviços Ltda',
  adminNome: 'Rita Souza',
  adminEmail: ' Rita@Nova.example ',
  ...dados,
})

// Each row holds the changed fields and the complete set of errors, so an unexpected extra error
// fails too. "11.222.333/0001-8" has 13 characters, hence 1 missing. The CNPJ with letters is
// accepted. "-nova" satisfies the pattern of 3 to 30 characters and is refused by ehIdDeAmbiente
// instead.
test.each<[Partial<FormularioDoNovoCliente>, object]>([
  [{}, {}],
  [{ cnpj: '' }, { cnpj: 'Informe o CNPJ ou marque que ainda não tem.' }],
  [{ cnpj: '11.222.333/0001-8' }, { cnpj: 'Faltam 1 caractere.' }],
  [{ cnpj: '11.222.333/0001-82' }, { cnpj: 'O dígito não confere: algum número está trocado.' }],
  [{ cnpj: '12.abc.345/01de-35' }, {}],
  [{ semCnpj: true, cnpj: '', razaoSocial: '' }, {}],
  [{ orgId: 'No' }, { orgId: 'Use de 3 a 30 letras minúsculas, números e hífen.' }],
  [{ orgId: '-nova' }, { orgId: 'Use de 3 a 30 letras minúsculas, números e hífen.' }],
  [{ adminEmail: 'rita' }, { adminEmail: 'Confira o e-mail.' }],
])('o formulário com %j', (dados, erros) =>
  expect(conferirNovoCliente(formulario(dados), 'conferir', {})).toEqual(erros),
)

test('o que só o servidor sabe entra na conferência, cada um na sua etapa', () => {
  // Both the code and the e-mail are taken, yet each step reports only its own field.
  const tomados = { id: 'usado', email: 'outro-ambiente', emailEm: 'Beta' } as const
  expect(conferirNovoCliente(formulario(), 'empresa', tomados)).toEqual({
    orgId: 'Já existe um ambiente com este código. Escolha outro.',
  })
  expect(conferirNovoCliente(formulario(), 'acesso', tomados)).toEqual({
    adminEmail: 'Este e-mail já entra em outro ambiente (Beta). Use outro.',
  })
  // Accents go, "Ltda." is dropped with its full stop, and no hyphen is left at the end.
  expect(codigoSugerido('Vigilância São João Ltda.')).toBe('vigilancia-sao-joao')
})

test('o nome e o código sugeridos seguem o CNPJ corrigido; os digitados ficam', () => {
  // Imitates the arrival of a new company name: the first argument is the form after it, the
  // second the form before.
  const sugerir = (nome: string, antes: FormularioDoNovoCliente) => comSugestoes({ ...antes, razaoSocial: nome }, antes)
  // Starting from nothing, this yields the name "Outra Ltda" and the code "outra".
  const errada = sugerir('Outra Ltda', formulario({ orgId: '', nomeDoAmbiente: '', razaoSocial: '' }))
  // Both values still equal what the earlier company suggested, so both are replaced.
  expect(sugerir('Nova Ltda', errada)).toMatchObject({ nomeDoAmbiente: 'Nova Ltda', orgId: 'nova' })
  // "Guarda" would suggest "guarda", so "gd" can only have been typed and must stay.
  const digitados = { nomeDoAmbiente: 'Guarda', orgId: 'gd' }
  expect(sugerir('Nova Ltda', { ...errada, ...digitados })).toMatchObject(digitados)
})

test('a mensagem do acesso diz a senha provisória, ou como criar a própria', () => {
  // Three capitalised words and a number from 1000 to 9999.
  expect(gerarSenhaDoNovoCliente()).toMatch(/^[A-Z][a-z]+-[A-Z][a-z]+-[A-Z][a-z]+-[1-9]\d{3}$/)
  const acesso = {
    nome: 'Rita Souza',
    empresa: 'Nova',
    link: 'https://x/login?empresa=nova',
    email: 'rita@nova.example',
  }
  // The whole text is compared, line by line. The browser journey finds the link and the password
  // by the labels "Entrar: " and "Senha provisória: ", so changing them breaks it as well.
  expect(textoDoAcessoDoCliente({ ...acesso, senha: 'Lua-Vale-Rio-1234' }).split('\n')).toEqual([
    'Olá, Rita! O acesso de Nova ao sistema está pronto.',
    '',
    'Entrar: https://x/login?empresa=nova',
    'E-mail: rita@nova.example',
    'Senha provisória: Lua-Vale-Rio-1234',
    '',
    'Troque a senha no primeiro acesso: botão Trocar Senha, no pé do menu da esquerda.',
    'Por onde começar: menu da esquerda, Central de Ajuda, Roteiro de implantação. Ele mostra cada passo e onde clicar.',
  ])
  // A name made only of spaces gives a greeting without a name, and leaving the password out must
  // not leave two blank lines together.
  const semSenha = textoDoAcessoDoCliente({ ...acesso, nome: ' ' })
  expect(semSenha).toMatch(/^Olá! O acesso/)
  expect(semSenha).not.toContain('\n\n\n')
})

test('o checklist não diz feito nem faltando o que não se leu', () => {
  const agora = '2026-12-01T12:00:00.000Z'
  // Reduces each item to its key and flag, so that order and state are compared together.
  const feitos = (...dados: Parameters<typeof checklistDoCliente>) =>
    checklistDoCliente(...dados).map(({ chave, feito }) => `${chave} ${feito}`)
  // The rollout is the one false, since a null summary means that its links were not created.
  // WhatsApp is absent because its state is null.
  expect(feitos(null, null, null, agora)).toEqual([
    'entrou null',
    'empresa null',
    'marca null',
    'implantacao false',
    'equipe null',
  ])
  expect(checklistDoCliente(null, null, null, agora).map(({ detalhe }) => detalhe)).toEqual([
    'Não deu para saber agora.',
    'Não deu para saber agora.',
    'Não deu para saber agora.',
    'Os links para o cliente preencher ainda não foram criados.',
    'Não deu para contar agora.',
  ])
  // Here everything was read and found missing, in contrast with the nulls above: an empty date
  // means that nobody entered, and 0 companies is a known number.
  const vazio = {
    adminSemConta: false,
    adminEntrouEm: '',
    empresas: 0,
    empresasSemCnpj: 0,
    temMarca: false,
    usuarios: 1,
  }
  const itens = checklistDoCliente(vazio, null, true, agora)
  expect(itens.map(({ detalhe }) => detalhe)).toEqual([
    'Ainda não entrou no sistema.',
    'Nenhuma empresa cadastrada ainda.',
    'O sistema dele está sem a logo.',
    'Os links para o cliente preencher ainda não foram criados.',
    'Só o administrador até agora.',
    'Conectado.',
  ])
})

/**
 * Opened at the top level, so it is ready before any test runs, and the tests below share its
 * data.
 */
const servidor = await abrirServidorDosTestes()
const { banco, contas } = servidor

/**
 * Kept so that all can be closed at the end. The first one is the team's, because that sign-in
 * happens while the module loads; a later test relies on this position.
 */
const paginas: PaginaDeTeste[] = []
afterAll(() => Promise.all(paginas.map(pagina => pagina.fechar())))
/**
 * Each sign-in gets a page of its own, so the team's session goes on working after a client signs
 * in.
 */
async function entrar(email: string, senha: string) {
  const pagina = new PaginaDeTeste(servidor.endereco, { privada: true })
  paginas.push(pagina)
  await pagina.nuvem.autenticacao.entrar(email, senha)
  return pagina.nuvem
}

const { email, senha } = await criarConta(servidor, 'dona@plataforma.example', { equipe: true })
const nuvem = await entrar(email, senha)
/**
 * The functions from here on carry the team's session. Tests that need another identity bind their
 * own.
 */
const criar = noServidor<typeof import('./servidor/criarClienteSaas.funcao')>('criarClienteSaas', { nuvem })
const fatos = noServidor<typeof import('./servidor/fatosDoCliente.funcao')>('fatosDoCliente', { nuvem })
const mandar = noServidor<typeof import('./servidor/mandarAcesso.funcao')>('mandarAcesso', { nuvem })
const semear = noServidor<typeof import('./servidor/semearAmbiente.funcao')>('semearAmbiente', { nuvem })
const disponivel = noServidor<typeof import('./servidor/clienteNovoDisponivel.funcao')>('clienteNovoDisponivel', {
  nuvem,
})

test('criar de novo, depois de uma resposta perdida, é o mesmo cliente, com a senha que se vê', async () => {
  const form = formulario()
  // An earlier attempt with the wrong e-mail and company. The spread keeps the criacaoId, which is
  // what makes the next call a continuation and not a second client.
  const comErros = { ...form, adminEmail: 'errado@nova.example', cnpj: '06.990.590/0001-23', razaoSocial: 'Outra' }
  await criar(pedidoDoNovoCliente(comErros, 'Lua-Vale-Rio-1111'))
  const escolhidos = { orgId: 'nova', criacaoId: form.criacaoId, email: 'rita@nova.example' }
  // The environment already exists, but to the same criacaoId its code still counts as free.
  // Another criacaoId gets "usado".
  expect(await disponivel(escolhidos)).toEqual({ id: 'livre', email: 'livre' })
  expect(await disponivel({ ...escolhidos, criacaoId: 'outra-criacao' })).toMatchObject({ id: 'usado' })
  expect(await disponivel({ ...escolhidos, orgId: 'plataforma' })).toMatchObject({ id: 'reservado' })

  // The corrected data replace those of the first attempt, and the account still counts as new
  // because nobody has signed in.
  const criado = await criar(pedidoDoNovoCliente(form, 'Lua-Vale-Rio-2222'))
  expect(criado).toEqual({ contaNova: true, empresa: { preenchida: true }, marca: { gravada: true } })
  expect(linhasDaCriacao(form, criado).every(({ ok }) => ok)).toBe(true)
  // One company and one user: nothing from the first attempt is counted twice.
  expect(await fatos({ orgId: 'nova' })).toEqual({
    adminSemConta: false,
    adminEntrouEm: '',
    empresas: 1,
    empresasSemCnpj: 0,
    temMarca: false,
    usuarios: 1,
  })
  // The password of the first attempt does not open the account of the corrected e-mail.
  await expect(contas.entrar('rita@nova.example', 'Lua-Vale-Rio-1111', 'teste')).rejects.toThrow()

  // Enquanto ninguém entrou, a equipe manda outra senha; depois, a da pessoa é dela.
  expect(await mandar({ orgId: 'nova', senha: 'Lua-Vale-Rio-3333' })).toMatchObject({ comSenhaNova: true })
  // This sign-in is the turning point: before it the team could replace the password, and after it
  // neither mandar nor criar does.
  await contas.entrar('rita@nova.example', 'Lua-Vale-Rio-3333', 'teste')
  expect(await mandar({ orgId: 'nova', senha: 'Lua-Vale-Rio-4444' })).toMatchObject({ comSenhaNova: false })
  expect(await criar(pedidoDoNovoCliente(form, 'Lua-Vale-Rio-5555'))).toMatchObject({ contaNova: false })
  // Still the password from before the last two calls, which shows that neither 4444 nor 5555 was
  // applied.
  await contas.entrar('rita@nova.example', 'Lua-Vale-Rio-3333', 'teste')
  expect((await fatos({ orgId: 'nova' })).adminEntrouEm).toMatch(/^20/)

  // Only the corrected company remains, and a single key, so the CNPJ of the first attempt is not
  // left behind.
  expect(await banco.buscar('orgs/nova/empresas')).toMatchObject([{ nome: 'Nova Serviços Ltda', cnpj: CNPJ }])
  expect(await banco.contar('orgs/nova/chaves_empresas')).toBe(1)
  // O ambiente de teste nasceu sem passar pelo console.
  const { ambientes, resultado } = await semear({ forcar: true })
  // The test environment and "nova". Only the first had anything to be created, since "nova"
  // received it at its creation.
  expect(ambientes).toBe(2)
  expect(resultado.filter(({ criados }) => criados.length).map(({ orgId }) => orgId)).toEqual([AMBIENTE_DE_TESTE])
})

test('a quem já tinha conta, o nome que o servidor tira da empresa não impede a marca escolhida no console', async () => {
  await criarConta(servidor, 'lia@conta.example', {})
  const pedido = pedidoDoNovoCliente(
    formulario({ orgId: 'conhecida', criacaoId: 'criacao-conhecida', adminEmail: 'lia@conta.example', semCnpj: true }),
    SENHA_DE_TESTE,
  )
  // Written before the creation, so that the layout already exists with a company name and the
  // display name chosen in the console still has to be recorded.
  await banco.gravar('orgs/conhecida/config/layout', { nomeDaEmpresa: 'Conhecida Ltda' })
  expect(await criar(pedido)).toMatchObject({ contaNova: false })
  expect(await banco.ler('orgs/conhecida/config/layout')).toMatchObject({ nomeExibicao: pedido.nome })

  // Quem administra já é a Lia: com outro endereço, a mensagem iria a quem não entra.
  await expect(criar({ ...pedido, adminEmail: 'rui@conta.example' })).rejects.toThrow('quem o administra é lia@conta')
})

test('o e-mail que outro cliente só digitou, num acesso em que ninguém entrou, serve a quem administra o novo', async () => {
  const email = 'bruno@nova.example'
  // An account tied to another environment that nobody has ever used to sign in, which is why the
  // e-mail is still reported as free.
  const daAlfa = await contas.criar({ email, senha: SENHA_DE_TESTE, marcas: { orgId: AMBIENTE_DE_TESTE } })
  const form = formulario({ orgId: 'bruna', criacaoId: 'criacao-da-bruna', adminEmail: email, semCnpj: true })
  expect(await disponivel({ ...form, email })).toEqual({ id: 'livre', email: 'livre' })
  expect(await criar(pedidoDoNovoCliente(form, 'Lua-Vale-Rio-6666'))).toMatchObject({ contaNova: true })
  const { conta } = await contas.entrar(email, 'Lua-Vale-Rio-6666', 'teste')
  // The new client gets an account of its own, and the one from the other environment is not
  // reused.
  expect(conta.uid).not.toBe(daAlfa.uid)
  expect(await banco.ler('orgs/bruna')).toMatchObject({ adminEmail: email })
})

test('quem já entra noutro ambiente não administra um novo, e um cliente não cria outros', async () => {
  // The sign-in matters: as the previous test shows, an account never used would not block the
  // e-mail.
  await contas.entrar(servidor.emailDe('RH'), SENHA_DE_TESTE, 'teste')
  const pedido = pedidoDoNovoCliente(formulario({ orgId: 'outra', adminEmail: servidor.emailDe('RH') }), SENHA_DE_TESTE)
  await expect(criar(pedido)).rejects.toThrow('Este e-mail já entra em outro ambiente (Alfa Serviços). Use outro.')
  // The refusal must leave no half-created environment.
  expect(await banco.ler('orgs/outra')).toBeNull()
  const deCliente = noServidor<typeof import('./servidor/criarClienteSaas.funcao')>('criarClienteSaas', {
    nuvem: await entrar(servidor.emailDe('Admin'), SENHA_DE_TESTE),
  })
  await expect(deCliente(pedido)).rejects.toMatchObject({ code: 'permission-denied' })
  // Nem a equipe cria ou apaga um ambiente por fora da função: ficaria sem quem o administre, ou os registros sem ele.
  const { banco: daPagina } = paginas[0]!
  const alfa = documentoPorCaminho(daPagina, 'orgs', AMBIENTE_DE_TESTE)
  // Changing the environment directly is allowed to the team; deleting or creating it is not.
  await atualizarDocumento(alfa, { nome: 'Alfa' })
  await expect(apagarDocumento(alfa)).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(gravarDocumento(documentoPorCaminho(daPagina, 'orgs', 'outra'), { nome: 'X' })).rejects.toMatchObject({
    code: 'permission-denied',
  })
})

test('do console, a equipe conecta o WhatsApp de um cliente sem entrar nele', async () => {
  const doCliente = { orgId: AMBIENTE_DE_TESTE, acao: 'status' } as const
  // With an environment the call is made on behalf of that client; without one it is made from the
  // console itself.
  const conexao = (ambiente?: string) =>
    noServidor<typeof import('@/comunicacao/atender/servidor/whatsappConectar.funcao')>('whatsappConectar', {
      nuvem,
      ambiente,
    })
  expect(await conexao(AMBIENTE_DE_TESTE)(doCliente)).toMatchObject({ conectado: false })
  // The same request fails without the environment, although the body names the client. From the
  // console only the joint status is accepted here.
  await expect(conexao()(doCliente)).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await conexao()({ acao: 'statusTodos' })).toMatchObject({ ambientes: { [AMBIENTE_DE_TESTE]: {} } })
})
