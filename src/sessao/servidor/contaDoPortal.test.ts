/*
 * Exercises a portal account end to end against a test server: what it may read, what stays on the
 * device, what happens when its access is switched off, and its full reach over collections,
 * folders and functions. The server and the account are created once and shared by the tests,
 * while the documents are written again before each one. Tests sign in through a fresh simulated
 * device and read through the client library, whereas changes made on the server side go straight
 * through `banco`.
 */
import {
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  lerConsulta,
  lerDocumento,
  onde,
  ouvir,
} from '@nuvem/cliente/banco'
import { novoAparelho, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import type { Funcao } from '@nuvem/servidor/funcoes/funcao'
import { carregarTodos } from '@nuvem/servidor/funcoes/registro'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { regrasDeArquivos, tabelaDeAcesso } from '@/acesso'
import { salas } from '@/servidor'

const servidor = await abrirServidorDosTestes()
const { banco, contas } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const RECUSADA = { code: 'permission-denied' }
const ENTRADA = 'p0123456789@alfa.portal.example'
/**
 * The 'portal' mark and funcionarioId 'ana' tie this account to portal_pessoas/ana, the document
 * whose `ativo` the tests switch.
 */
const { uid } = await contas.criar({
  email: ENTRADA,
  senha: SENHA_DE_TESTE,
  marcas: { orgId: AMBIENTE_DE_TESTE, tipo: 'portal', funcionarioId: 'ana' },
})

// Two people in two companies give each test something of its own and something foreign: 'ana'
// belongs to 'norte', 'bia' to 'sul'. Writing `ativo: true` again also undoes the test that leaves
// ana switched off.
beforeEach(async () => {
  const lote = banco.lote()
  for (const [pessoa, empresa] of [
    ['ana', 'norte'],
    ['bia', 'sul'],
  ] as const) {
    lote.gravar(`${RAIZ}/funcionarios/${pessoa}`, { nome: pessoa, empresaId: empresa })
    lote.gravar<string>(`${RAIZ}/contracheques/de-${pessoa}`, {
      funcionarioId: pessoa,
      liquido: `líquido de ${pessoa}`,
    })
    lote.gravar(`${RAIZ}/documentos_publicados/de-${pessoa}`, { funcionarioId: pessoa })
    lote.gravar(`${RAIZ}/portal_pessoas/${pessoa}`, { funcionarioId: pessoa, ativo: true })
    lote.gravar(`${RAIZ}/portal_marcas/${empresa}`, { nome: empresa, logoDataUrl: 'data:', cor: '#123456' })
    lote.gravar(`${RAIZ}/empresas/${empresa}`, { nome: empresa, cnpj: '1', logoDataUrl: 'data:' })
  }
  await banco.escrever(lote)
})

/**
 * Each call gets its own device, so nothing stored by one sign-in can be found by another. The
 * page closes when the calling test ends, so this must run inside a test.
 */
async function entrar(email = ENTRADA, soNaMemoria = true) {
  const aparelho = novoAparelho()
  const pagina = new PaginaDeTeste(servidor.endereco, { aparelho })
  onTestFinished(() => pagina.fechar())
  await pagina.nuvem.autenticacao.entrar(email, SENHA_DE_TESTE, { soNaMemoria })
  return {
    aparelho,
    pagina,
    em: (caminho: string) => documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`),
    daPessoa: (colecao: string, pessoa: string) =>
      consulta(colecaoPorCaminho(pagina.banco, RAIZ, colecao), onde('funcionarioId', '==', pessoa)),
  }
}

/** Tudo o que o aparelho guarda no banco do navegador, em texto. */
async function guardadoNoAparelho(nome: string): Promise<string> {
  // Databases are matched by the device's name as a prefix, which leaves out those of other
  // devices in the same process.
  const bancos = (await indexedDB.databases()).filter(({ name }) => name?.startsWith(nome))
  const pedir = <T>(pedido: IDBRequest<T>) =>
    new Promise<T>((cumprir, recusar) => {
      pedido.onsuccess = () => cumprir(pedido.result)
      pedido.onerror = () => recusar(pedido.error)
    })
  const textos = bancos.map(async ({ name }) => {
    const aberto = await pedir(indexedDB.open(name!))
    const listas = [...aberto.objectStoreNames]
    // Each store is read in a transaction of its own, since an IndexedDB transaction ends once it
    // has no pending requests.
    const tudo = listas.map(lista => pedir(aberto.transaction(lista).objectStore(lista).getAll()))
    const texto = JSON.stringify(await Promise.all(tudo))
    // An open connection would block a later deletion or version upgrade of the same database.
    aberto.close()
    return texto
  })
  // Any matching database adds at least '[]', so an empty result means that none exists for the
  // device, not merely that its stores are empty.
  return (await Promise.all(textos)).join('')
}

test('o colaborador lê no portal o que é seu, e de ninguém mais', async () => {
  const { em, daPessoa, pagina } = await entrar()
  for (const colecao of ['contracheques', 'documentos_publicados']) {
    expect((await lerConsulta(daPessoa(colecao, 'ana'))).docs.map(({ id }) => id)).toEqual(['de-ana'])
    // A query for someone else's papers is refused outright, while reading one of them by its path
    // just looks like a missing document.
    await expect(lerConsulta(daPessoa(colecao, 'bia'))).rejects.toMatchObject(RECUSADA)
    expect((await lerDocumento(em(`${colecao}/de-bia`))).exists()).toBe(false)
  }
  const existe = async (caminho: string) => (await lerDocumento(em(caminho))).exists()
  expect(await Promise.all(['portal_pessoas/ana', 'portal_marcas/norte'].map(existe))).toEqual([true, true])
  expect(await existe('portal_pessoas/bia')).toBe(false)
  // Puts a field on the company document that the portal must not receive: the name arrives, but
  // centralContador comes back undefined.
  await banco.mesclar(RAIZ, { centralContador: { trava: true } })
  const daEmpresa = (await lerDocumento(documentoPorCaminho(pagina.banco, RAIZ))).data()
  expect([!!daEmpresa?.nome, daEmpresa?.centralContador]).toEqual([true, undefined])
  await expect(lerDocumento(em('funcionarios/ana'))).rejects.toMatchObject(RECUSADA)
  await expect(atualizarDocumento(em('portal_pessoas/ana'), { ativo: true, x: 1 })).rejects.toMatchObject(RECUSADA)
})

test('os papéis de uma empresa anterior abrem com a marca dela, e dela não se lê mais nada', async () => {
  const { em, pagina } = await entrar()
  const marca = { logoDataUrl: 'data:', cor: '#123456' }
  // The brand of the other company comes without its `nome`, while that of ana's own company
  // includes it. Reading works only by path: listing the collection is refused, even with a filter
  // on a colour that both brands have.
  expect((await lerDocumento(em('portal_marcas/sul'))).data()).toEqual(marca)
  expect((await lerDocumento(em('portal_marcas/norte'))).data()).toEqual({ ...marca, nome: 'norte' })
  await expect(lerDocumento(em('empresas/sul'))).rejects.toMatchObject(RECUSADA)
  const marcas = colecaoPorCaminho(pagina.banco, RAIZ, 'portal_marcas')
  for (const lista of [consulta(marcas), consulta(marcas, onde('cor', '==', '#123456'))])
    await expect(lerConsulta(lista)).rejects.toMatchObject(RECUSADA)
})

test('recarregada a página, nada do que ele leu está no aparelho', async () => {
  const ler = async (email: string, soNaMemoria: boolean) => {
    const { aparelho, pagina } = await entrar(email, soNaMemoria)
    const lerOSeu = () =>
      lerDocumento(documentoPorCaminho(pagina.banco, `${RAIZ}/contracheques/de-ana`)).then(doc => doc.data())
    // The second read happens after a reload, so it proves that the session survived it; the last
    // reload leaves the device as a reopened page would find it.
    for (let vez = 0; vez < 2; vez++) {
      expect(await lerOSeu()).toMatchObject({ liquido: 'líquido de ana' })
      await pagina.recarregar()
    }
    expect(pagina.nuvem.autenticacao.usuario).toMatchObject({ soNaMemoria })
    // The soNaMemoria choice must hold after another token is requested as well as after the
    // reloads.
    await pagina.nuvem.autenticacao.usuario!.token(true)
    expect(pagina.nuvem.autenticacao.usuario).toMatchObject({ soNaMemoria })
    return guardadoNoAparelho(aparelho.nome)
  }
  expect(await ler(ENTRADA, true)).toBe('')
  // The counterpart with soNaMemoria false shows that the helper does find stored data, so the
  // empty text above is not just a search in the wrong place.
  expect(await ler(servidor.emailDe('Admin'), false)).toContain('líquido de ana')
})

test('desligado com a tela aberta, ele só lê por quê; ligado, volta a ler', async () => {
  const { em } = await entrar()
  const error = vi.fn()
  const parar = ouvir(em('contracheques/de-ana'), { error })
  onTestFinished(parar)
  const acesso = vi.fn()
  onTestFinished(ouvir(em('portal_pessoas/ana'), retrato => acesso(retrato.data()?.ativo)))
  // Waits for the first `true`, so that the switch-off below is seen as a change by a listener
  // already running.
  await vi.waitFor(() => expect(acesso).toHaveBeenLastCalledWith(true))

  await banco.atualizar(`${RAIZ}/portal_pessoas/ana`, { ativo: false })
  // The two listeners part ways here: the payslip one ends in a refusal, while the one on the
  // person's own access record goes on and delivers `false`, which is how the screen can tell why.
  await vi.waitFor(() => expect(error).toHaveBeenCalledWith(expect.objectContaining(RECUSADA)))
  await vi.waitFor(() => expect(acesso).toHaveBeenLastCalledWith(false))
  // The path passed as second argument to `expect` names the failing document in the message.
  for (const caminho of ['contracheques/de-ana', 'portal_marcas/norte', `usuarios/${uid}`, 'config/layout'])
    await expect(lerDocumento(em(caminho)), caminho).rejects.toMatchObject(RECUSADA)

  await banco.atualizar(`${RAIZ}/portal_pessoas/ana`, { ativo: true })
  await vi.waitFor(async () => expect((await lerDocumento(em('contracheques/de-ana'))).exists()).toBe(true))
})

test('do sistema inteiro, a conta do portal alcança isto e mais nada', async () => {
  const { pagina } = await entrar()
  const token = await contas.conferirToken(await pagina.nuvem.autenticacao.token())
  // Rebuilds the actor on each call, so the second call reflects the access switched off in
  // between. It then asks every access rule directly instead of attempting real reads.
  const alcanca = async () => {
    const pessoa = await servidor.pessoas.obter(token)
    pessoa.soltar()
    const { ator } = pessoa
    const funcoes = (await carregarTodos(salas.modulos.funcoes)) as [string, Funcao][]
    return {
      le: Object.keys(tabelaDeAcesso)
        .filter(nome => tabelaDeAcesso[nome]!.le(ator))
        .sort(),
      pastas: Object.keys(regrasDeArquivos).filter(nome => {
        const { le, escreve } = regrasDeArquivos[nome]!
        // The path holds the account's own uid, so a folder open only to its owner would show up
        // too.
        return le(ator, `${RAIZ}/${nome}/${uid}/a.pdf`) || escreve(ator, `${RAIZ}/${nome}/${uid}/a.pdf`)
      }),
      chama: funcoes
        .filter(([, funcao]) => funcao.quem?.(ator))
        .map(([nome]) => nome)
        .sort(),
    }
  }
  // These stay callable after the access is switched off; the ones in `soComAcesso` must disappear
  // with it.
  const chama = ['enviarConfirmacaoDeEmail', 'portalPedido']
  const soComAcesso = ['assinaturaBaixar', 'assinaturaLote', 'minhasAssinaturas', 'portalMeu']
  const seus = [
    'contracheques',
    'contracheques_adesao',
    'documentos_publicados',
    'papeis_respondidos',
    'papeis_respondidos_resumos',
    'portal_marcas',
    'portal_pessoas',
    'respostas_dos_publicados',
  ]
  // Além do que é seu, o nome e a marca da empresa, que a página desenha em volta, e um perfil que não tem.
  expect(await alcanca()).toEqual({
    le: ['/orgs', 'config', ...seus, 'usuarios'],
    pastas: [],
    chama: [...soComAcesso, ...chama].sort(),
  })
  await banco.atualizar(`${RAIZ}/portal_pessoas/ana`, { ativo: false })
  // Only the access record stays readable, the same one the open screen listens to.
  expect(await alcanca()).toEqual({ le: ['portal_pessoas'], pastas: [], chama })
})
