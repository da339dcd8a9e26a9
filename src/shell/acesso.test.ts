/*
 * Checks who may change access in an organization by sending writes and reads from signed-in pages
 * to a test server, and looking at whether they pass or how they are refused. `servidor.banco`
 * sets the stage: it can put documents into states that the rules refuse to a page. The server,
 * the Admin and RH pages and the data under `orgs/alfa` are shared by the tests, which therefore
 * depend on their order: roles, limits and groups given to Admin or RH are undone before a later
 * test counts on the plain profiles.
 */
import { guardarArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import {
  apagarDocumento,
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
  novoLote,
  onde,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { ReferenciaDoDocumento } from '@nuvem/cliente/referencias'
import { abrirServidorDeTeste, type PapelDeTeste, type ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest'

/**
 * What a page gets when a rule simply answers false. Refusals that go through `recusarSe` carry
 * their own sentence and are matched by text instead; `toThrow` with a string accepts any part of
 * the message, so a fragment such as the one below is enough.
 */
const RECUSADA = { code: 'permission-denied' }
const OUTRO_MUDA = 'outro administrador muda'

let servidor: ServidorDeTeste
/**
 * Holds just the Admin and RH pages. Tests that need another role open and close their own page,
 * since `get` would give undefined here.
 */
const paginas = new Map<PapelDeTeste, PaginaDeTeste>()

beforeAll(async () => {
  servidor = await abrirServidorDeTeste()
  // Written straight to the database because the rule for `usuarios` refuses to create a profile
  // from a page (`antes` is null).
  await servidor.banco.gravar('orgs/alfa/usuarios/tablet', { uid: 'tablet', nome: 'Portaria', role: 'Dispositivo' })
  for (const papel of ['Admin', 'RH'] as const) paginas.set(papel, await abrirPagina(servidor, papel))
})
afterAll(async () => {
  for (const pagina of paginas.values()) await pagina.fechar()
  await servidor.fechar()
})

// Columns: title, who signs the write, whose profile it hits, the patch, and part of the expected
// message. Without the last one, the general refusal is expected. The e-mail row fails even for an
// Admin because `email` is listed in `soServidor`.
test.each<[string, PapelDeTeste, 'Admin' | 'RH' | 'Colaborador' | 'tablet', Record<string, unknown>, porque?: string]>([
  ['quem não administra se promover', 'RH', 'RH', { role: 'Admin' }],
  ['quem não administra se dar uma ação', 'RH', 'RH', { permissoes: { acoes: { beneficiosAprovarPedido: true } } }],
  ['quem não administra mudar um colega', 'RH', 'Colaborador', { ativo: false }],
  ['mexer no perfil de um aparelho', 'Admin', 'tablet', { role: 'RH' }],
  ['fazer de uma pessoa um aparelho', 'Admin', 'Colaborador', { role: 'Dispositivo' }],
  ['pôr no portal quem não é de cliente nenhum', 'Admin', 'Colaborador', { role: 'Cliente' }, 'Diga de que cliente é'],
  ['quem administra mudar o próprio papel', 'Admin', 'Admin', { role: 'RH' }, OUTRO_MUDA],
  ['quem administra desligar o próprio acesso', 'Admin', 'Admin', { ativo: false }, OUTRO_MUDA],
  ['trocar o e-mail sem passar pela conta', 'Admin', 'Colaborador', { email: 'outro@alfa.example' }],
])('o servidor não deixa %s', async (_, papel, alvo, patch, porque = 'Seu acesso não permite') => {
  const uid = alvo === 'tablet' ? alvo : servidor.uids[alvo]
  const ref = documentoPorCaminho(paginas.get(papel)!.banco, 'orgs/alfa/usuarios', uid)
  await expect(atualizarDocumento(ref, patch)).rejects.toThrow(porque)
})

test('quem entra no portal não perde o seu cliente; quem já estava por ligar ainda se bloqueia', async () => {
  const caminho = 'orgs/alfa/usuarios/sindico'
  const ref = documentoPorCaminho(paginas.get('Admin')!.banco, caminho)
  await servidor.banco.gravar(caminho, {
    uid: 'sindico',
    nome: 'Síndico',
    role: 'Cliente',
    clienteId: 'c1',
    ativo: true,
  })
  // The refusal depends on the change, not just on the result: going from `c1` to null is stopped
  // here, while below a profile that already has no client can still be blocked. The server write
  // in between is what gets it into that state.
  await expect(atualizarDocumento(ref, { clienteId: null })).rejects.toThrow('Diga de que cliente é')
  await servidor.banco.atualizar(caminho, { clienteId: null })
  await atualizarDocumento(ref, { ativo: false })
})

test('dois administradores que se tiram o acesso ao mesmo tempo não deixam a empresa sem nenhum', async () => {
  const { Admin, RH } = servidor.uids
  const perfil = (uid: string) => `orgs/alfa/usuarios/${uid}`
  const tirar = (quem: PapelDeTeste, uid: string) =>
    atualizarDocumento(documentoPorCaminho(paginas.get(quem)!.banco, perfil(uid)), { ativo: false })
  // Refused writes per round. A 0 means that both went through, leaving nobody who administers the
  // whole company.
  const ficaram: number[] = []
  for (let vez = 0; vez < 5; vez++) {
    // Every round starts again with two full, active administrators, as the previous one left one
    // of them without access.
    await servidor.banco.atualizar(perfil(RH), { role: 'Admin', ativo: true })
    await servidor.banco.atualizar(perfil(Admin), { ativo: true })
    // Sent together so that they compete. `allSettled` is needed because a rejection is the
    // expected outcome. Whichever lands second must be refused: `aindaAdministra` reads the
    // signer's own profile again within the write and finds `ativo: false`.
    const feitos = await Promise.allSettled([tirar('Admin', RH), tirar('RH', Admin)])
    ficaram.push(feitos.filter(({ status }) => status === 'rejected').length)
  }
  // Também quando é pelo grupo que um deles limita o outro.
  const permissoes = { empresasPermitidas: ['sul'] }
  const { banco } = paginas.get('RH')!
  // Same race by two different paths: Admin limits RH's profile, while RH limits the group Admin
  // belongs to. If both passed, each would be left with `sul` alone. The group is rewritten
  // without limits first, so that Admin starts the round with full reach.
  for (let vez = 0; vez < 5; vez++) {
    await servidor.banco.gravar('orgs/alfa/grupos/diretoria', { nome: 'Diretoria' })
    await servidor.banco.atualizar(perfil(RH), { role: 'Admin', ativo: true, permissoes: {} })
    await servidor.banco.atualizar(perfil(Admin), { ativo: true, gruposIds: ['diretoria'] })
    const feitos = await Promise.allSettled([
      atualizarDocumento(documentoPorCaminho(paginas.get('Admin')!.banco, perfil(RH)), { permissoes }),
      atualizarDocumento(documentoPorCaminho(banco, 'orgs/alfa/grupos/diretoria'), { permissoes }),
    ])
    ficaram.push(feitos.filter(({ status }) => status === 'rejected').length)
  }
  // RH goes back to its own role and Admin leaves the group, as the next tests expect.
  await servidor.banco.atualizar(perfil(RH), { role: 'RH', ativo: true, permissoes: {} })
  await servidor.banco.atualizar(perfil(Admin), { ativo: true, gruposIds: [] })
  expect(ficaram).not.toContain(0)
})

test('quem é da plataforma continua a ajudar a empresa, ainda que nela tenha só um perfil de RH', async () => {
  const conta = { email: 'suporte@plataforma.example', senha: 'senha-de-teste' }
  const marcas = { equipe: true, orgId: 'alfa' }
  const { uid } = await servidor.contas.criar({ ...conta, emailVerificado: true, marcas })
  // With this profile alone the write below would be refused, since RH does not administer. It
  // passes because `aindaAdministra` answers true for the platform team before it looks at any
  // profile.
  await servidor.banco.gravar(`orgs/alfa/usuarios/${uid}`, { uid, nome: 'Rui', role: 'RH', ativo: true })
  const pagina = new PaginaDeTeste(servidor.endereco)
  // Registered before signing in, so the page is closed even when a later step fails.
  onTestFinished(() => pagina.fechar())
  await pagina.nuvem.autenticacao.entrar(conta.email, conta.senha)
  pagina.nuvem.escolherAmbiente('alfa')
  const colega = documentoPorCaminho(pagina.banco, 'orgs/alfa/usuarios', servidor.uids.Colaborador)
  await atualizarDocumento(colega, { nome: 'Colaborador' })
})

test('quem administra só uma empresa não dá as outras a ninguém, nem muda o que é de todas', async () => {
  const { Admin, RH, Colaborador } = servidor.uids
  const { banco } = paginas.get('Admin')!
  const [eu, meuGrupo, outroGrupo] = [`usuarios/${Admin}`, 'grupos/meu', 'grupos/outro'].map(caminho =>
    documentoPorCaminho(banco, `orgs/alfa/${caminho}`),
  ) as [ReferenciaDoDocumento, ReferenciaDoDocumento, ReferenciaDoDocumento]
  const [colega, colaborador] = [RH, Colaborador].map(uid => documentoPorCaminho(banco, 'orgs/alfa/usuarios', uid)) as [
    ReferenciaDoDocumento,
    ReferenciaDoDocumento,
  ]
  const permissoes = { empresasPermitidas: ['sul'] }
  // An employee record outside `sul`, used below to try to link an account to something the
  // limited administrator does not reach.
  await servidor.banco.gravar('orgs/alfa/funcionarios/norte', { nome: 'Rui', empresaId: 'norte' })
  // From here on Admin reaches `sul` only, and already cites the group `meu`, which does not exist
  // yet.
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${Admin}`, { permissoes, gruposIds: ['meu'] })
  // Allowed: the company limit stays the same, so nothing is gained. Creating `outro` without
  // limits also passes, because nobody is in it.
  await atualizarDocumento(eu, { permissoes: { ...permissoes, clientesPermitidos: [], modulos: ['usuarios'] } })
  await gravarDocumento(outroGrupo, { nome: 'Outro' })
  // Functions rather than promises, so each attempt starts after the previous one was refused.
  // Writing `meu` without limits counts as giving oneself more, because Admin's profile already
  // cites it. Linking `funcionarioId: 'norte'` fails in `ligaAoQueNaoAlcanca`: the record exists,
  // but its `empresaId` is `norte`, not `sul`.
  for (const tentar of [
    () => atualizarDocumento(eu, { permissoes: {} }),
    () => atualizarDocumento(eu, { gruposIds: ['outro'] }),
    () => gravarDocumento(meuGrupo, { nome: 'Meu', permissoes: {} }),
    () => atualizarDocumento(colega, { permissoes: {}, role: 'Admin' }),
    () => atualizarDocumento(colega, { permissoes, gruposIds: ['outro'], permissoesModelo: 'soma' }),
    () => atualizarDocumento(colaborador, { role: 'RH' }),
    () => atualizarDocumento(colaborador, { funcionarioId: 'norte' }),
    ...['layout', 'acoes'].map(
      id => () => gravarDocumento(documentoPorCaminho(banco, 'orgs/alfa/config', id), { editar: true }),
    ),
  ])
    await expect(tentar()).rejects.toMatchObject(RECUSADA)
  const chefe = documentoPorCaminho(banco, 'orgs/alfa/usuarios/chefe')
  // An administrator without limits. The limited one may still correct the name, which is not part
  // of what gives access, but may not reduce or remove what this person has.
  await servidor.banco.gravar('orgs/alfa/usuarios/chefe', { uid: 'chefe', nome: 'Lia', role: 'Admin', ativo: true })
  await atualizarDocumento(chefe, { nome: 'Lia Souza' })
  for (const tirar of [
    () => atualizarDocumento(chefe, { ativo: false }),
    () => atualizarDocumento(chefe, { permissoes }),
    () => apagarDocumento(chefe),
  ])
    await expect(tirar()).rejects.toMatchObject(RECUSADA)
  // Pelo grupo em que os dois estão, ou que um perfil já cita e ainda não existe, também não.
  await servidor.banco.gravar('orgs/alfa/grupos/todos', { nome: 'Todos' })
  await servidor.banco.atualizar('orgs/alfa/usuarios/chefe', { gruposIds: ['todos'] })
  // Admin now cites a group that does not exist and one that the next line creates with limits.
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${Admin}`, { gruposIds: ['futuro', 'meu'] })
  await servidor.banco.gravar('orgs/alfa/grupos/meu', { nome: 'Meu', permissoes })
  const [todos, futuro] = ['todos', 'futuro'].map(id => documentoPorCaminho(banco, 'orgs/alfa/grupos', id)) as [
    ReferenciaDoDocumento,
    ReferenciaDoDocumento,
  ]
  for (const tentar of [
    () => atualizarDocumento(todos, { permissoes }),
    () => novoLote(banco).atualizar(todos, { permissoes }).atualizar(chefe, { gruposIds: [], permissoes }).confirmar(),
  ])
    await expect(tentar()).rejects.toMatchObject(RECUSADA)
  // Admin's limit now comes from the group `meu` alone. That is enough to refuse creating `futuro`
  // without limits, since Admin would be in it at once.
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${Admin}`, { permissoes: {} })
  await expect(gravarDocumento(futuro, { nome: 'Futuro' })).rejects.toMatchObject(RECUSADA)
  // The name ends as `RH` again because the log test further down expects it.
  for (const nome of ['Rita', 'RH']) await atualizarDocumento(colega, { nome })
  // A new role passes when it comes with the same limit. The next line can return to RH because
  // `permissoes` still holds `sul`.
  await atualizarDocumento(colega, { permissoes, role: 'Financeiro' })
  await atualizarDocumento(colega, { role: 'RH' })
  for (const uid of [Admin, RH])
    await servidor.banco.atualizar(`orgs/alfa/usuarios/${uid}`, { permissoes: {}, gruposIds: [] })
})

test('quem administra só uma empresa não muda para mais nem para menos um acesso bloqueado, que volta com a pessoa', async () => {
  const { Admin, Colaborador } = servidor.uids
  const permissoes = { empresasPermitidas: ['sul'] }
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${Admin}`, { permissoes })
  const colega = documentoPorCaminho(paginas.get('Admin')!.banco, 'orgs/alfa/usuarios', Colaborador)
  await atualizarDocumento(colega, { ativo: false })
  // Being blocked does not make the role harmless to change: it would take effect on reactivation.
  // An Admin role without limits is beyond `sul`, whereas RH limited to `sul`, on the next line,
  // is not.
  await expect(atualizarDocumento(colega, { role: 'Admin' })).rejects.toMatchObject(RECUSADA)
  await atualizarDocumento(colega, { role: 'RH', permissoes })
  await atualizarDocumento(colega, { role: 'Colaborador', permissoes: {}, ativo: true })
  // Nem aperta o de quem administrava tudo, que voltaria sem o poder desfazer.
  await servidor.banco.gravar('orgs/alfa/usuarios/fora', { uid: 'fora', nome: 'Lia', role: 'Admin', ativo: false })
  const fora = documentoPorCaminho(paginas.get('Admin')!.banco, 'orgs/alfa/usuarios/fora')
  // Refused although `fora` is inactive: `administravaMais` looks at what the profile administers,
  // and this one had no limits.
  await expect(atualizarDocumento(fora, { permissoes })).rejects.toMatchObject(RECUSADA)
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${Admin}`, { permissoes: {} })
})

test('quem administra a empresa toda não se limita a si, nem pelo grupo: já não poderia voltar atrás', async () => {
  const { Admin } = servidor.uids
  const { banco } = paginas.get('Admin')!
  const [eu, grupo] = [`usuarios/${Admin}`, 'grupos/chefia'].map(caminho =>
    documentoPorCaminho(banco, `orgs/alfa/${caminho}`),
  ) as [ReferenciaDoDocumento, ReferenciaDoDocumento]
  const permissoes = { empresasPermitidas: ['sul'] }
  // `seLimitaria` compares the signer's own profile before and after the write: everything before,
  // `sul` alone after.
  await expect(atualizarDocumento(eu, { permissoes })).rejects.toThrow(OUTRO_MUDA)
  await gravarDocumento(grupo, { nome: 'Chefia' })
  // Joining a group without limits, or listing `modulos`, does not count as limiting oneself.
  // Limiting that group afterwards does, and gets the same message.
  await atualizarDocumento(eu, { gruposIds: ['chefia'], permissoes: { modulos: ['usuarios'] } })
  await expect(atualizarDocumento(grupo, { permissoes })).rejects.toThrow(OUTRO_MUDA)
  // Once outside the group, Admin can limit it, as the last write shows.
  await atualizarDocumento(eu, { gruposIds: [], permissoes: {} })
  await atualizarDocumento(grupo, { permissoes })
})

test('ninguém fica num grupo que se excluiu, sem os limites dele, entre por onde entrar', async () => {
  const { nuvem, banco } = paginas.get('Admin')!
  const { RH } = servidor.uids
  const grupo = documentoPorCaminho(banco, 'orgs/alfa/grupos/sul')
  const colega = documentoPorCaminho(banco, 'orgs/alfa/usuarios', RH)
  const doSul = { gruposIds: ['sul'], grupoId: 'sul' }
  const foraDosGrupos = { gruposIds: [], grupoId: null }
  const criarGrupo = () => gravarDocumento(grupo, { nome: 'Sul', permissoes: { empresasPermitidas: ['sul'] } })
  const nova = { nome: 'Bia', usuario: 'bia.sul', senha: 'provisoria', role: 'RH', funcionarioId: null, postoId: null }
  // The second way into a group: an account created on the server with `grupoId` already set. It
  // must meet the same refusal as a profile update.
  const criarAcesso = () => noServidor('criarAcesso', { nuvem })({ ...nova, grupoId: 'sul' } as never)

  await criarGrupo()
  await atualizarDocumento(colega, doSul)
  await expect(apagarDocumento(grupo)).rejects.toThrow('entrou gente neste grupo')
  // Taking the last person out and deleting the group works in a single batch, although the
  // deletion alone was refused just before.
  await novoLote(banco).atualizar(colega, foraDosGrupos).apagar(grupo).confirmar()
  for (const entrar of [() => atualizarDocumento(colega, doSul), criarAcesso])
    await expect(entrar()).rejects.toThrow('Este grupo foi excluído')

  for (let vez = 0; vez < 5; vez++) {
    await criarGrupo()
    // Either write may win. If the entry lands first, the deletion is refused and the group
    // remains with RH in it; if the deletion does, the entry is refused and `gruposIds` stays
    // empty. The check below accepts both outcomes and nothing in between.
    await Promise.allSettled([atualizarDocumento(colega, doSul), apagarDocumento(grupo)])
    const existe = (await lerDocumento(grupo)).exists()
    expect((await lerDocumento(colega)).data()?.gruposIds).toEqual(existe ? ['sul'] : [])
    await atualizarDocumento(colega, foraDosGrupos)
  }
})

test('na trilha e nas liberações, cada um só assina com o seu nome', async () => {
  const { RH, Admin } = servidor.uids
  // Signs with the name `Admin` on purpose. What is stored must carry RH's own name and e-mail,
  // though the page never sent the e-mail.
  const assinar = (id: string, quemUid: string) =>
    gravarDocumento(documentoPorCaminho(paginas.get('RH')!.banco, 'orgs/alfa/logs', id), { quemUid, quemNome: 'Admin' })
  await assinar('sua', RH)
  expect(await servidor.banco.ler('orgs/alfa/logs/sua')).toMatchObject({
    quemNome: 'RH',
    quemEmail: servidor.emailDe('RH'),
  })
  await expect(assinar('alheia', Admin)).rejects.toMatchObject(RECUSADA)
  // The name is part of the id, so the two accepted writes go to separate documents. A null name
  // is allowed; somebody else's is not.
  const liberar = (porNome: string | null) =>
    gravarDocumento(
      documentoPorCaminho(paginas.get('Admin')!.banco, 'orgs/alfa/liberacoes_de_trava', `por-${porNome}`),
      {
        porUid: Admin,
        porNome,
      },
    )
  await Promise.all([liberar('Admin'), liberar(null)])
  await expect(liberar('RH')).rejects.toMatchObject(RECUSADA)
})

test('um aparelho diz quem o usa, e só quem o usa', async () => {
  const pagina = await abrirPagina(servidor, 'Cliente')
  // Both calls write the same record `a1`, so the second one tries to hand over a device that the
  // Cliente already holds.
  const registrar = (usuarioUid: string) =>
    gravarDocumento(documentoPorCaminho(pagina.banco, 'orgs/alfa/aparelhos', 'a1'), { usuarioUid })
  await registrar(servidor.uids.Cliente)
  await expect(registrar(servidor.uids.Admin)).rejects.toMatchObject(RECUSADA)
  await pagina.fechar()
})

test('a pessoa desativada já não lê, nem grava, nem guarda arquivos, ainda que a sessão continue aberta', async () => {
  const pagina = await abrirPagina(servidor, 'Financeiro')
  const { banco, nuvem } = pagina
  const uid = servidor.uids.Financeiro
  const pdf = referenciaDeArquivo({ nuvem }, `orgs/alfa/relatorios/${uid}/a.pdf`)
  // Storing once while active shows that the path is allowed, so the later refusal can only come
  // from `ativo: false`. File storage answers with its own code, unlike the database.
  await guardarArquivo(pdf, new Blob(['%PDF-1.4']))
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${uid}`, { ativo: false })
  await expect(guardarArquivo(pdf, new Blob(['%PDF-1.4']))).rejects.toMatchObject({ code: 'storage/unauthorized' })
  await expect(lerConsulta(colecaoPorCaminho(banco, 'orgs/alfa/empresas'))).rejects.toMatchObject(RECUSADA)
  const cliente = documentoPorCaminho(banco, 'orgs/alfa/clientes/novo')
  await expect(gravarDocumento(cliente, { nome: 'Novo' })).rejects.toMatchObject(RECUSADA)
  await pagina.fechar()
})

test('só o Admin escreve grupos', async () => {
  // Both roles aim at the same document, so what differs between the two writes is who signs them.
  const grupoDe = (papel: PapelDeTeste) => documentoPorCaminho(paginas.get(papel)!.banco, 'orgs/alfa/grupos/g1')
  await gravarDocumento(grupoDe('Admin'), { nome: 'Portaria' })
  await expect(gravarDocumento(grupoDe('RH'), { nome: 'Meu' })).rejects.toMatchObject(RECUSADA)
})

test.each([
  ['empresas', 'empresasPermitidas'],
  ['clientes', 'clientesPermitidos'],
  ['postos', 'postosPermitidos'],
])('%s: quem só pode ver alguns não recebe os outros', async (colecao, limite) => {
  for (const id of ['a', 'b']) await servidor.banco.gravar(`orgs/alfa/${colecao}/${id}`, { nome: id })
  // Replaces `permissoes` as a whole, so each row tests one limit without the one from the row
  // before.
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, { permissoes: { [limite]: ['a'] } })
  const { banco } = paginas.get('RH')!
  const todos = colecaoPorCaminho(banco, 'orgs/alfa', colecao)
  // A query that could bring records outside the limit is refused entirely, not trimmed. It has to
  // ask for the allowed ids itself. Reading `b` directly does not fail either: it comes back as if
  // it did not exist.
  await expect(lerConsulta(todos)).rejects.toMatchObject(RECUSADA)
  const seus = await lerConsulta(consulta(todos, onde('$id', 'in', ['a'])))
  expect(seus.docs.map(d => d.id)).toEqual(['a'])
  expect((await lerDocumento(documentoPorCaminho(banco, 'orgs/alfa', colecao, 'b'))).exists()).toBe(false)
})
