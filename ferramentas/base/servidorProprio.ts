import { type ChildProcess, fork } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  cpSync,
  existsSync,
  linkSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  utimesSync,
} from 'node:fs'
import { basename, dirname, join, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { decodificar } from '@nuvem/comum/valores'
import type { Lote } from '@nuvem/servidor/banco'
import type { Servidor } from '@nuvem/servidor/servidor'
import { diaNoFuso, limitesDoPeriodo } from '@/data/calendario/fuso'
import { criarBanco, marcaDoBanco, semearSozinho } from './bancoDosPercursos'
import { construirAParte } from './construir'
import { instanteDe } from './momento'
import { encerrar } from './processos'

/** Os mesmos métodos, chamados de outro processo: só passam dados, e um instante vai como `Date`. */
type DeLonge<T> = T extends (...argumentos: never) => Promise<unknown>
  ? T
  : T extends (...argumentos: infer A) => infer R
    ? (...argumentos: A) => Promise<R>
    : { [Nome in keyof T]: DeLonge<T[Nome]> }

export interface ServidorProprio {
  endereco: string
  /** A pasta dos dados, onde estão as entradas da demonstração. */
  dados: string
  /** O que o código do servidor tem à mão, sem regras de acesso: `meios.banco.gravar(…)`, `meios.contas.criar(…)`. */
  meios: DeLonge<Servidor>
  /** Muitas escritas num commit só, sem disparar gatilhos. */
  semear: (lote: Lote) => Promise<unknown>
  /** Os milissegundos que o relógio do servidor marca. */
  agora: () => number
  comRelogioAcertado: () => boolean
  acertarRelogio: (momento: string) => Promise<void>
  /** Mata o processo sem aviso e abre outro, na mesma porta e com os mesmos dados, como se um minuto tivesse passado. */
  matarEReabrir: () => Promise<void>
  /** O que o servidor escreveu até aqui. */
  registro: () => string
  fechar: () => Promise<void>
}

export interface OpcoesDoServidor {
  /** "2026-11-30 18:00", no relógio do negócio: o relógio parte daí, e a demonstração é a desse dia. */
  agora?: string | undefined
  variaveis?: Readonly<Record<string, string>>
  /** O que já abriu outros servidores, um depois do outro; sem ele, abre-se um com as fontes de agora. */
  programa?: Programa
}

interface Resposta {
  id: number
  valor?: unknown
  erro?: string
}

/** O servidor construído, num processo à parte, que abre um de cada vez: carregá-lo custa mais do que abrir. */
export class Programa {
  #filho?: ChildProcess
  #escrito = ''
  #ultimo = 0
  #esperando = new Map<number, (resposta: Resposta) => void>()

  constructor(readonly construcao: string) {}

  /** O que o servidor aberto escreveu até aqui. */
  get registro(): string {
    return this.#escrito
  }

  async abrir(dados: string, deslocamento: number, variaveis: Readonly<Record<string, string>> = {}): Promise<string> {
    this.#filho ??= this.#iniciar()
    this.#escrito = ''
    const pagina = join(this.construcao, 'pagina')
    // A porta escolhe-a o sistema, ao abrir: uma que se achasse livre antes podia já não o estar.
    const ajustes = { PORT: '0', DADOS: dados, PAGINA: pagina, DATABASE_URL: '', ...variaveis }
    return (await this.comandar(['abrir'], [deslocamento, ajustes])) as string
  }

  comandar(caminho: readonly string[], argumentos: readonly unknown[]): Promise<unknown> {
    return new Promise((pronto, falhou) => {
      const id = ++this.#ultimo
      const esperando = this.#esperando
      esperando.set(id, ({ valor, erro }) => {
        esperando.delete(id)
        if (erro) falhou(new Error(erro))
        else pronto(decodificar(valor))
      })
      this.#filho?.send({ id, caminho, argumentos }, erro => erro && falhou(erro))
    })
  }

  async encerrar(sinal?: 'SIGKILL'): Promise<void> {
    const filho = this.#filho
    this.#filho = undefined
    if (filho) await encerrar(filho, sinal)
  }

  #iniciar(): ChildProcess {
    const filho = fork('ferramentas/base/servidorComandado.mjs', [join(this.construcao, 'servidor')], {
      // As linhas de trabalho que o servidor abre também passam por aqui.
      execArgv: ['--import', pathToFileURL('ferramentas/base/relogio.mjs').href],
      serialization: 'advanced',
      silent: true,
    })
    // O fim de um processo morto chega às vezes depois de o seguinte já ter pedidos: cada um responde só pelos seus.
    const esperando = new Map<number, (resposta: Resposta) => void>()
    this.#esperando = esperando
    filho.on('message', (resposta: Resposta) => esperando.get(resposta.id)?.(resposta))
    for (const canal of [filho.stdout, filho.stderr])
      canal?.setEncoding('utf8').on('data', parte => {
        this.#escrito += parte
      })
    filho.once('close', () => {
      const erro = `O servidor acabou.\n${this.#escrito}`
      for (const responder of [...esperando.values()]) responder({ id: 0, erro })
    })
    return filho
  }
}

const deLonge = (programa: Programa, caminho: readonly string[]): unknown =>
  new Proxy(() => {}, {
    get: (_, nome) => (typeof nome === 'string' && nome !== 'then' ? deLonge(programa, [...caminho, nome]) : undefined),
    apply: (_, __, argumentos) => programa.comandar(caminho, argumentos),
  })

/** Os exemplos ficam como nasceram: ninguém bate o ponto enquanto se olha. Quem quer ver o dia andar pede "sim". */
const PARADA = { DEMONSTRACAO: 'nao' }

/** A demonstração nasce um pouco antes: o que se gravar nela é sempre mais novo que os exemplos. */
const ANTECEDENCIA_MS = 120_000

function deslocamentoAoSemear(agora: string): number {
  const dia = diaNoFuso(instanteDe(agora))
  const meiaNoite = Date.parse(limitesDoPeriodo({ de: dia, ate: dia }).de)
  return Math.max(instanteDe(agora) - ANTECEDENCIA_MS, meiaNoite) - Date.now()
}

/** Ao lado das construções: quem só mexe em telas não muda o servidor, e acha a demonstração dele já semeada. */
function pastaDosModelos(construcao: string): string {
  // O que este arquivo importa muda de nome com qualquer parte do servidor.
  const programa = readFileSync(join(construcao, 'servidor', 'abrir.js'))
  const pasta = join(dirname(construcao), `modelos.${createHash('sha256').update(programa).digest('hex').slice(0, 16)}`)
  mkdirSync(pasta, { recursive: true })
  // A limpeza das construções leva as que ninguém usa.
  utimesSync(pasta, new Date(), new Date())
  return pasta
}

/** Semear leva segundos e copiar, milésimos: guarda-se a pasta de dados de cada momento já pedido. */
export async function modeloDosDados(construcao: string, agora?: string): Promise<string> {
  const momento = agora ? String(instanteDe(agora)) : diaNoFuso(Date.now())
  const modelo = join(pastaDosModelos(construcao), momento + marcaDoBanco)
  if (!existsSync(modelo)) await semearSozinho(modelo, () => semearModelo(construcao, modelo, agora))
  return modelo
}

async function semearModelo(construcao: string, modelo: string, agora?: string): Promise<void> {
  if (existsSync(modelo)) return
  const novo = `${modelo}.${process.pid}`
  mkdirSync(novo, { recursive: true })
  const programa = new Programa(construcao)
  try {
    const banco = await criarBanco(modelo)
    const variaveis = { DATABASE_URL: banco?.DATABASE_URL ?? '' }
    await programa.abrir(novo, agora ? deslocamentoAoSemear(agora) : 0, variaveis)
    await programa.comandar(['fechar'], [])
    // As rotinas que passaram desde então rodam aqui, uma vez, e não na partida de cada servidor que parte desta cópia.
    await programa.abrir(novo, agora ? instanteDe(agora) - Date.now() : 0, { ...variaveis, ...PARADA })
    await programa.comandar(['meios', 'rotinas', 'porEmDia'], [])
    await programa.comandar(['meios', 'gatilhos', 'esperar'], [])
    await programa.comandar(['fechar'], [])
    renameSync(novo, modelo)
  } catch (erro) {
    // Outro processo pode ter chegado antes.
    if (!existsSync(modelo)) throw erro
  } finally {
    await programa.encerrar()
    rmSync(novo, { recursive: true, force: true })
  }
}

/** O que há numa pasta, cada uma antes do que tem dentro; verdadeiro nas pastas. */
const conteudo = (pasta: string): Map<string, boolean> =>
  new Map(
    readdirSync(pasta, { recursive: true, withFileTypes: true }).map(item => [
      join(item.parentPath, item.name).slice(pasta.length + 1),
      item.isDirectory(),
    ]),
  )

/** As pastas que os servidores fechados deixaram, pelo modelo de que saíram. */
const deixadas = new Map<string, string>()

/**
 * O banco copia-se; um arquivo guardado nunca muda, e basta dar-lhe outro nome no disco. São milhares: na pasta que outro
 * servidor deixou, só se acerta o que ele mudou.
 */
function copiarModelo(modelo: string): string {
  const deixada = deixadas.get(modelo)
  deixadas.delete(modelo)
  // No mesmo disco que o modelo, ou não haveria como dar outro nome aos arquivos.
  const dados = deixada ?? mkdtempSync(join(dirname(modelo), 'servidor-'))
  if (!deixada) process.once('exit', () => rmSync(dados, { recursive: true, force: true }))
  for (const nome of readdirSync(dados))
    if (nome !== 'arquivos') rmSync(join(dados, nome), { recursive: true, force: true })
  cpSync(modelo, dados, { recursive: true, filter: origem => basename(origem) !== 'arquivos' })
  const [origem, destino] = [join(modelo, 'arquivos'), join(dados, 'arquivos')]
  mkdirSync(destino, { recursive: true })
  const [quer, tem] = [conteudo(origem), conteudo(destino)]
  for (const nome of tem.keys()) if (!quer.has(nome)) rmSync(join(destino, nome), { recursive: true, force: true })
  for (const [nome, ePasta] of quer) {
    if (tem.has(nome)) continue
    if (ePasta) mkdirSync(join(destino, nome))
    else linkSync(join(origem, nome), join(destino, nome))
  }
  return dados
}

/** Um servidor só de quem o pede, com a demonstração: porta livre e dados próprios, que somem quando ele fecha. */
export async function abrirServidorProprio(opcoes: OpcoesDoServidor = {}): Promise<ServidorProprio> {
  const programa = opcoes.programa ?? new Programa(resolve(await construirAParte()))
  const modelo = await modeloDosDados(programa.construcao, opcoes.agora)
  const dados = copiarModelo(modelo)
  const banco = await criarBanco(dados, modelo)
  const variaveis = { ...PARADA, ...(banco && { DATABASE_URL: banco.DATABASE_URL }), ...opcoes.variaveis }
  let deslocamento = opcoes.agora ? instanteDe(opcoes.agora) - Date.now() : 0
  const endereco = await programa.abrir(dados, deslocamento, variaveis)
  return {
    endereco,
    dados,
    registro: () => programa.registro,
    meios: deLonge(programa, ['meios']) as ServidorProprio['meios'],
    semear: ({ escritas }) => programa.comandar(['semear'], [escritas]),
    agora: () => Date.now() + deslocamento,
    comRelogioAcertado: () => deslocamento !== 0,
    async acertarRelogio(momento) {
      deslocamento = instanteDe(momento) - Date.now()
      await programa.comandar(['deslocarRelogio'], [deslocamento])
    },
    async matarEReabrir() {
      // A porta de uma ligação que o servidor fechou, o sistema não a dá a outro durante um minuto.
      await fetch(`${endereco}/manifest.webmanifest`).then(resposta => resposta.text())
      await programa.encerrar('SIGKILL')
      deslocamento += 60_000
      await programa.abrir(dados, deslocamento, { ...variaveis, PORT: new URL(endereco).port })
    },
    async fechar() {
      await programa.comandar(['fechar'], [])
      if (!opcoes.programa) await programa.encerrar()
      await banco?.apagar()
      deixadas.set(modelo, dados)
    },
  }
}
