import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { rotaDoArquivo, type SessaoAberta } from '../comum/rotas'
import { abrirPostgresDeTeste } from './armazem/postgresDeTeste'
import { FioDeTeste } from './canal/fioDeTeste'

// Dentro do projeto, para o servidor construído achar as bibliotecas.
const construcao = join('.cache', `processos-${process.pid}`)
const dados = mkdtempSync(join(tmpdir(), 'processos-'))
const filhos: ChildProcess[] = []

beforeAll(async () => {
  const entrada = 'src/plataforma/servidor/principal.ts'
  await build({ logLevel: 'error', build: { ssr: entrada, outDir: construcao, emptyOutDir: true } })
})
afterEach(() => {
  for (const filho of filhos.splice(0)) filho.kill('SIGKILL')
})
afterAll(() => {
  rmSync(construcao, { recursive: true, force: true })
  rmSync(dados, { recursive: true, force: true })
})

interface Processo {
  endereco: string
  /** O que o primeiro a abrir mostra na tela. */
  admin: { email: string; senha: string } | null
  matar(): Promise<void>
}

async function abrir(pasta: string, { databaseUrl = '', porta = '0' } = {}): Promise<Processo> {
  const filho = spawn(process.execPath, [join(construcao, 'principal.js')], {
    env: { ...process.env, PORT: porta, DADOS: join(dados, pasta), DATABASE_URL: databaseUrl, DEMONSTRACAO: 'nao' },
  })
  filhos.push(filho)
  let texto = ''
  const endereco = await new Promise<string>((pronto, falhou) => {
    const ler = (pedaco: Buffer) => {
      texto += pedaco
      const [, achado] = /Pronto em (\S+)/.exec(texto) ?? []
      if (achado) pronto(achado)
    }
    filho.stdout.on('data', ler)
    filho.stderr.on('data', ler)
    filho.once('exit', () => falhou(new Error(texto)))
  })
  const [, email, senha] = /(admin@\S+) {2}(\S+)/.exec(texto) ?? []
  return {
    endereco,
    admin: email && senha ? { email, senha } : null,
    matar: () =>
      new Promise(morreu => {
        filho.once('exit', () => morreu())
        filho.kill('SIGKILL')
      }),
  }
}

async function entrar({ endereco }: Processo, conta: Processo['admin']): Promise<SessaoAberta> {
  const resposta = await fetch(`${endereco}/api/contas/entrar`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(conta),
  })
  return (await resposta.json()) as SessaoAberta
}

const GRUPOS = 'orgs/principal/grupos'

test('morto no meio das gravações, o servidor volta com tudo o que confirmou e nada pela metade', async () => {
  let processo = await abrir('morte')
  const { admin } = processo
  const { token } = await entrar(processo, admin)
  const confirmadas: string[] = []

  for (let queda = 0; queda < 3; queda++) {
    const paginas = await Promise.all(Array.from({ length: 4 }, () => FioDeTeste.ligar(processo.endereco, token)))
    const gravando = paginas.map(async (fio, pagina) => {
      for (let i = 0; ; i++) {
        const nome = `${queda}-${pagina}-${i}`
        const dados = { nome }
        await fio.gravar(
          ...['a', 'b', 'c'].map(parte => ({ op: 'gravar' as const, caminho: `${GRUPOS}/${nome}-${parte}`, dados })),
        )
        confirmadas.push(nome)
      }
    })
    const todasPararam = Promise.allSettled(gravando)
    await new Promise(r => setTimeout(r, 150 + 100 * queda))
    await vi.waitFor(() => expect(confirmadas.length).toBeGreaterThan(10 * (queda + 1)))
    await processo.matar()
    await todasPararam

    processo = await abrir('morte')
    // O token de antes da queda continua valendo: as chaves ficaram na pasta dos dados.
    const fio = await FioDeTeste.ligar(processo.endereco, token)
    const partes = new Map<unknown, number>()
    for (const { nome } of (await fio.ouvir({ colecao: GRUPOS })).values())
      partes.set(nome, (partes.get(nome) ?? 0) + 1)
    expect([...partes.values()].every(n => n === 3)).toBe(true)
    expect(confirmadas.filter(nome => !partes.has(nome))).toEqual([])
    fio.fechar()
  }
  expect(confirmadas.length).toBeGreaterThan(20)
})

test('a cópia feita com o servidor aberto tem o que ele confirmara, nada pela metade, e cada foto que os registros nomeiam', async () => {
  const processo = await abrir('copiado')
  const {
    token,
    conta: { uid },
  } = await entrar(processo, processo.admin)
  const authorization = `Bearer ${token}`
  const foto = (nome: string) => `orgs/principal/vistorias/${uid}/v/${nome}.jpg`
  const confirmadas: string[] = []
  let parar = false
  const gravando = Array.from({ length: 3 }, async (_, pagina) => {
    const fio = await FioDeTeste.ligar(processo.endereco, token)
    for (let i = 0; !parar; i++) {
      const nome = `${pagina}-${i}`
      const { status } = await fetch(processo.endereco + rotaDoArquivo(foto(nome)), {
        method: 'PUT',
        headers: { authorization, 'content-type': 'image/jpeg' },
        body: new Uint8Array([0xff, 0xd8, 0xff, 0]),
      })
      expect(status).toBe(200)
      await fio.gravar(
        ...['a', 'b'].map(parte => ({ op: 'gravar' as const, caminho: `${GRUPOS}/${nome}-${parte}`, dados: { nome } })),
      )
      confirmadas.push(nome)
    }
    fio.fechar()
  })
  await vi.waitFor(() => expect(confirmadas.length).toBeGreaterThan(10))
  const deAntes = [...confirmadas]
  const copia = spawn(process.execPath, ['ferramentas/comando.mjs', 'copia', join(dados, 'copia')], {
    env: { ...process.env, DADOS: join(dados, 'copiado'), DATABASE_URL: '' },
  })
  expect(await once(copia, 'close')).toEqual([0, null])
  expect(confirmadas.length).toBeGreaterThan(deAntes.length)
  parar = true
  await Promise.all(gravando)

  const reposto = await abrir('copia')
  const fio = await FioDeTeste.ligar(reposto.endereco, token)
  const partes = new Map<string, number>()
  for (const { nome } of (await fio.ouvir({ colecao: GRUPOS })).values())
    partes.set(String(nome), (partes.get(String(nome)) ?? 0) + 1)
  expect([...partes.values()].every(n => n === 2)).toBe(true)
  expect(deAntes.filter(nome => !partes.has(nome))).toEqual([])
  for (const nome of partes.keys()) {
    const { status } = await fetch(reposto.endereco + rotaDoArquivo(foto(nome)), { headers: { authorization } })
    expect([nome, status]).toEqual([nome, 200])
  }
  fio.fechar()
})

test('quem não consegue abrir diz por quê, numa frase, e não mexe no servidor que já corre', async () => {
  const { endereco } = await abrir('unico')
  const porta = new URL(endereco).port
  // Sem licença para entrar nela: a raiz, com que os testes correm, só a falta a um arquivo.
  mkdirSync(join(dados, 'alheio'))
  writeFileSync(join(dados, 'alheio', 'arquivos'), '')
  const casos: [pasta: string, ajustes: Parameters<typeof abrir>[1], frase: string][] = [
    ['outro', { porta }, `A porta ${porta} já está em uso.`],
    ['unico', {}, 'Outro servidor já está usando os dados'],
    ['unico/segredos.json', {}, 'Não consigo gravar em'],
    ['alheio', {}, 'Não consigo gravar em'],
    ['outro', { porta: 'x' }, 'PORT não é uma porta: "x".'],
    ['outro', { databaseUrl: 'postgres://eu:nada@127.0.0.1:1/x' }, 'Não consigo entrar no banco de DATABASE_URL.'],
  ]
  for (const [pasta, ajustes, frase] of casos) {
    const { message } = await abrir(pasta, ajustes).then(
      () => new Error('abriu'),
      (erro: Error) => erro,
    )
    expect(message).toContain(frase)
    expect(message).not.toContain('    at ')
  }
  expect((await fetch(`${endereco}/api/nada`)).status).toBe(404)
})

test('dois servidores no mesmo PostgreSQL são um só para quem os usa', async () => {
  const postgres = await abrirPostgresDeTeste()
  try {
    const url = await postgres.novoBanco()
    const um = await abrir('dupla', { databaseUrl: url })
    const outro = await abrir('dupla', { databaseUrl: url })
    const sessao = await entrar(um, um.admin)
    const [aqui, la] = await Promise.all([um, outro].map(p => FioDeTeste.ligar(p.endereco, sessao.token)))
    const vistos = await la!.ouvir({ colecao: GRUPOS })

    await aqui!.gravar({ op: 'gravar', caminho: `${GRUPOS}/g`, dados: { nome: 'Ronda' } })
    await la!.esperar(m => m.t === 'mudou')
    expect([...vistos.values()]).toEqual([{ nome: 'Ronda' }])

    // Sair por um lado encerra a sessão também no outro.
    await fetch(`${um.endereco}/api/contas/sair`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ renovacao: sessao.renovacao }),
    })
    await la!.esperar(m => m.t === 'saiu')
  } finally {
    await postgres.parar()
  }
})
